/** The client: whoever comes without an account gets one as a guest, and sees their servers. */
import { useEffect, useEffectEvent, useState } from 'react';
import { DesktopCommands } from '#src/desktop.tsx';
import { features } from '#src/features.ts';
import { rpc, startGuest } from '#src/lib/backend/link.ts';
import { useSignedOut } from '#src/lib/backend/use-signed-out.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { syncTelemetry } from '#src/telemetry.ts';
import { setFeatures } from '#src/workspace/features.ts';
import { Workspace } from '#src/workspace/workspace.tsx';
import { ConnectingState } from '#storybook/src/components/app/connecting-state.tsx';
import { Toaster } from '#storybook/src/components/ui/toaster.tsx';

setFeatures(features);

const SLOW_MS = 4_000;

export function App() {
  const signedOut = useSignedOut();
  useEffect(() => {
    if (signedOut !== undefined) syncTelemetry(!signedOut, () => rpc.telemetry.config());
  }, [signedOut]);
  return (
    <>
      <DesktopCommands />
      {signedOut === false ? <Workspace /> : <Connecting />}
      {signedOut && <Guest />}
      <Toaster position="top-center" offset="calc(56px + var(--banner-h, 0px))" />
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
