/*
 * Lists a project's network secrets and lets people add or remove them. The list comes from `env`
 * and both changes go back through its callbacks, so a new secret shows up once `env.secrets`
 * brings it. The form keeps its draft to itself until submit, when `readSecret` turns the typed
 * text into a `NewSecret` or throws. Either way the outcome goes through `useSave`, and a failure
 * leaves the form open with its draft.
 */
import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import { cleanHost } from '#common/environment.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import type {
  EnvironmentSettings,
  NewSecret,
} from '#storybook/src/components/app/project-settings/environment-settings.ts';
import {
  LOCKED,
  Locked,
  Rows,
  Section,
} from '#storybook/src/components/app/project-settings/setting-lists.tsx';
import { useSave } from '#storybook/src/components/app/project-settings/use-saved.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input, type InputProps } from '#storybook/src/components/ui/input.tsx';

type SecretsProps = {
  readonly env: EnvironmentSettings;
  readonly disabled: boolean;
  /** Says why it is disabled. */
  readonly locked: boolean;
};

/** Keys that go along with requests, without any bot that sees them. */
export function Secrets({ env, disabled, locked }: SecretsProps) {
  // Outlives `disabled`: a form that is open when editing is taken away disappears with its draft,
  // and comes back with its start values once editing is allowed again.
  const [adding, setAdding] = useState(false);
  // The detail line tells where and how the key goes, such as `api.example.com · Authorization:
  // Bearer …`. With an empty prefix it ends after the header name.
  return (
    <Section
      title="Network secrets"
      help="Added to requests for their hosts from outside the sandbox, so bots use a key without seeing it. A value can’t be read back: to change one, remove it and add it again."
    >
      {locked && <Locked text={LOCKED.secrets} />}
      <Rows
        label="Network secrets"
        icon={KeyRound}
        disabled={disabled}
        rows={env.secrets.map(({ id, name, hosts, header, prefix }) => ({
          id,
          title: name,
          detail: `${hosts.join(', ')} · ${header}${prefix && `: ${prefix} …`}`,
        }))}
        onRemove={env.onRemoveSecret}
      />
      {!disabled && !adding && (
        <Button variant="outline" onClick={() => setAdding(true)} className="self-start">
          Add secret
        </Button>
      )}
      {!disabled && adding && (
        <SecretForm onAdd={env.onAddSecret} onClose={() => setAdding(false)} />
      )}
    </Section>
  );
}

/**
 * The form's start values. `header` doubles as the fallback in `readSecret`, and the keys are the
 * names that `field` accepts.
 */
const EMPTY = { name: '', hosts: '', header: 'Authorization', prefix: 'Bearer', value: '' };

type SecretFormProps = {
  onAdd: (secret: NewSecret) => Promise<unknown>;
  onClose: () => void;
};

function SecretForm({ onAdd, onClose }: SecretFormProps) {
  const [draft, setDraft] = useState(EMPTY);
  const { save, pending, error, clear } = useSave();
  const field = (name: keyof typeof EMPTY, maxLength: number): InputProps => ({
    maxLength,
    value: draft[name],
    readOnly: pending,
    onValueChange(text) {
      // Builds on the latest draft, so edits to two fields before the next render don't undo each
      // other.
      setDraft((now) => ({ ...now, [name]: text }));
      clear();
    },
  });
  return (
    <form
      aria-label="Add secret"
      noValidate
      onSubmit={async (event) => {
        event.preventDefault();
        // `readSecret` runs inside the save, so what it throws lands in `error` just like a
        // refusal from `onAdd`. Enter can still submit while the fields are read-only, hence the
        // check of `pending`.
        if (!pending && (await save(async () => onAdd(readSecret(draft))))) onClose();
      }}
      className="flex min-w-0 flex-col gap-3 rounded-lg p-3.5 inset-ring inset-ring-border"
    >
      <Field>
        <FieldLabel>Name</FieldLabel>
        <Input autoFocus placeholder="Stripe test key" {...field('name', 60)} />
      </Field>
      <Field>
        <FieldLabel>Allowed websites</FieldLabel>
        <Input dir="ltr" placeholder="api.example.com" {...field('hosts', 600)} />
      </Field>
      <div className="flex min-w-0 flex-wrap gap-3 *:min-w-32 *:flex-1">
        <Field>
          <FieldLabel>Header name</FieldLabel>
          <Input dir="ltr" {...field('header', 60)} />
        </Field>
        <Field>
          <FieldLabel>Prefix</FieldLabel>
          <Input dir="ltr" {...field('prefix', 30)} />
        </Field>
      </div>
      <Field>
        <FieldLabel>Value</FieldLabel>
        <Input
          type="password"
          autoComplete="off"
          dir="ltr"
          data-agent-secret=""
          {...field('value', 4_000)}
        />
      </Field>
      <FormError>{error}</FormError>
      <div className="flex justify-end gap-2">
        <Button variant="ghost" disabled={pending} onClick={() => onClose()}>
          Cancel
        </Button>
        <Button type="submit" disabled={pending} focusableWhenDisabled>
          {pending ? 'Adding…' : 'Add'}
        </Button>
      </div>
    </form>
  );
}

/** Fails with what is missing. */
function readSecret({ name, hosts, header, prefix, value }: typeof EMPTY): NewSecret {
  // Commas and white space both separate. `one, two,` splits into `one`, `two` and an empty piece,
  // which `filter` drops.
  const named = hosts.split(/[\s,]+/).filter(Boolean);
  if (!name.trim() || !named.length || !value.trim()) {
    throw new Error('Give it a name, a host and its value.');
  }
  // One host that `cleanHost` turns down fails the whole secret, so none is added with only part
  // of its hosts. A blank header falls back to `Authorization`; a blank prefix stays blank.
  return {
    name: name.trim(),
    hosts: named.map((text) => {
      const host = cleanHost(text);
      if (!host) throw new Error(`${text} isn’t a host, like api.example.com.`);
      return host;
    }),
    header: header.trim() || EMPTY.header,
    prefix: prefix.trim(),
    value: value.trim(),
  };
}
