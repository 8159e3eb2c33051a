import { useState } from 'react';
import { useLostWords } from '#storybook/src/hooks/use-lost-words.ts';

type Options = {
  /** Closing it now would break off what is under way. */
  isBusy: () => boolean;
  /** Something was written that would be lost. */
  hasDraft: boolean;
  /** The text of it, for whoever loses the dialog to somebody else. Nothing where it is kept anyway. */
  words?: string;
  /** What was written is saved, or given up. */
  onClose: () => void;
};

/** For a dialog that people write in: it asks before it closes over what they wrote. */
export function useAskToDiscard({ isBusy, hasDraft, words = '', onClose }: Options) {
  const [asks, setAsks] = useState(false);
  const settle = useLostWords(words);

  function close() {
    settle(true);
    onClose();
  }

  function leave() {
    if (isBusy()) return;
    if (hasDraft) setAsks(true);
    else close();
  }

  return {
    /** The question stands there. */
    asks,
    setAsks,
    leave,
    close,
    /** That of the dialog, which closes only through `close`. */
    onOpenChange(open: boolean, details: { cancel: () => void }) {
      if (open) return;
      details.cancel();
      leave();
    },
  };
}
