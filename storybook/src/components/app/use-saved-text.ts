import { useEffect, useRef, useState } from 'react';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';

type SavedTextOptions = {
  readonly id: string;
  /** As it is kept. */
  readonly value: string;
  /** An emptied text isn't saved, and comes back. */
  readonly required?: boolean | undefined;
  readonly disabled?: boolean;
  /** It may hold keys. */
  readonly secret?: boolean;
  /**
   * Gets what stood there when the person began, too, and tells whether it went through. Without it,
   * nothing can be saved now.
   */
  readonly onSave?: ((text: string, over: string) => Promise<boolean>) | undefined;
};

/**
 * A text that is saved when the person leaves its field, in whatever way: also by closing what it
 * stands in, or the window. What couldn't be saved stays in it.
 */
export function useSavedText({ onSave, required, id, value, ...options }: SavedTextOptions) {
  const [text, write, draft] = useUnsavedText(id, value, options);
  const { stored, notice, over, settle, discard } = draft;
  const [typing, setTyping] = useState(false);

  async function leave(written = text) {
    if (!onSave) return;
    setTyping(false);
    const next = written.trim();
    if (next === stored.trim() || (required && !next)) discard();
    else if (await onSave(next, over)) settle(written);
    else draft.leave();
  }

  // A field that goes can't tell any more that it was left. What would replace the words of others
  // waits for another look.
  const newest = useRef<() => void>(undefined);
  useEffect(() => {
    newest.current = typing && !notice ? leave : undefined;
  });
  useEffect(() => {
    const release = on(window, 'beforeunload', () => newest.current?.());
    return () => {
      release();
      newest.current?.();
    };
  }, []);

  return {
    notice,
    isUnsaved: draft.isUnsaved,
    discard() {
      setTyping(false);
      discard();
    },
    field: {
      value: text,
      onValueChange(next: string, { source }: ChangeDetails) {
        setTyping(true);
        write(next);
        // A bot never leaves a field.
        if (source === 'agent') void leave(next);
      },
      onBlur: () => void leave(),
    },
  };
}
