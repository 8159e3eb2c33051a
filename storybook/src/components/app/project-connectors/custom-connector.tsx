/*
 * Collects a name, a server link and optionally an OAuth client for an MCP server added by hand.
 * What is typed lives in local state, while the error and the pending flag come from the parent.
 * On submit, the first check that fails goes out through onError and nothing is added; a link that
 * passes them all goes to onAdd. The form neither clears nor closes itself, so the parent decides
 * what follows.
 */
import { useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import type { OAuthClient } from '#storybook/src/components/app/project-connectors/connector-actions.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { DialogFooter } from '#storybook/src/components/ui/dialog.tsx';
import { Disclosure } from '#storybook/src/components/ui/disclosure.tsx';
import { Field, FieldDescription, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';

export type CustomLink = { name: string; url: string; client?: OAuthClient };

type CustomConnectorProps = {
  readonly taken: readonly { readonly name: string }[];
  /**
   * While true, both buttons are disabled and a submit is dropped.
   */
  readonly pending: boolean;
  readonly error: string;
  readonly onError: (error: string) => void;
  readonly onBack: () => void;
  readonly onAdd: (link: CustomLink) => void;
};

/** For a service that stands in no directory. */
export function CustomConnector({
  taken,
  pending,
  error,
  onError,
  onBack,
  onAdd,
}: CustomConnectorProps) {
  const [name, setName] = useState('');
  const [url, setUrl] = useState('');
  const [clientId, setClientId] = useState('');
  const [clientSecret, setClientSecret] = useState('');

  function submit() {
    const link = { name: name.trim(), url: url.trim() };
    // Names are compared without regard to case, so "tracker" collides with "Tracker". The result
    // is used further down, after the checks for an empty name and a bad link, which report first.
    const isTaken = taken.some((one) => one.name.toLowerCase() === link.name.toLowerCase());
    if (!link.name) return onError('Give the connector a name.');
    if (!/^https:\/\/\S+$/.test(link.url)) return onError('The server link starts with https://.');
    if (isTaken) return onError(`There’s already a connector named ${link.name}.`);
    const client = { clientId: clientId.trim(), clientSecret: clientSecret.trim() };
    // Without a client ID the spread adds nothing, so the link has no client key at all, and a
    // secret typed alone is dropped.
    onAdd({ ...link, ...(client.clientId && { client }) });
  }
  // Wraps a setter so that typing also clears the error. The name and link fields use it; the two
  // OAuth fields take their setters bare and leave the error standing.
  const type = (set: (text: string) => void) => (text: string) => {
    set(text);
    onError('');
  };

  return (
    <form
      aria-label="Custom connector"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (!pending) submit();
      }}
      className="-m-1 flex min-h-0 flex-col gap-3.5 overflow-y-auto p-1"
    >
      <Field>
        <FieldLabel>Name</FieldLabel>
        <Input
          autoFocus
          value={name}
          onValueChange={type(setName)}
          maxLength={40}
          placeholder="Tracker"
        />
      </Field>
      <Field>
        <FieldLabel>Remote MCP server link</FieldLabel>
        <Input
          type="url"
          value={url}
          onValueChange={type(setUrl)}
          maxLength={500}
          dir="ltr"
          placeholder="https://tracker.example.com/mcp"
        />
      </Field>
      <Disclosure label="Advanced settings">
        <div className="flex flex-col gap-3.5">
          <Field>
            <FieldLabel>OAuth client ID</FieldLabel>
            <Input value={clientId} onValueChange={setClientId} maxLength={300} dir="ltr" />
            <FieldDescription>
              For a server that doesn’t let apps register themselves. Use the callback link this
              backend answers at, ending in /connectors/callback.
            </FieldDescription>
          </Field>
          <Field>
            <FieldLabel>OAuth client secret</FieldLabel>
            <Input
              type="password"
              autoComplete="off"
              value={clientSecret}
              onValueChange={setClientSecret}
              maxLength={500}
              dir="ltr"
              data-agent-secret=""
            />
          </Field>
        </div>
      </Disclosure>
      <FormError>{error}</FormError>
      <DialogFooter className="mt-0">
        <Button variant="ghost" disabled={pending} onClick={() => onBack()}>
          Back
        </Button>
        <Button
          type="submit"
          data-agent-confirm="Lets bots use a service elsewhere"
          disabled={pending}
          focusableWhenDisabled
        >
          {pending ? 'Adding…' : 'Add'}
        </Button>
      </DialogFooter>
    </form>
  );
}
