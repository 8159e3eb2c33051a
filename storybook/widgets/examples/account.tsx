/*
 * Shows the account fields, the copy field and the invite card, each under the name it is listed
 * by. The fields hold real state and can be typed in, while copying, joining and dismissing do
 * nothing.
 */
import { useState } from 'react';
import {
  CodeInput,
  EmailInput,
  FormError,
  FormHint,
  PasswordInput,
  UsernameField,
} from '#storybook/src/components/app/account/account-fields.tsx';
import { CopyField } from '#storybook/src/components/app/copy-field.tsx';
import { InviteCard } from '#storybook/src/components/app/servers/invite-card.tsx';
import { InviteInput } from '#storybook/src/components/app/servers/invite-input.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * The hint and the error are there from the start, whatever is typed, so that both can be looked
 * at without a failed form.
 */
function Fields() {
  const [email, setEmail] = useState('lena@brandt.example');
  const [name, setName] = useState('Lena Brandt');
  const [password, setPassword] = useState('');
  const [code, setCode] = useState('');
  // Words that hold no link, so the field is seen with something that isn't an invite.
  const [invite, setInvite] = useState('no invite');
  return (
    <div className="grid gap-2.5">
      <EmailInput value={email} onValueChange={setEmail} />
      <UsernameField value={name} username="lenabrandt" onValueChange={setName} />
      <PasswordInput
        value={password}
        onValueChange={setPassword}
        autoComplete="new-password"
        hint="8 characters or more."
      />
      <CodeInput name="code" value={code} onValueChange={setCode} />
      <FormHint>We sent a code to lena@brandt.example. It works for 10 minutes.</FormHint>
      <FormError>That username is taken. Pick another.</FormError>
      <InviteInput value={invite} onValueChange={setInvite} />
    </div>
  );
}

const none = () => {};

/**
 * The glob in example.ts imports this export by its name, so it has to stay "examples".
 */
export const examples: Examples = {
  'Account fields': Fields,
  // Once with a value and once with undefined, when there is nothing to copy yet.
  CopyField: () => (
    <div className="grid gap-4">
      <CopyField
        label="Invite link"
        value="https://plenora.example/i/Kq7vB2mX"
        onCopy={async () => {}}
      />
      <CopyField label="Reset code" value={undefined} onCopy={async () => {}} />
    </div>
  ),
  InviteCard: () => (
    <div className="flex flex-col">
      <InviteCard
        invite={{
          serverId: 's1',
          name: 'Harbour Lane Workshop',
          inviter: 'Maud Okafor',
          members: 22,
          icon: null,
        }}
        joining={false}
        onJoin={none}
        onDismiss={none}
      />
    </div>
  ),
};
