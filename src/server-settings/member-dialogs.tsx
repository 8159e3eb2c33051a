import { useEffect, useEffectEvent, useState } from 'react';
import { wordOf } from '#src/account/use-step.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { makeResetCode, rpc } from '#src/lib/backend/link.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { ResetCodeDialog } from '#storybook/src/components/app/servers/reset-code-dialog.tsx';
import { copyText } from '#storybook/src/lib/copy-text.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type About = { serverId: string; serverName: string; memberId: string; name: string };
type Dialog<More = unknown> = About & More & { onClose: () => void };

const RemoveMember = ({
  serverId,
  serverName,
  memberId,
  name,
  isPublic,
  onClose,
}: Dialog<{ isPublic: boolean }>) => (
  <ConfirmDialog
    title={`Remove ${name}?`}
    description={
      isPublic
        ? `They lose access to ${serverName}, but it's public, so they can join again at once. Ban them to keep them out. Their bots leave too.`
        : `They lose access to ${serverName} until someone invites them again. Their bots leave too.`
    }
    action="Remove"
    onConfirm={() => attempt(rpc.members.remove({ serverId, memberId }))}
    onClose={onClose}
  />
);

const BanMember = ({ serverId, serverName, memberId, name, onClose }: Dialog) => (
  <ConfirmDialog
    title={`Ban ${name}?`}
    description={`They lose access to ${serverName} and can't rejoin with an invite until you unban them. Their bots leave too.`}
    action="Ban"
    reason="Reason (optional)"
    onConfirm={(typed) => {
      const reason = typed.trim();
      return attempt(rpc.members.ban({ serverId, memberId, ...(reason && { reason }) }));
    }}
    onClose={onClose}
  />
);

type RemoveBotProps = { id: string; name: string; onClose: () => void };

const RemoveBot = ({ id: key, name, onClose }: RemoveBotProps) => (
  <ConfirmDialog
    title={`Remove ${name}?`}
    description="It leaves the server, and its sandbox, files and previews are deleted. This can't be undone."
    action="Remove"
    hold
    onConfirm={() => attempt(rpc.bots.remove({ key }))}
    onClose={onClose}
  />
);

function ResetCode({ serverId, memberId, name, onClose }: Dialog) {
  const [code, setCode] = useState<string>();
  const giveUp = useEffectEvent(onClose);
  useEffect(() => {
    let wanted = true;
    const making = makeResetCode(serverId, memberId).catch((failure) => {
      // The account's forms have a sentence for this word, and nobody else.
      throw wordOf(failure) === 'offline' ? new Error() : failure;
    });
    void attempt(making, "Couldn't make a reset code.").then((made) => {
      if (!wanted) return;
      if (made) setCode(made.code);
      else giveUp();
    });
    return () => {
      wanted = false;
    };
  }, [serverId, memberId]);
  return (
    <ResetCodeDialog
      name={name}
      code={code}
      onCopy={async (text) => {
        await copyText(text);
        toast('Copied');
      }}
      onClose={onClose}
    />
  );
}

export const openRemove = (about: About & { isPublic: boolean }) => openDialog(RemoveMember, about);
export const openBan = (about: About) => openDialog(BanMember, about);
export const openResetCode = (about: About) => openDialog(ResetCode, about);
export const openRemoveBot = (bot: { id: string; name: string }) => openDialog(RemoveBot, bot);
