/*
 * Opens a dialog for sharing a bot while its link is still being asked for. An effect requests the
 * code, which then gives both the link and the way to invite by mail; if none comes, the dialog
 * closes itself. A query for the bot's activity runs beside it and can end the dialog as well.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { RoomBot } from '#backend/records/bot.ts';
import { inviteTo } from '#src/bots/sharing/invite-to.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { backendUrl, rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { ShareBotDialog } from '#storybook/src/components/app/share-bot/share-bot-dialog.tsx';
import { copyText } from '#storybook/src/lib/copy-text.ts';

type ShareBotProps = Pick<RoomBot, 'id' | 'name'> & { onClose: () => void };

/** Opens at once; the link comes as soon as it is made. */
function ShareBot({ id: key, name, onClose }: ShareBotProps) {
  const [code, setCode] = useState<string>();
  const giveUp = useEffectEvent(onClose);
  const { data: activity } = useQuery('bots.activity', { key });
  // Just `null` counts as gone; an activity that is still `undefined` doesn't.
  useCloseWithout(activity !== null, onClose);
  useEffect(() => {
    let wanted = true;
    void attempt(rpc.bots.share({ key }), "Couldn't make a share link.").then((made) => {
      // An answer that comes after closing, or for an earlier `key`, neither sets the link nor
      // closes anything.
      if (!wanted) return;
      if (made) setCode(made.code);
      else giveUp();
    });
    return () => {
      wanted = false;
    };
  }, [key]);

  return (
    <ShareBotDialog
      name={name}
      link={code && backendUrl(`/b/${code}`)}
      onCopy={copyText}
      onInvite={inviteTo(code ?? '')}
      onClose={onClose}
    />
  );
}

export async function shareBot({ id, name }: RoomBot) {
  openDialog(ShareBot, { id, name });
}
