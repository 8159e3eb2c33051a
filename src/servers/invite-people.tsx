/*
 * Opens a dialog with an invite link for the open server, and asks the backend for another link
 * when the settings change. An effect fetches the code, state holds it, and rendering turns it
 * into a link, which is undefined while the answer is awaited.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { attempt } from '#src/lib/backend/failures.ts';
import { backendUrl, rpc } from '#src/lib/backend/link.ts';
import { aboutServer } from '#src/servers/about-server.tsx';
import { markWelcomeStep } from '#src/servers/use-welcome-steps.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { getPlace } from '#src/workspace/place.ts';
import {
  INVITE_DEFAULTS,
  InviteDialog,
  type InviteSettings,
} from '#storybook/src/components/app/servers/invite-dialog.tsx';
import { copyText } from '#storybook/src/lib/copy-text.ts';

type InvitePeopleProps = { serverId: string; name: string; onClose: () => void };

/** Each choice of how long and for how many makes a link of its own. */
function InvitePeople({ serverId, name, onClose }: InvitePeopleProps) {
  // Undefined means that nothing has been picked yet: the request then carries no limits, and the
  // dialog shows INVITE_DEFAULTS.
  const [settings, setSettings] = useState<InviteSettings>();
  const [code, setCode] = useState<string>();

  // The effect reaches the latest onClose through this, so a new function from the parent doesn't
  // make another invite.
  const giveUp = useEffectEvent(onClose);
  useEffect(() => {
    // Each run of the effect has its own flag. Once the settings change or the dialog goes, a late
    // answer neither replaces the newer code nor closes anything.
    let wanted = true;
    setCode(undefined);
    // A limit that is absent from chosen settings is sent as null: hours of 24 alone becomes hours
    // 24 and maxUses null.
    const chosen = settings && {
      hours: settings.hours ?? null,
      maxUses: settings.maxUses ?? null,
    };
    void attempt(rpc.invites.create({ serverId, ...chosen }), "Couldn't make an invite link.").then(
      (made) => {
        if (!wanted) return;
        if (made === undefined) giveUp();
        else setCode(made);
      },
    );
    return () => {
      wanted = false;
    };
  }, [serverId, settings]);

  return (
    <InviteDialog
      serverName={name}
      link={code && backendUrl(`/i/${code}`)}
      settings={settings ?? INVITE_DEFAULTS}
      onSettings={setSettings}
      onCopy={async (link) => {
        // The step is marked only after the copy has succeeded, since a rejected copy throws
        // before the next line.
        await copyText(link);
        markWelcomeStep(serverId, 'invite');
      }}
      onClose={onClose}
    />
  );
}

const InviteToServer = aboutServer(InvitePeople);

export function invitePeople() {
  const { server } = getPlace();
  if (server) openDialog(InviteToServer, { serverId: server._id, name: server.name });
}
