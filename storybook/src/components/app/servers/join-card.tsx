/** A server that the person may join, in place of the workspace: what an invite or an address shows. */
import type { ReactNode } from 'react';
import { SheetTitle } from '#storybook/src/components/app/sign-in/dawn-sheet.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

export type Joining = {
  readonly joining: boolean;
  readonly onJoin: () => void;
  readonly onDismiss: () => void;
};

type JoinCardProps<Server> = Joining & {
  /** Nothing until it is known, null when there is none. */
  readonly server: Server | null | undefined;
  /** What the person waits for. */
  readonly what: string;
  /** In place of a server that isn't there. */
  readonly missing: { readonly title: string; readonly hint: string };
  readonly children: (server: Server) => ReactNode;
};

export const countMembers = (count: number) => `${count} ${count === 1 ? 'member' : 'members'}`;

export function JoinCard<Server extends object>({
  server,
  what,
  missing,
  joining,
  onJoin,
  onDismiss,
  children,
}: JoinCardProps<Server>) {
  if (server === null) {
    return (
      <>
        <SheetTitle title={missing.title}>{missing.hint}</SheetTitle>
        <Button size="lg" variant="outline" onClick={() => onDismiss()}>
          Go home
        </Button>
      </>
    );
  }
  return (
    <>
      {server ? children(server) : <Loading label={`Loading ${what}`} />}
      <div className="flex flex-col gap-2">
        <Button
          size="lg"
          data-agent-confirm="Joins this server as you"
          disabled={!server || joining}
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
    </>
  );
}

/** As high as an invite, or what stands below would move from under the pointer. */
export const Loading = ({ label }: { label: string }) => (
  <div role="status" aria-label={label} className="mb-6 flex flex-col">
    <Skeleton className="mb-4.5 size-14 rounded-2xl" />
    <Skeleton className="my-0.75 h-4 w-2/5" />
    <Skeleton className="my-0.5 h-7 w-3/5" />
    <Skeleton className="mt-2.25 mb-0.75 h-4 w-1/4" />
  </div>
);
