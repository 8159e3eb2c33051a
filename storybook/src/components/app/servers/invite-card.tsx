/*
 * Fills the shared JoinCard with an invite: who sent it, the server's tile and name, and its
 * member count. JoinCard chooses between loading, missing and ready, and calls the render function
 * here only with a real invite.
 */
import {
  countMembers,
  JoinCard,
  type Joining,
} from '#storybook/src/components/app/servers/join-card.tsx';
import { ServerTile } from '#storybook/src/components/app/servers/server-tile.tsx';
import { SheetTitle } from '#storybook/src/components/app/sign-in/dawn-sheet.tsx';

export type InvitePreview = {
  readonly serverId: string;
  readonly name: string;
  readonly inviter: string;
  /** How many there are. */
  readonly members: number;
  readonly icon: string | null;
};

type InviteCardProps = Joining & {
  /** Nothing until it is known, null when it doesn't work. */
  readonly invite: InvitePreview | null | undefined;
};

/**
 * JoinCard shows these words only for a null invite. An undefined one shows the loading shapes
 * instead.
 */
const DEAD = {
  title: "This invite doesn't work",
  hint: 'It may have run out, or been deleted. Ask for a new one.',
};

export const InviteCard = ({ invite, ...joining }: InviteCardProps) => (
  <JoinCard {...joining} server={invite} what="invite" missing={DEAD}>
    {({ serverId, name, icon, inviter, members }) => (
      <>
        <ServerTile server={{ id: serverId, name, icon }} className="mb-4.5 size-14" />
        <p className="wrap-anywhere text-muted-foreground text-read">
          <bdi>{inviter}</bdi> invited you to join
        </p>
        <SheetTitle title={<bdi>{name}</bdi>}>{countMembers(members)}</SheetTitle>
      </>
    )}
  </JoinCard>
);
