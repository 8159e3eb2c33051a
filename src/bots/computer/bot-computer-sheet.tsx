/*
 * Shows the activity, files and previews of a bot in a dialog, with the person's chat beside them.
 * Activity is asked for at once, files only when the dialog calls for them. The dialog closes
 * itself when the bot is gone or when another place is opened, and files read after that are
 * withheld.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useFiles } from '#src/bots/card/use-files.ts';
import { BotChat } from '#src/bots/computer/bot-chat.tsx';
import { saveDownload } from '#src/bots/save-download.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { openChatDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { onPlaceOpened } from '#src/workspace/open-place.ts';
import { BotComputer } from '#storybook/src/components/app/bot-computer/bot-computer.tsx';

type BotComputerSheetProps = { botId: string; onClose: () => void };

/** What a bot does on its computer, with a chat beside it. */
function BotComputerSheet({ botId: key, onClose }: BotComputerSheetProps) {
  // Undefined until the first answer, and null when there is no such bot for this person. Only
  // null closes the dialog, so it stays open while loading.
  const { data: activity, error, refetch } = useQuery('bots.activity', { key });
  // Stops once there has been any answer: a later error leaves the old activity on view.
  useKeepTrying(!!error && !activity, () => void refetch());
  const { files, problem, retry, load } = useFiles(key);
  const isOpen = useRef(true);
  // Lets the effect below call the newest onClose without listing it, so the effect subscribes
  // only once per mount.
  const close = useEffectEvent(onClose);
  // The bot is gone, or nobody may know of it any more.
  useCloseWithout(activity !== null, onClose);
  useEffect(() => {
    // Set again here and not only at the start, because React's Strict Mode runs the cleanup and
    // then the effect once more, which would leave it false.
    isOpen.current = true;
    const release = onPlaceOpened(() => close());
    return () => {
      isOpen.current = false;
      release();
    };
  }, []);

  /** Nothing that was read for one computer shows in the next. */
  async function read(path: string) {
    const { text } = await rpc.bots.peek({ key, path });
    // Checked after the wait, since the dialog may have closed in the meantime. Throwing keeps the
    // text from whoever asked for it.
    if (!isOpen.current) throw new Error('That computer is no longer open');
    return text;
  }

  return (
    <BotComputer
      open
      onOpenChange={(open) => !open && onClose()}
      name={activity?.name ?? 'Bot'}
      working={activity?.working ?? false}
      steps={activity?.steps}
      previews={activity?.previews ?? []}
      files={files}
      filesProblem={problem}
      onRetryFiles={retry}
      onLoadFiles={load}
      onRead={read}
      onDownload={(path) => saveDownload(rpc.bots.file({ key, path }))}
      chat={<BotChat botId={key} onClose={onClose} />}
    />
  );
}

export const openBotComputer = (botId: string) => openChatDialog(BotComputerSheet, { botId });
