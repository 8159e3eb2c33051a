/*
 * Puts the confirmations about a member or a bot, and the reset code, in front of the requests
 * they make. Callers use the openers at the end, which hand a component and its props to
 * openDialog; onClose is not among what they pass. The dialogs about a member go through
 * aboutMember, which closes them once that person is missing from the open server, and RemoveBot
 * makes a like check against the list of bots. The request is made on confirming, except for the
 * reset code, which is asked for as soon as its dialog stands.
 */
import { type ComponentType, useEffect, useEffectEvent, useState } from 'react';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { attempt, saying, wordOf } from '#src/lib/backend/failures.ts';
import { makeResetCode, rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { ResetCodeDialog } from '#storybook/src/components/app/servers/reset-code-dialog.tsx';
import { copyText } from '#storybook/src/lib/copy-text.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type About = { serverId: string; serverName: string; memberId: string; name: string };
type AboutMember<More = unknown> = About & More & { onClose: () => void };

/** A dialog about somebody in the open server. It goes when they do. */
const aboutMember = <More,>(Dialog: ComponentType<AboutMember<More>>) =>
  function AboutMember(props: AboutMember<More>) {
    const { serverId, memberId, onClose } = props;
    // False as well when another server is opened or none is, because the id of the open server
    // has to match before its members are looked at.
    const isThere = usePlace(
      ({ server }) => server?._id === serverId && server.members.some(({ id }) => id === memberId),
    );
    useCloseWithout(isThere, onClose);
    return <Dialog {...props} />;
  };

const RemoveMember = aboutMember<{ isPublic: boolean }>(
  ({ serverId, serverName, memberId, name, isPublic, onClose }) => (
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
  ),
);

/**
 * The key joins both ids, so the same person in two servers has two separate drafts of a reason.
 */
const BanMember = aboutMember(({ serverId, serverName, memberId, name, onClose }) => (
  <KeptTexts of={`${serverId}:${memberId}`}>
    <ConfirmDialog
      title={`Ban ${name}?`}
      description={`They lose access to ${serverName} and can't rejoin with an invite until you unban them. Their bots leave too.`}
      action="Ban"
      reason="Reason (optional)"
      onConfirm={(typed) => {
        // Spaces alone trim to an empty string, and spreading that adds no key, so the request
        // then has no reason at all instead of a blank one.
        const reason = typed.trim();
        const ban = rpc.members.ban({ serverId, memberId, ...(reason && { reason }) });
        return saying(ban, 'Something went wrong.');
      }}
      onClose={onClose}
    />
  </KeptTexts>
));

type RemoveBotProps = { id: string; name: string; onClose: () => void };

function RemoveBot({ id: key, name, onClose }: RemoveBotProps) {
  const room = usePlace(({ server }) => server?._id) ?? '';
  const { data: bots } = useQuery('bots.list', { room }, { enabled: !!room });
  // Until the list has loaded, a missing bot proves nothing, so the dialog stays open while `bots`
  // is undefined.
  useCloseWithout(!bots || bots.some(({ id }) => id === key), onClose);
  return (
    <ConfirmDialog
      title={`Remove ${name}?`}
      description="It leaves the server, and its sandbox, files and previews are deleted. This can't be undone."
      action="Remove"
      hold
      onConfirm={() => attempt(rpc.bots.remove({ key }))}
      onClose={onClose}
    />
  );
}

const ResetCode = aboutMember(({ serverId, memberId, name, onClose }) => {
  const [code, setCode] = useState<string>();
  // An effect event sees the latest onClose without being a dependency. With onClose among the
  // dependencies, a new callback from the parent would run the effect again and make another code.
  const giveUp = useEffectEvent(onClose);
  useEffect(() => {
    // Belongs to one run of the effect. After an unmount or a change of ids, a late answer finds
    // it false and neither shows its code nor closes the dialog.
    let wanted = true;
    const making = makeResetCode(serverId, memberId).catch((failure) => {
      // The account's forms have a sentence for this word, and nobody else.
      throw wordOf(failure) === 'offline' ? new Error() : failure;
    });
    void attempt(making, "Couldn't make a reset code.").then((made) => {
      if (!wanted) return;
      // A failed attempt arrives here as nothing, and without a code there is nothing to show, so
      // the dialog closes.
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
});

export const openRemove = (about: About & { isPublic: boolean }) => openDialog(RemoveMember, about);
export const openBan = (about: About) => openDialog(BanMember, about);
export const openResetCode = (about: About) => openDialog(ResetCode, about);
export const openRemoveBot = (bot: { id: string; name: string }) => openDialog(RemoveBot, bot);
