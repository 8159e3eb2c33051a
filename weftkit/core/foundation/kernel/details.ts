/**
 * What made a change. `virtual` is a pointer or click that no physical pointer made, such as a
 * screen reader's; `agent` is the page agent acting for the person.
 */
export type InputSource =
  'keyboard' | 'mouse' | 'touch' | 'pen' | 'virtual' | 'programmatic' | 'agent';

/** What a component says of a change when it asks for it; it may add fields of its own. */
export type GivenDetails = {
  readonly reason: string;
  readonly event?: Event | undefined;
  readonly source?: InputSource | undefined;
};

/** Why a value was committed, as `on<Key>Commit` hears it. */
export type CommitDetails = GivenDetails & { readonly source: InputSource };

/** Why a value is about to change, as `on<Key>Change` hears it; `cancel` keeps the old one. */
export type ChangeDetails = CommitDetails & {
  readonly canceled: boolean;
  cancel(): void;
};
