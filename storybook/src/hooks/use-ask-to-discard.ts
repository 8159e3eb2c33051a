import { useState } from 'react';

type Options = {
  /** Closing it now would break off what is under way. */
  isBusy: () => boolean;
  /** Something was written that would be lost. */
  hasDraft: boolean;
  onClose: () => void;
};

/** For a dialog that people write in: it asks before it closes over what they wrote. */
export function useAskToDiscard({ isBusy, hasDraft, onClose }: Options) {
  const [asks, setAsks] = useState(false);

  function leave() {
    if (isBusy()) return;
    if (hasDraft) setAsks(true);
    else onClose();
  }

  return {
    /** The question stands there. */
    asks,
    setAsks,
    leave,
    /** That of the dialog, which closes only through `onClose`. */
    onOpenChange(open: boolean, details: { cancel: () => void }) {
      if (open) return;
      details.cancel();
      leave();
    },
  };
}
