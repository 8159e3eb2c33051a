/** The client: whoever comes without an account gets one as a guest, and sees their servers. */
import { useEffect, useEffectEvent, useState } from 'react';
import { DesktopCommands } from '#src/desktop.tsx';
import { rpc, startGuest } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useSignedOut } from '#src/lib/backend/use-signed-out.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { syncTelemetry } from '#src/telemetry.ts';
import { ConnectingState } from '#storybook/src/components/app/connecting-state.tsx';
import { initials } from '#storybook/src/lib/look/initials.ts';
import { tint } from '#storybook/src/lib/look/tint.ts';

const SLOW_MS = 4_000;

export function App() {
  const signedOut = useSignedOut();
  useEffect(() => {
    if (signedOut !== undefined) syncTelemetry(!signedOut, () => rpc.telemetry.config());
  }, [signedOut]);
  return (
    <>
      <DesktopCommands />
      {signedOut === false ? <Home /> : <Connecting />}
      {signedOut && <Guest />}
    </>
  );
}

function Connecting() {
  const [slow, setSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_MS);
    return () => clearTimeout(timer);
  }, []);
  return <ConnectingState slow={slow} />;
}

/** Makes one guest account, however long it takes until the backend can be reached. */
function Guest() {
  const [failed, setFailed] = useState(false);
  const start = () => {
    setFailed(false);
    startGuest().catch(() => setFailed(true));
  };
  const begin = useEffectEvent(start);
  useEffect(() => begin(), []);
  useKeepTrying(failed, start);
  return null;
}

function Home() {
  const { data: me } = useQuery('users.current');
  const { data: servers } = useQuery('servers.list');
  if (!me || !servers) return <Connecting />;

  return (
    <main className="-outline-offset-2 h-full overflow-y-auto">
      <div className="mx-auto flex min-h-full max-w-md flex-col justify-center px-6 py-12">
        <p className="text-muted-foreground">
          {me.isGuest ? 'Signed in as a guest' : 'Signed in as'}
        </p>
        <h1 className="wrap-anywhere mt-1 font-semibold text-2xl tracking-tight">
          {me.display ?? me.name}
        </h1>

        <h2 className="mt-10 mb-2 font-medium text-muted-foreground text-xs">Your servers</h2>
        <ul className="divide-y rounded-xl border bg-card">
          {servers.map(({ _id, name }) => (
            <li key={_id} className="flex items-center gap-3 px-4 py-3">
              <span
                aria-hidden="true"
                style={{ backgroundColor: tint(_id) }}
                className="grid size-9 shrink-0 place-items-center rounded-lg font-semibold text-xs"
              >
                {initials(name)}
              </span>
              <span className="truncate font-medium">{name}</span>
            </li>
          ))}
        </ul>
      </div>
    </main>
  );
}
