import { createContext, use, useEffect, useState } from 'react';
import { useKeptValue } from '#storybook/src/hooks/use-kept-value.ts';

/** What somebody has typed over a text, and what stood there when they began. */
export type UnsavedText = { readonly text: string; readonly over: string };

/** Keeps what is typed until it is saved, by the ids of its fields: also beyond the program's end. */
export type UnsavedTexts = {
  readonly read: (id: string) => UnsavedText | undefined;
  /** Nothing once it is saved, or given up. One that may hold keys is never written down. */
  readonly keep: (id: string, text: UnsavedText | undefined, secret?: boolean) => void;
};

export const UnsavedTextsContext = createContext<UnsavedTexts>({
  read: () => undefined,
  keep() {},
});

/** The fields of a ticket that isn't made yet. */
export const NEW_TICKET = { title: 'new-ticket:title', detail: 'new-ticket:detail' } as const;

type UnsavedTextOptions = {
  /** Nobody can write there: what was written before stays for when they can. */
  readonly disabled?: boolean;
  /** It may hold keys. */
  readonly secret?: boolean;
};

/**
 * What somebody writes as a new text, or over one that is stored. It is there again until it is saved or
 * given up; what others save meanwhile replaces only a text that nobody is changing.
 */
export function useUnsavedText(
  id: string,
  value = '',
  { disabled = false, secret = false }: UnsavedTextOptions = {},
) {
  const { read, keep } = use(UnsavedTextsContext);
  const [stored, store] = useKeptValue(value);
  const find = () => (disabled ? undefined : read(id));
  const [draft, setDraft] = useState(find);
  const [isLeft, setLeft] = useState(draft !== undefined);
  const [wasDisabled, setWasDisabled] = useState(disabled);
  if (disabled !== wasDisabled) {
    setWasDisabled(disabled);
    // Whoever gets the right back finds what they wrote before they lost it.
    const kept = draft ?? find();
    setDraft(kept);
    setLeft(isLeft || kept !== draft);
  }

  function put(next: UnsavedText | undefined) {
    setDraft(next);
    setLeft(false);
    if (!disabled) keep(id, next, secret);
  }
  const discard = () => put(undefined);

  // Where only the answer got lost, what is stored tells that it went through.
  const isStored = draft?.text === stored;
  useEffect(() => {
    if (isStored) discard();
  });

  const isUnsaved = draft !== undefined && draft.text.trim() !== stored.trim();
  const isReplaced = draft !== undefined && draft.over.trim() !== stored.trim();
  const over = draft?.over ?? stored;
  const write = (text: string) => put(text === stored ? undefined : { text, over });

  return [
    draft?.text ?? stored,
    write,
    {
      stored,
      over,
      isUnsaved,
      /** What to say of a text that is there again, or that would replace what others have saved. */
      notice: isUnsaved && (isLeft || isReplaced) ? whyUnsaved(isReplaced) : undefined,
      /** That text went through. Whoever wrote on meanwhile hasn't saved that. */
      settle(text: string) {
        const rest = (now?: UnsavedText) =>
          now && now.text !== text ? { ...now, over: text } : undefined;
        store(text);
        setDraft(rest);
        keep(id, rest(read(id)), secret);
      },
      /** It couldn't be saved, and waits. */
      leave: () => setLeft(true),
      discard,
    },
  ] as const;
}

/** @param isReplaced others have saved another text since this one was begun */
export const whyUnsaved = (isReplaced: boolean) =>
  isReplaced
    ? 'Somebody has changed this since, and yours wasn’t saved yet.'
    : 'This wasn’t saved yet.';
