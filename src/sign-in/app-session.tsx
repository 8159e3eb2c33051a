/** What follows from who is signed in, and from how they want things to move. It draws nothing. */
import { useEffect, useEffectEvent, useState } from 'react';
import { RpcError } from '#realtime/rpc.ts';
import { rememberEmail } from '#src/account/last-email.ts';
import { desktop } from '#src/desktop.tsx';
import { rpc, takeTypedName } from '#src/lib/backend/link.ts';
import { useSignedOut } from '#src/lib/backend/use-signed-out.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { wantSignInForm } from '#src/sign-in/next-screen.ts';
import { syncTelemetry } from '#src/telemetry.ts';
import { usePref } from '#src/voice-prefs.ts';
import { usePlace } from '#src/workspace/place.ts';
import { changeThemeAtOnce } from '#storybook/src/lib/look/change-theme-at-once.ts';
import { restCaret } from '#storybook/src/lib/look/rest-caret.ts';

export function AppSession() {
  const signedOut = useSignedOut();
  const reduceMotion = usePref((prefs) => prefs.reduceMotion);
  useEffect(() => {
    document.documentElement.classList.toggle('reduce-motion', reduceMotion);
  }, [reduceMotion]);
  useEffect(changeThemeAtOnce, []);
  useEffect(() => restCaret(), []);
  useEffect(() => {
    if (signedOut !== undefined) syncTelemetry(!signedOut, () => rpc.telemetry.config());
  }, [signedOut]);
  if (signedOut !== false) return null;
  return (
    <>
      <TypedName />
      <Returning />
    </>
  );
}

/** The account's name has lost its capitals and blanks. This brings them back, however long it takes. */
function TypedName() {
  const [typed] = useState(takeTypedName);
  const [failed, setFailed] = useState(false);
  const tell = () => {
    rpc.users.current({ typed }).then(
      () => setFailed(false),
      (failure) => setFailed(!(failure instanceof RpcError) || failure.status >= 500),
    );
  };
  const begin = useEffectEvent(tell);
  useEffect(() => {
    if (typed) begin();
  }, [typed]);
  useKeepTrying(failed, tell);
  return null;
}

/** Whoever has an account finds the form when they are signed out, wherever that was done. */
function Returning() {
  const isGuest = usePlace(({ me }) => me?.isGuest);
  useEffect(() => {
    if (isGuest === undefined) return;
    wantSignInForm(!isGuest);
    if (!isGuest) void rememberAccount();
  }, [isGuest]);
  return null;
}

/** Whoever came through the browser has typed no address here. */
async function rememberAccount() {
  const account = await desktop()
    ?.account.me()
    .catch(() => undefined);
  if (account?.email) rememberEmail(account.email);
}
