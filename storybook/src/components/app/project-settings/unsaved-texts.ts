import { createContext } from 'react';

/** What somebody has typed over a text, and what stood there when they began. */
export type UnsavedText = { readonly text: string; readonly over: string };

/** Keeps what is typed until it is saved, by the ids of its fields: also beyond the program's end. */
export type UnsavedTexts = {
  readonly read: (id: string) => UnsavedText | undefined;
  /** Nothing once it is saved, or given up. */
  readonly keep: (id: string, text: UnsavedText | undefined) => void;
};

export const UnsavedTextsContext = createContext<UnsavedTexts>({
  read: () => undefined,
  keep() {},
});
