/** What a person sees of the bots at their screen: what they are asked, and what they can take back. */
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';

export type ScreenAsk = {
  readonly id: number;
  readonly bot: string;
  /** What the bot wants, as in "press “Delete”". */
  readonly wish: string;
  readonly sentence: string;
  /** What it is about, where that has a place on the page. */
  readonly element?: Element | undefined;
  answer(yes: boolean): void;
};

export type ScreenSuggestion = {
  readonly id: string;
  readonly bot: string;
  readonly note: string;
  readonly count: number;
  keep(): void;
  revert(): void;
};

export type ScreenUndo = {
  readonly bots: string;
  readonly count: number;
  /** What has to be open first, after an attempt that didn't reach everything. */
  readonly missing?: string | undefined;
  undo(): Promise<void>;
  dismiss(): void;
};

/** A bot that uses the screen now. */
export type ScreenUse = { readonly messageId: string; readonly bot: string; stop(): void };

type ScreenState = {
  readonly asks: readonly ScreenAsk[];
  readonly suggestions: readonly ScreenSuggestion[];
  readonly undo: ScreenUndo | undefined;
  readonly uses: readonly ScreenUse[];
};

export const screenState = createStore<ScreenState>({
  asks: [],
  suggestions: [],
  undo: undefined,
  uses: [],
});
