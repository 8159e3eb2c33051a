/*
 * Draws the bars for guests, for accounts that need an email and for an offered server. Each picks
 * its facts from the workspace's place, and a press starts the step that the bar offers.
 */
import { shownName } from '#backend/records/person.ts';
import { AddEmail } from '#src/account/add-email.tsx';
import { LeaveGuest } from '#src/account/leave-guest.tsx';
import { openClaim } from '#src/account/open-claim.tsx';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import type { Place } from '#src/workspace/place-store.ts';
import {
  AddEmailBanner,
  GuestBanner,
  OwnershipOfferBanner,
} from '#storybook/src/components/app/account/account-bars.tsx';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';

export const GuestBar = () => (
  <GuestBanner
    show={usePlace(({ me }) => !!me?.isGuest)}
    onCreate={openClaim}
    onSignIn={() => openDialog(LeaveGuest, { action: 'Sign in' })}
  />
);

export const EmailBar = () => (
  <AddEmailBanner
    show={usePlace(({ me }) => !!me?.needsEmail)}
    onAdd={() => openDialog(AddEmail)}
  />
);

export function OwnershipBar() {
  const offer = usePlace(offerToMe);
  // The deadline is watched as well, since the server's record may still hold an offer that has
  // run out.
  const stands = useDeadline(offer?.until);
  return (
    <OwnershipOfferBanner
      offer={stands ? offer : undefined}
      onAnswer={(accept) =>
        offer && attempt(rpc.servers.answerOwnership({ serverId: offer.serverId, accept }))
      }
    />
  );
}

/** The open server, where its owner would hand it to the person. */
function offerToMe({ me, server }: Place) {
  // A transfer meant for somebody else counts as none, so other members see no bar.
  if (!server?.transfer || server.transfer.to !== me?.id) return;
  // The owner may not be among the members; the bar then says 'The owner' in place of a name.
  const owner = server.members.find(({ id }) => id === server.owner_id);
  return {
    serverId: server._id,
    serverName: server.name,
    from: owner ? shownName(owner) : 'The owner',
    until: server.transfer.expiresAt,
  };
}
