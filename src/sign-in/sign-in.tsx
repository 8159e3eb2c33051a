/** Whoever comes without an account gets one as a guest; who has one, or wants one, the form. */
import { useEffect, useEffectEvent, useState } from 'react';
import { lastEmail } from '#src/account/last-email.ts';
import { startGuest } from '#src/lib/backend/link.ts';
import { closeSettings, useSettingsAt } from '#src/settings-state.ts';
import { isFormWanted, wantSignInForm } from '#src/sign-in/next-screen.ts';
import { SignInScreen } from '#src/sign-in/sign-in-screen.tsx';
import { ConnectingState } from '#storybook/src/components/app/frame/connecting-state.tsx';

export function SignIn() {
  const [asked] = useState(isFormWanted);
  const [showsForm, setShowsForm] = useState(() => asked || !!lastEmail());
  useEffect(() => wantSignInForm(false), []);

  // They would open by themselves once somebody is in.
  const settings = useSettingsAt();
  useEffect(() => {
    if (settings) closeSettings();
  }, [settings]);

  return showsForm ? (
    <SignInScreen signIn={asked} />
  ) : (
    <GuestStart onFail={() => setShowsForm(true)} />
  );
}

function GuestStart({ onFail }: { onFail: () => void }) {
  const start = useEffectEvent(() => {
    startGuest().catch(onFail);
  });
  useEffect(() => start(), []);
  return <ConnectingState message="Setting things up" />;
}
