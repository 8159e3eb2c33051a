/** What a trigger menu is told: which characters open it, and what each offers. */

import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import type {
  ListGroup,
  ListItem,
  ListSeparator,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type { ListFilter } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import type { EditorItem, TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** Where in a text a trigger counts. */
export type TriggerBoundary = 'word' | 'line' | 'start' | 'anywhere';

/** Gives the items for a query. One that answers at once is asked for every letter. */
export type TriggerLoader = (
  query: string,
  /** `signal` fires when nobody waits for the answer any more. */
  how: { readonly signal: AbortSignal; readonly page: number },
) => TriggerList | Promise<TriggerList>;

export type TriggerItems = TriggerList | TriggerLoader;

export type TriggerArgument = {
  readonly name: string;
  readonly hint?: string | undefined;
  /** Without any, the person writes freely. */
  readonly items?: TriggerItems | undefined;
  readonly required?: boolean | undefined;
  /** Whether a text that is no item will do. */
  readonly allowCustomValue?: boolean | undefined;
};

export type TriggerItem = ListItem & {
  readonly arguments?: readonly TriggerArgument[] | undefined;
  /** What follows when the item is written: the text, further items, or the submit. */
  readonly after?: 'compose' | 'continue' | 'submit' | undefined;
  readonly onSelect?: ((value: unknown, details: TriggerSelect) => unknown) | undefined;
};

type TriggerList = readonly (
  | string
  | TriggerItem
  | (ListGroup & { readonly items: readonly (string | TriggerItem)[] })
  | ListSeparator
)[];

/** What is written into the text: as text, or as one that stands for something. */
export type TriggerContent = string | EditorItem;

export type TriggerMatch = TextRange & {
  readonly trigger: string;
  /** What was typed behind the trigger. */
  readonly query: string;
};

/** The arguments by their names, in the order in which they were given. */
export type TriggerArguments = Readonly<Record<string, string>>;

export type TriggerRule = {
  readonly char: string;
  /** Which characters a query may have. */
  readonly pattern?: RegExp | undefined;
  readonly maxLength?: number | undefined;
  /** Whether a query may be several words, or how many at most. */
  readonly spaces?: boolean | number | undefined;
  readonly boundary?: TriggerBoundary | undefined;
  readonly items?: TriggerItems | undefined;
  /** How a list is searched; what was loaded is shown as it came. */
  readonly filter?: ListFilter | undefined;
  readonly insert?:
    | ((
        item: TriggerItem,
        how: { readonly match: TriggerMatch; readonly arguments: TriggerArguments },
      ) => TriggerContent)
    | undefined;
  /** The type of the tokens that are written. */
  readonly type?: string | undefined;
};

/** What whoever hears of a choice knows of it, and can do. */
export type TriggerSelect = ChangeDetails & {
  readonly trigger: string;
  readonly match: TriggerMatch;
  readonly item: TriggerItem;
  readonly arguments: TriggerArguments;
  readonly defaultPrevented: boolean;
  /** Nothing is written then. */
  preventDefault(): void;
  /** Writes this instead. */
  insert(content: TriggerContent): void;
  /** What is written shows as pending until this settles. */
  waitUntil(promise: PromiseLike<unknown>): void;
};

export const isLoader = (items: TriggerItems | undefined): items is TriggerLoader =>
  typeof items === 'function';
