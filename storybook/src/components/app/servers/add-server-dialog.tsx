/*
 * Shows one dialog with two tabs, one that makes a server from a name and one that joins a server
 * by an invite. The typed name and link live here, while the preview behind a link comes from the
 * parent: each edit reports its code through onCode, and the answer returns as the invite prop.
 * Both submit buttons hand their promise to finish, which locks the fields and tabs until it
 * settles. A result of true closes the dialog, and false unlocks it with the typed text still
 * there.
 */
import { useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import type { InvitePreview } from '#storybook/src/components/app/servers/invite-card.tsx';
import {
  InviteInput,
  isNoInvite,
  NO_INVITE,
} from '#storybook/src/components/app/servers/invite-input.tsx';
import { countMembers } from '#storybook/src/components/app/servers/join-card.tsx';
import { ServerTile } from '#storybook/src/components/app/servers/server-tile.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { inviteCode } from '#storybook/src/lib/invite-code.ts';

/**
 * Counts the text as typed, before the trim that comes on submit.
 */
const MAX_NAME = 100;

type Tab = 'create' | 'join';

type AddServerDialogProps = {
  readonly tab?: Tab;
  /**
   * Only fills the field at first. A later change of this prop doesn't replace what stands in the
   * field.
   */
  readonly defaultName: string;
  /** False keeps the dialog open. */
  readonly onCreate: (name: string) => Promise<boolean>;
  /**
   * Gets the code taken out of the text, not the whole link. It resolves like onCreate: true
   * closes the dialog, false keeps it open.
   */
  readonly onJoin: (code: string) => Promise<boolean>;
  /** Hears of each code that the typed text holds. */
  readonly onCode: (code: string | undefined) => void;
  /** What stands behind that code; null when it doesn't work. */
  readonly invite: InvitePreview | null | undefined;
  readonly onFind: () => void;
  readonly onClose: () => void;
};

export function AddServerDialog({
  tab = 'create',
  defaultName,
  onCreate,
  onJoin,
  onCode,
  invite,
  onFind,
  onClose,
}: AddServerDialogProps) {
  const [shown, setShown] = useState<Tab>(tab);
  const [name, setName] = useState(defaultName);
  const [link, setLink] = useState('');
  const [busy, setBusy] = useState(false);
  // Worked out on each render rather than stored, so it can't drift from the text in the field.
  const code = inviteCode(link);

  // The promise is already running when it arrives here, so busy goes up right after the request
  // starts. On success busy stays up, which keeps the button locked until the parent takes the
  // dialog away.
  async function finish(done: Promise<boolean>) {
    setBusy(true);
    if (await done) onClose();
    else setBusy(false);
  }

  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent initialFocus="input">
        <DialogHeader>
          <DialogTitle>{shown === 'create' ? 'Create a server' : 'Join a server'}</DialogTitle>
        </DialogHeader>
        <Tabs value={shown} onValueChange={(next) => setShown(next as Tab)}>
          <TabsList aria-label="Create or join" className="w-full *:flex-1">
            <TabsTrigger value="create" disabled={busy}>
              Create
            </TabsTrigger>
            <TabsTrigger value="join" disabled={busy}>
              Join
            </TabsTrigger>
          </TabsList>
          <TabsContent value="create">
            <form onSubmit={(event) => event.preventDefault()}>
              <Input
                size="lg"
                aria-label="Server name"
                maxLength={MAX_NAME}
                value={name}
                onValueChange={setName}
                readOnly={busy}
              />
              <DialogFooter>
                <Button
                  type="submit"
                  disabled={busy || !name.trim()}
                  focusableWhenDisabled={busy}
                  onClick={() => void finish(onCreate(name.trim()))}
                >
                  {busy ? 'Creating…' : 'Create'}
                </Button>
              </DialogFooter>
            </form>
          </TabsContent>
          <TabsContent value="join">
            <form onSubmit={(event) => event.preventDefault()} className="grid gap-2">
              <InviteInput
                size="lg"
                placeholder="Invite link or code"
                value={link}
                invalid={!!code && invite === null}
                onValueChange={(next) => {
                  setLink(next);
                  // Reads the code from next, because link still holds the old text until the next
                  // render.
                  onCode(inviteCode(next));
                }}
                readOnly={busy}
              />
              <FormError>{errorOf(link, code, invite)}</FormError>
              {code && invite && <Preview invite={invite} />}
              <DialogFooter>
                <Button variant="link" onClick={onFind} className="me-auto px-0">
                  No invite? Find a public server
                </Button>
                <Button
                  type="submit"
                  data-agent-confirm={`Joins ${invite?.name ?? 'this server'} as you`}
                  disabled={busy || !code || invite === null}
                  focusableWhenDisabled={busy}
                  onClick={() => code && void finish(onJoin(code))}
                >
                  {busy ? 'Joining…' : 'Join'}
                </Button>
              </DialogFooter>
            </form>
          </TabsContent>
        </Tabs>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Picks one message for the field, or an empty string. Text without a code is answered at once,
 * while a code is called dead only when invite is null. An undefined invite is still unknown, so
 * it gives no error, and Join stays enabled meanwhile.
 */
function errorOf(link: string, code: string | undefined, invite: InvitePreview | null | undefined) {
  if (isNoInvite(link)) return NO_INVITE;
  return code && invite === null
    ? "This invite doesn't work. It may have been deleted along with its server."
    : '';
}

/**
 * Renames serverId to id because ServerTile takes its server in that shape.
 */
const Preview = ({ invite: { serverId: id, name, icon, members } }: { invite: InvitePreview }) => (
  <p className="flex min-w-0 items-center gap-2.5">
    <ServerTile server={{ id, name, icon }} className="size-8" />
    <span className="flex min-w-0 flex-col">
      <bdi className="truncate font-medium text-note">{name}</bdi>
      <span className="text-caption text-muted-foreground">{countMembers(members)}</span>
    </span>
  </p>
);
