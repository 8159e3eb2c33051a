/** The one contract for text editors that a popup reads and writes, whatever they are made of. */
export interface EditorAdapter {
  /** What people type into, while it's there. */
  readonly element: HTMLElement | undefined;
  /** Whether tokens stand in the text, each of which counts as one character. */
  readonly tokens?: boolean;
  /** The text that ends at the caret, `length` at most, and where it begins; nothing without focus. */
  textBefore(length: number): { readonly text: string; readonly offset: number } | undefined;
  /** Nothing without focus. */
  selection(): TextRange | undefined;
  rectAt(offset: number): CaretRect | undefined;
  replace(
    range: TextRange,
    content: string | EditorItem,
    options?: { readonly pending?: Promise<unknown> | undefined },
  ): void;
  subscribe(listener: (change: EditorChange) => void): () => void;
  /** Whether an input method is still writing a word. */
  composing(): boolean;
  submit(): void;
}

/** Offsets as the platform counts them; `end` is the first one outside. */
export type TextRange = { readonly start: number; readonly end: number };

/** Where a caret shows in the window. It has no width. */
export type CaretRect = {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
};

/** What editors with tokens write as one, and all others as its label. */
export type EditorItem = {
  readonly type: string;
  readonly value: string;
  readonly label: string;
  readonly data?: unknown;
};

export type EditorChange =
  | {
      readonly type: 'input';
      /** What was replaced, in the text as it was. */
      readonly range: TextRange;
      readonly inserted: string;
      /** Whether a person wrote it, not a script. */
      readonly user: boolean;
    }
  | { readonly type: 'selection' | 'compositionstart' | 'compositionend' };
