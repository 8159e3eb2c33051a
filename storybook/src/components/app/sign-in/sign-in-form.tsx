/** The one screen through which people get in while nobody is signed in. */
import { useState } from 'react';
import { ServerTile } from '#storybook/src/components/app/servers/server-tile.tsx';
import { DawnSheet, SheetTitle } from '#storybook/src/components/app/sign-in/dawn-sheet.tsx';
import { EnterForm } from '#storybook/src/components/app/sign-in/enter-form.tsx';
import { ResetForm } from '#storybook/src/components/app/sign-in/reset-form.tsx';
import type { SignInFormProps } from '#storybook/src/components/app/sign-in/sign-in-props.ts';

/**
 * Chooses between entering and resetting, and keeps what has to outlast either form, since
 * switching unmounts the other. Email, password and errors stay with the caller.
 */
export function SignInForm(props: SignInFormProps) {
  const { invite, create = false, onCreateChange, onPasswordChange, onProvider } = props;
  // The reset step also needs `onReset`. Without it, `EnterForm` is drawn whatever this says.
  const [step, setStep] = useState<'enter' | 'reset'>('enter');
  const [mailed, setMailed] = useState(false);
  const [code, setCode] = useState('');
  const [inBrowser, setInBrowser] = useState(false);

  // Tells the caller of each change of step, even when `create` was `false` already. Coming back
  // from a reset therefore leads to signing in, not to making an account.
  function show(next: typeof step) {
    // What went wrong in one step says nothing in the other.
    onCreateChange(false);
    setStep(next);
  }

  function startReset(wasMailed: boolean) {
    setMailed(wasMailed);
    // What was typed before can't be the code that was just mailed. Somebody who says they have a
    // code keeps it.
    if (wasMailed) setCode('');
    // Both steps share one password value. Uncleared, the one tried for signing in would already
    // stand in the field for the new one.
    onPasswordChange('');
    show('reset');
  }

  return (
    <DawnSheet>
      {invite ? (
        <>
          <ServerTile
            server={{ id: invite.serverId, name: invite.name, icon: invite.icon }}
            className="mb-4.5 size-14"
          />
          <SheetTitle title={`Join ${invite.name}`}>
            {invite.inviter} invited you.{' '}
            {create ? 'Create an account to join.' : 'Sign in to join.'}
          </SheetTitle>
        </>
      ) : (
        <SheetTitle title="Welcome to Plenora">
          Chat, voice, and AI bots that build things with you.
        </SheetTitle>
      )}
      {step === 'reset' && props.onReset ? (
        <ResetForm
          {...props}
          onReset={props.onReset}
          code={code}
          mailed={mailed}
          onCodeChange={setCode}
          onBack={() => {
            setMailed(false);
            show('enter');
          }}
        />
      ) : (
        <EnterForm
          {...props}
          create={create}
          inBrowser={inBrowser}
          onProvider={
            onProvider &&
            ((provider) => {
              // Kept here rather than in `EnterForm`, so the hint is still shown after a trip to
              // the reset step. The wrapper exists only if `onProvider` does, because `EnterForm`
              // draws the provider buttons by its presence.
              setInBrowser(true);
              onProvider(provider);
            })
          }
          onStartReset={startReset}
        />
      )}
    </DawnSheet>
  );
}
