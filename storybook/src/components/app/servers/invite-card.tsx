import { ServerTile } from '#storybook/src/components/app/servers/server-tile.tsx';
import { SheetTitle } from '#storybook/src/components/app/sign-in/dawn-sheet.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

export type InvitePreview = {
  readonly serverId: string;
  readonly name: string;
  readonly inviter: string;
  /** How many there are. */
  readonly members: number;
  readonly icon: string | null;
};

type InviteCardProps = {
  /** Nothing until it is known, null when it doesn't work. */
  readonly invite: InvitePreview | null | undefined;
  readonly joining: boolean;
  readonly onJoin: () => void;
  readonly onDismiss: () => void;
};

export const countMembers = (count: number) => `${count} ${count === 1 ? 'member' : 'members'}`;

export function InviteCard({ invite, joining, onJoin, onDismiss }: InviteCardProps) {
  if (invite === null) {
    return (
      <>
        <SheetTitle title="This invite doesn't work">
          It may have run out, or been deleted. Ask for a new one.
        </SheetTitle>
        <Button size="lg" variant="outline" onClick={onDismiss}>
          Go home
        </Button>
      </>
    );
  }
  return (
    <>
      {invite ? <Invite invite={invite} /> : <Loading label="Loading invite" />}
      <JoinButtons ready={!!invite} {...{ joining, onJoin, onDismiss }} />
    </>
  );
}

const Invite = ({ invite }: { invite: InvitePreview }) => (
  <>
    <ServerTile
      server={{ id: invite.serverId, name: invite.name, icon: invite.icon }}
      className="mb-4.5 size-14"
    />
    <p className="wrap-anywhere text-muted-foreground text-read">
      <bdi>{invite.inviter}</bdi> invited you to join
    </p>
    <SheetTitle title={<bdi>{invite.name}</bdi>}>{countMembers(invite.members)}</SheetTitle>
  </>
);

export const Loading = ({ label }: { label: string }) => (
  <div role="status" aria-label={label} className="mb-6 flex flex-col gap-3">
    <Skeleton className="size-14 rounded-2xl" />
    <Skeleton className="h-7 w-3/5" />
    <Skeleton className="h-4 w-2/5" />
  </div>
);

type JoinButtonsProps = Omit<InviteCardProps, 'invite'> & { readonly ready: boolean };

export const JoinButtons = ({ ready, joining, onJoin, onDismiss }: JoinButtonsProps) => (
  <div className="flex flex-col gap-2">
    <Button
      size="lg"
      data-agent-confirm="Joins this server as you"
      disabled={!ready || joining}
      focusableWhenDisabled
      onClick={() => onJoin()}
    >
      {joining && <QuietSpinner />}
      {joining ? 'Joining…' : 'Join server'}
    </Button>
    <Button size="lg" variant="ghost" onClick={() => onDismiss()}>
      Not now
    </Button>
  </div>
);
