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

const DISMISSALS = new Set([
  'escape-key',
  'outside-press',
  'focus-out',
  'window-blur',
  'back',
  'swipe',
]);

/** Reasons that no input of the person stands behind, whatever they did last. */
const PROGRAMMATIC = new Set([
  'image-load',
  'image-error',
  'imperative',
  'item-removed',
  'unmount',
  'reset',
  'restore',
  'timeout',
  'resize',
  'page-hide',
]);

export const isDismissal = (reason: string) => DISMISSALS.has(reason);

export function createDetails<Given extends GivenDetails>(
  given: Given,
  source: InputSource,
  cancelable?: true,
): Given & ChangeDetails;
export function createDetails<Given extends GivenDetails>(
  given: Given,
  source: InputSource,
  cancelable: boolean,
): Given & CommitDetails;
export function createDetails(given: GivenDetails, source: InputSource, cancelable = true) {
  if (!cancelable) return { ...given, source };
  let canceled = false;
  return {
    ...given,
    source,
    get canceled() {
      return canceled;
    },
    cancel() {
      canceled = true;
    },
  };
}

let ambient: InputSource | undefined;

/** Changes made while `run` runs count as made by `source`. */
export function withSource<Result>(source: InputSource | undefined, run: () => Result): Result {
  const outer = ambient;
  ambient = source;
  try {
    return run();
  } finally {
    ambient = outer;
  }
}

/** Who made a change of this reason, given who made its event. */
export function resolveSource(reason: string, eventSource?: InputSource): InputSource {
  if (ambient === 'agent') return 'agent';
  if (PROGRAMMATIC.has(reason)) return 'programmatic';
  if (eventSource && eventSource !== 'programmatic') return eventSource;
  return ambient ?? 'programmatic';
}
