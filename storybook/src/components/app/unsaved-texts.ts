import { createContext, use, useState } from 'react';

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

/** The fields of a ticket that isn't made yet. */
export const NEW_TICKET = { title: 'new-ticket:title', detail: 'new-ticket:detail' } as const;

/** Said of a text that was typed before its field closed, or the program ended. */
export const whyLeft = ({ over }: UnsavedText, now: string) =>
  over === now
    ? 'This wasn’t saved yet.'
    : 'Somebody has changed this since, and yours wasn’t saved yet.';

/** The text of something new, which is there again until it is made or given up. */
export function useUnsavedText(id: string) {
  const { read, keep } = use(UnsavedTextsContext);
  const [text, setText] = useState(() => read(id)?.text ?? '');
  function write(next: string) {
    setText(next);
    keep(id, next ? { text: next, over: '' } : undefined);
  }
  return [text, write] as const;
}
