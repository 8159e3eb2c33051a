/** What links from outside lead to, in place of the workspace. */
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { go } from '#src/address.ts';
import { Boundary } from '#src/boundary.tsx';
import { type Join, useJoinGate } from '#src/join/use-join-gate.tsx';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { useHere } from '#src/lib/use-here.ts';
import { useSettingsAt } from '#src/settings-state.ts';
import { takeJoinAfterSignIn } from '#src/sign-in/next-screen.ts';
import { pathTo } from '#src/workspace/open-place.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { InviteCard } from '#storybook/src/components/app/servers/invite-card.tsx';
import {
  PublicServerCard,
  ServerDirectory,
} from '#storybook/src/components/app/servers/public-servers.tsx';
import { DawnSheet } from '#storybook/src/components/app/sign-in/dawn-sheet.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

export const goHome = () => go('/');

/** Gives way to the settings, which open over the workspace. */
export function useLeaveForSettings() {
  // Settings that are already open when the screen appears count too, since the effect also runs
  // after the first drawing.
  const settings = useSettingsAt();
  useEffect(() => {
    if (settings) goHome();
  }, [settings]);
}

/**
 * The frame of the link screens here. It calls the settings hook once for the whole screen, so the
 * screens inside needn't do it themselves.
 */
export function LinkScreen({ tall, children }: { tall?: boolean; children: ReactNode }) {
  useLeaveForSettings();
  return <DawnSheet tall={tall}>{children}</DawnSheet>;
}

export const Unreadable = ({ what }: { what: string }) => (
  <EmptyPanel
    title={`Couldn't load this ${what}`}
    description="Try opening the link again."
    action={<Button onClick={goHome}>Go home</Button>}
  />
);

/**
 * Joins once at a time and opens the server, unless the person has gone on meanwhile. `joining` is
 * what was given as `what`, for as long as that takes.
 */
function useJoining<What>(name?: string) {
  const [joining, setJoining] = useState<What>();
  // A ref, because it changes at once. `joining` changes with the next drawing, and a second press
  // before that would start a second join.
  const running = useRef(false);
  const here = useHere();
  const gate = useJoinGate(name);

  async function join(what: What, call: Join<{ serverId: string }>) {
    if (running.current) return;
    running.current = true;
    // Wrapped in a function because React would call a `what` that is itself a function, and keep
    // its result.
    setJoining(() => what);
    // `gate.run` may stay open for long, as it waits for the person at each step. When they turn
    // back it gives nothing, and the screen stays where it is.
    const joined = await attempt(gate.run(call), "Couldn't join the server.");
    running.current = false;
    // Nothing stops a join that is under way. After a dismissal it may still succeed, but it no
    // longer opens the server.
    if (!here.current) return;
    setJoining(undefined);
    if (joined) go(pathTo(joined.serverId));
  }

  function dismiss() {
    // Has to come before leaving, so that a join that ends later finds the person gone.
    here.current = false;
    goHome();
  }

  return { joining, join, dismiss, element: gate.element };
}

/**
 * The key makes a new boundary and a new `Invite` for another code. Otherwise a failure, or the
 * wish to join after signing in, would carry over from the former code.
 */
export const JoinInvite = ({ code }: { code: string }) => (
  <LinkScreen>
    <Boundary key={code} otherwise={<Unreadable what="invite" />}>
      <Invite code={code} />
    </Boundary>
  </LinkScreen>
);

function Invite({ code }: { code: string }) {
  const preview = useQuery('invites.preview', { code });
  const retry = useRetry(preview);
  const invite = preview.data;
  const { joining, join, dismiss, element } = useJoining<true>(invite?.name);
  // They signed in to join, so they needn't press again.
  const [signedInForIt, setSignedInForIt] = useState(() => takeJoinAfterSignIn(code));

  // The gate calls this again after each step. `acceptRules` is undefined at first and true once
  // the rules have been accepted.
  const onJoin = () => void join(true, (acceptRules) => rpc.invites.join({ code, acceptRules }));
  // Lets the effect below call the latest `onJoin` without running again whenever that function is
  // made anew.
  const begin = useEffectEvent(onJoin);
  useEffect(() => {
    // The wish to join is kept until the preview has come. For an invite that is null it leads to
    // nothing.
    if (!signedInForIt || !invite) return;
    // Cleared before joining, so that a later change of the preview doesn't join again.
    setSignedInForIt(false);
    begin();
  }, [signedInForIt, invite]);

  return (
    <>
      <InviteCard
        invite={invite}
        joining={!!joining || (signedInForIt && invite !== null)}
        onJoin={onJoin}
        onDismiss={dismiss}
      />
      {retry.failed && !invite && (
        <LoadFailedLine what="this invite" {...retry} className="mt-4 justify-center" />
      )}
      {element}
    </>
  );
}

/**
 * Joins by the server's id and needs no code. Until its name has come, the rules dialog falls back
 * to the gate's "This server".
 */
export function JoinPublic({ serverId }: { serverId: string }) {
  const about = useQuery('servers.about', { serverId });
  const retry = useRetry(about);
  const { joining, join, dismiss, element } = useJoining<true>(about.data?.name);
  return (
    <LinkScreen>
      <PublicServerCard
        server={about.data}
        joining={!!joining}
        onJoin={() => void join(true, (acceptRules) => rpc.servers.join({ serverId, acceptRules }))}
        onDismiss={dismiss}
      />
      {retry.failed && !about.data && (
        <LoadFailedLine what="this server" {...retry} className="mt-4 justify-center" />
      )}
      {element}
    </LinkScreen>
  );
}

export function FindServers() {
  const [search, setSearch] = useState('');
  const directory = useQuery('servers.directory', { search });
  const retry = useRetry(directory);
  const servers = useLast(directory.data);
  // Kept beside `joining` because the hook that gives `joining` needs the name first.
  const [wanted, setWanted] = useState<string>();
  // A new search may drop the wanted server from the list. The name is then undefined, and the
  // gate uses its own default.
  const name = servers?.find(({ id }) => id === wanted)?.name;
  const { joining, join, element } = useJoining<string>(name);
  return (
    <LinkScreen tall>
      <Button variant="ghost" onClick={goHome} className="-ms-3 -mt-2 mb-3 self-start">
        Back
      </Button>
      <ServerDirectory
        servers={servers}
        search={search}
        onSearch={setSearch}
        joining={joining}
        onJoin={(serverId) => {
          setWanted(serverId);
          void join(serverId, (acceptRules) => rpc.servers.join({ serverId, acceptRules }));
        }}
        failure={retry.failed && !directory.data && <LoadFailedLine what="servers" {...retry} />}
      />
      {element}
    </LinkScreen>
  );
}

/** The answer to the last search, while the next one is under way. */
function useLast<Value>(value: Value | undefined): Value | undefined {
  const [last, setLast] = useState(value);
  // Setting state while drawing makes React draw again at once. The comparison ends that: in the
  // second pass `value` equals `last`. While the next search has no data yet, the former list is
  // returned.
  if (value !== undefined && value !== last) setLast(value);
  return value ?? last;
}
