/*
 * Greets a person without servers and gets them into one, by making it or by an invite's code.
 * Both ways go through `run`, which holds the busy state, clears the last error and enters the
 * server whose id comes back. Anywhere but at home, or once there are servers and nothing is under
 * way, it draws `otherwise` instead.
 */
import { type ReactNode, useState } from 'react';
import { shownName } from '#backend/records/person.ts';
import { useJoinGate } from '#src/join/use-join-gate.tsx';
import { attempt, sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useHere } from '#src/lib/use-here.ts';
import { enterServer, makeServer } from '#src/servers/enter-server.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS } from '#src/workspace/place-store.ts';
import { PaneHeader } from '#storybook/src/components/app/frame/pane-header.tsx';
import { FirstRun as View } from '#storybook/src/components/app/sign-in/first-run.tsx';

/** Meets whoever belongs to no server, also while their first one is being made. */
export function FirstRun({ otherwise }: { otherwise: ReactNode }) {
  // Home is the place for direct messages with no conversation open; having no server id counts as
  // that too.
  const isHome = usePlace(({ sid, cid }) => (sid ?? DMS) === DMS && cid === undefined);
  const hasServers = usePlace(({ servers }) => !!servers?.length);
  const name = usePlace(({ me }) => me && shownName(me)) ?? '';
  const { leading } = useHeaderSlots();
  const [busy, setBusy] = useState<'start' | 'join'>();
  const [error, setError] = useState<string>();
  const gate = useJoinGate();
  const here = useHere(isHome);

  // `busy` keeps the screen up when the new server reaches the list before it has been entered.
  if (!isHome || (hasServers && !busy)) return otherwise;

  async function run(step: 'start' | 'join', getIn: () => Promise<string | undefined>) {
    setBusy(step);
    setError(undefined);
    // Undefined means that there is nothing to enter; the screen then stays and is free for
    // another try.
    const serverId = await getIn();
    // The person may have gone to a conversation meanwhile.
    if (serverId !== undefined && here.current) await enterServer(serverId);
    // Comes after entering, since clearing it earlier could show `otherwise` for a moment.
    setBusy(undefined);
  }

  return (
    <>
      <PaneHeader className="empty:hidden">{leading}</PaneHeader>
      <View
        name={name}
        busy={busy}
        error={error}
        onStart={() =>
          void run('start', () =>
            attempt(
              makeServer(name ? `${name}'s server` : 'My server'),
              "Couldn't create the server.",
            ),
          )
        }
        onJoin={(code) =>
          void run('join', async () => {
            try {
              // The gate gets a function, not a running request, so the join can be sent with the
              // rules accepted.
              const join = (acceptRules?: true) => rpc.invites.join({ code, acceptRules });
              return (await gate.run(join))?.serverId;
            } catch (failure) {
              // The failure ends here: the callback gives undefined, so `run` enters nothing and
              // clears the busy state.
              setError(sayError(failure, "This invite doesn't work."));
            }
          })
        }
      />
      {gate.element}
    </>
  );
}
