/** Dialogs that are there only while they are open. Settings stay open beneath that of the workspace. */
import { type ComponentType, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';
import { LeavingContext } from '#storybook/src/components/ui/dialog.tsx';

type OpenDialog = {
  Dialog: ComponentType<{ onClose: () => void }>;
  props: object;
  turn: number;
  /** It is closed, and fades. */
  leaving?: boolean;
};

/** All have faded by then. */
const LEAVE_MS = 250;

/** Opens one dialog at a time, and lets it fade once it is closed. `DialogsOf` draws it. */
export function createDialogs() {
  const watchers = createWatchers();
  let open: OpenDialog | undefined;
  let turns = 0;

  function set(next: OpenDialog | undefined) {
    open = next;
    watchers.notify();
  }

  return {
    /**
     * Opens a dialog in place of the one that is open. It gets the props and an `onClose`, which closes
     * only this very dialog: what it still waits for can't close the next one.
     *
     * ```ts
     * openDialog(RenameChannel, { channelId });
     * ```
     */
    openDialog<Props extends { onClose: () => void }>(
      Dialog: ComponentType<Props>,
      ...[props]: object extends Omit<Props, 'onClose'>
        ? [props?: Omit<Props, 'onClose'>]
        : [props: Omit<Props, 'onClose'>]
    ) {
      const turn = ++turns;
      set({ Dialog: Dialog as OpenDialog['Dialog'], props: props ?? {}, turn });
    },

    /** Tells whether there was one to close. */
    closeDialog(turn = turns): boolean {
      if (open?.turn !== turn || open.leaving) return false;
      set({ ...open, leaving: true });
      setTimeout(() => {
        if (open?.turn === turn) set(undefined);
      }, LEAVE_MS);
      return true;
    },

    forget: () => set(undefined),
    subscribe: watchers.add,
    shown: () => open,
  };
}

type DialogsOfProps = { dialogs: ReturnType<typeof createDialogs> };

export function DialogsOf({ dialogs }: DialogsOfProps) {
  const shown = useSyncExternalStore(dialogs.subscribe, dialogs.shown);
  // It goes with the workspace: whoever signs in next hasn't asked for it.
  useEffect(() => dialogs.forget, [dialogs]);
  if (!shown) return null;
  const { Dialog, props, turn, leaving = false } = shown;
  return (
    <LeavingContext value={leaving}>
      <Dialog key={turn} {...props} onClose={() => void dialogs.closeDialog(turn)} />
    </LeavingContext>
  );
}

const ofWorkspace = createDialogs();
const withChats = createDialogs();

export const { openDialog } = ofWorkspace;

/** For one with a chat in it: what somebody is asked about a message there opens over it. */
export const { openDialog: openChatDialog } = withChats;

/** The workspace draws it once. */
export const Dialogs = () => (
  <>
    <DialogsOf dialogs={withChats} />
    <DialogsOf dialogs={ofWorkspace} />
  </>
);

/** For a dialog about something that can go: it closes then, and doesn't come back with it. */
export function useCloseWithout(subject: unknown, onClose: () => void) {
  const close = useEffectEvent(onClose);
  const gone = !subject;
  useEffect(() => {
    if (gone) close();
  }, [gone]);
}
