/*
 * Shows the ways into the app: forms for signing in, signing up and resetting a password, public
 * servers, the first run and the account banners. The three forms draw on useAccountForm, which
 * keeps email, name and password in state and fixes the rest, so the fields can be edited while
 * submitting does nothing. Directory keeps its search text in the same way, and the other entries
 * get fixed props.
 */
import { useState } from 'react';
import {
  AddEmailBanner,
  GuestBanner,
  OwnershipOfferBanner,
} from '#storybook/src/components/app/account/account-bars.tsx';
import {
  PublicServerCard,
  type PublicServerLook,
  ServerDirectory,
} from '#storybook/src/components/app/servers/public-servers.tsx';
import { EnterForm } from '#storybook/src/components/app/sign-in/enter-form.tsx';
import { FirstRun as FirstRunView } from '#storybook/src/components/app/sign-in/first-run.tsx';
import { ResetForm } from '#storybook/src/components/app/sign-in/reset-form.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const none = () => {};

const BIRDWATCH: PublicServerLook = {
  id: 'birds',
  name: 'Saltmarsh Birdwatch',
  description: 'What flies, wades and nests between the harbour and the old sluice.',
  rules: 'Never post where a nest is.\n\nDogs stay on the lead, and so do we.',
  members: 41,
  online: 3,
};

/**
 * Leaves out description, rules and online, so the directory shows a sparse server next to the
 * full BIRDWATCH. A count of 1 also covers the singular.
 */
const GARDEN: PublicServerLook = { id: 'garden', name: 'Allotment 12', members: 1 };

/**
 * Each call has its own state, so what is typed in one form does not appear in another. The
 * username and the error are constants: the error stays whatever is entered.
 */
function useAccountForm(create: boolean) {
  const [email, onEmailChange] = useState('lena@brandt.example');
  const [name, onNameChange] = useState('Lena Brandt');
  const [password, onPasswordChange] = useState('correct horse');
  return {
    email,
    name,
    username: 'lenabrandt',
    password,
    create,
    busy: false,
    error: 'That username is taken. Pick another.',
    onEmailChange,
    onNameChange,
    onPasswordChange,
    onCreateChange: none,
    onSubmit: none,
    // The one callback here that gives an answer: it resolves to true without sending anything.
    onSendCode: async () => true,
    onReset: none,
    onProvider: none,
  };
}

/**
 * create is written after the spread, so this literal decides over the boolean from the hook. Keep
 * it equal to the argument, as SignUp does with true.
 */
const SignIn = () => <EnterForm {...useAccountForm(false)} create={false} onStartReset={none} />;

const SignUp = () => <EnterForm {...useAccountForm(true)} create onStartReset={none} />;

/**
 * Starts with mailed already set and an empty code. The code is kept here because the other two
 * forms have no use for it.
 */
function NewPassword() {
  const [code, setCode] = useState('');
  const form = useAccountForm(false);
  return <ResetForm {...form} code={code} mailed onCodeChange={setCode} onBack={none} />;
}

/**
 * The search text is only stored and handed back; both servers are passed whatever it holds.
 */
function Directory() {
  const [search, setSearch] = useState('');
  return (
    <ServerDirectory
      servers={[BIRDWATCH, GARDEN]}
      search={search}
      onSearch={setSearch}
      onJoin={none}
    />
  );
}

export const examples: Examples = {
  'Signing in': SignIn,
  'Signing up': SignUp,
  'A new password': NewPassword,
  'Public server': () => (
    <div className="flex flex-col">
      <PublicServerCard server={BIRDWATCH} joining={false} onJoin={none} onDismiss={none} />
    </div>
  ),
  'Find a server': Directory,
  'First run': () => (
    <div className="flex">
      <FirstRunView name="Lena" busy={undefined} error={undefined} onStart={none} onJoin={none} />
    </div>
  ),
  'Account bars': () => (
    <div className="grid grid-cols-1 gap-2">
      <GuestBanner show onCreate={none} onSignIn={none} />
      <AddEmailBanner show onAdd={none} />
      <OwnershipOfferBanner
        offer={{ from: 'Maud Okafor', serverName: 'Harbour Lane Workshop' }}
        onAnswer={none}
      />
    </div>
  ),
};
