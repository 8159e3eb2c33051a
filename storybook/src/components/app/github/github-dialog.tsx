/*
 * Shows a server's shared GitHub connection in a dialog: in the `ready` phase the organization,
 * its repository access and the buttons to reconnect or disconnect, and in other phases
 * GitHubConnectionState. The state comes through useGithub, so the contents follow the connection
 * while the dialog is open. Refreshing and disconnecting share one useRun, whose busy flag
 * disables the reconnect, disconnect and footer buttons and whose error has one place under the
 * contents. Closing takes two steps: the local `open` turns false, and onClose is called once the
 * closing is complete.
 */
import { GitBranch } from 'lucide-react';
import { useState } from 'react';
import type { GithubOrg } from '#backend/records/github.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import {
  GitHubConnectButton,
  GitHubConnectionState,
  useGithub,
} from '#storybook/src/components/app/github/github-connection.tsx';
import { ButtonLink } from '#storybook/src/components/app/github/github-link.tsx';
import { QuestionBox } from '#storybook/src/components/app/question-box.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import { dateTime } from '#storybook/src/lib/format-time.ts';
import type { ProjectGithub } from '#storybook/src/lib/github/project-github.ts';

type GitHubDialogProps = { readonly github: ProjectGithub; readonly onClose: () => void };

/** Connects a server with an organization, and lets it go. */
export function GitHubDialog({ github, onClose }: GitHubDialogProps) {
  const state = useGithub(github);
  // Mounting is what opens the dialog. Setting this to false only starts the closing, so the owner
  // should keep the component mounted until onClose, or the closing is cut short.
  const [open, setOpen] = useState(true);
  // The message given here is for `verify`; disconnecting passes its own as the second argument of
  // `run`.
  const { busy, error, run } = useRun('Couldn’t verify access. Try again.');
  const { phase, organization } = state;
  // Both are optional, and without one its button isn't rendered. They are called detached from
  // `github`, so they can't rely on `this`.
  const { verify, disconnect } = github;
  // The busy flag goes to closeUnless and also hides the close button, so that the dialog isn't
  // closed in the middle of a run. The refresh button depends on a known organization and a phase
  // other than `waiting`, not on `ready`, so it can stand below GitHubConnectionState too.
  return (
    <Dialog
      open={open}
      onOpenChange={closeUnless(busy, () => setOpen(false))}
      onOpenChangeComplete={(isOpen) => isOpen || onClose()}
    >
      <DialogContent showCloseButton={!busy} className="max-w-120">
        <DialogHeader>
          <DialogTitle>Server GitHub connection</DialogTitle>
          <DialogDescription>
            This connection is shared by projects in this server. Changes can affect their
            repository access.
          </DialogDescription>
        </DialogHeader>
        <div className="flex flex-col items-start gap-4 *:w-full">
          {phase === 'ready' ? (
            <>
              <div className="flex items-center gap-3 rounded-lg px-3.5 py-3 inset-ring inset-ring-border">
                <GitBranch aria-hidden="true" className="shrink-0 text-muted-foreground" />
                <div className="min-w-0">
                  <p className="truncate font-medium">{organization}</p>
                  <p className="text-muted-foreground text-note">
                    Connected · {state.repositories.length} accessible repositories
                  </p>
                </div>
              </div>
              <div className="flex flex-col items-start gap-2">
                <div>
                  <h3 className="font-medium">Repository access</h3>
                  <p className="text-pretty text-muted-foreground text-note">
                    Choose which repositories this GitHub App can access on GitHub.
                  </p>
                </div>
                {state.managementURL && (
                  <ButtonLink href={state.managementURL}>Manage repository access</ButtonLink>
                )}
              </div>
              <div className="flex flex-wrap items-start gap-2 border-t pt-4">
                <GitHubConnectButton github={github} reconnect disabled={busy} />
                {disconnect && (
                  <Disconnect
                    busy={busy}
                    onDisconnect={() => run(disconnect, 'Couldn’t disconnect. Try again.')}
                  />
                )}
              </div>
              {state.details && <Details details={state.details} />}
            </>
          ) : (
            <GitHubConnectionState github={github} state={state} />
          )}
          <FormError>{error}</FormError>
        </div>
        <DialogFooter>
          {organization && phase !== 'waiting' && verify && (
            <Button
              variant="outline"
              disabled={busy}
              focusableWhenDisabled
              onClick={() => void run(verify)}
              className="me-auto"
            >
              {busy ? 'Updating…' : 'Refresh connection'}
            </Button>
          )}
          <Button variant="outline" disabled={busy} onClick={() => setOpen(false)}>
            Done
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The promise is the one `run` returns in GitHubDialog, and it is handed on to QuestionBox as it
 * is.
 */
type DisconnectProps = { readonly busy: boolean; readonly onDisconnect: () => Promise<boolean> };

/**
 * Shows either the button or the question in its place, so nothing is disconnected by the first
 * press. Once the phase is no longer `ready`, GitHubDialog stops rendering this, and the answer
 * kept here goes with it.
 */
function Disconnect({ busy, onDisconnect }: DisconnectProps) {
  // Three values matter: undefined before the first press, true while the question stands, false
  // after it was closed. Only false gives the button autofocus, so opening the dialog doesn't pull
  // focus here, while backing out of the question returns it.
  const [asking, setAsking] = useState<boolean>();
  if (!asking) {
    return (
      <Button
        variant="ghost"
        // Back from the question.
        autoFocus={asking === false}
        disabled={busy}
        onClick={() => setAsking(true)}
      >
        Disconnect GitHub…
      </Button>
    );
  }
  // The run lives in GitHubDialog, so its busy flag comes down as a prop, and a failure shows in
  // the dialog's FormError and not inside this box.
  return (
    <QuestionBox
      action={busy ? 'Disconnecting…' : 'Disconnect for this server'}
      agentConfirm="Disconnects this server from its GitHub organization"
      keep="Keep connection"
      busy={busy}
      onConfirm={onDisconnect}
      onClose={() => setAsking(false)}
      className="w-full gap-3"
    >
      Disconnect GitHub for this server? Projects stay, but their linked repository access stops.
      This does not uninstall the GitHub App.
    </QuestionBox>
  );
}

/**
 * Permissions become one line of text: `{ pull_requests: 'write', metadata: 'read' }` reads "pull
 * requests: write, metadata: read". replaceAll matters for names with more than one underscore,
 * since replace with a string changes only the first. An empty object leaves the cell empty. A
 * selection other than 'all' reads as selected repositories only.
 */
const Details = ({ details }: { readonly details: GithubOrg }) => (
  <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1.5 text-note [&_dt]:text-muted-foreground">
    <dt>Repositories</dt>
    <dd>
      {details.repositorySelection === 'all'
        ? 'All in this GitHub App installation'
        : 'Selected repositories only'}
    </dd>
    <dt>Permissions</dt>
    <dd className="wrap-anywhere">
      {Object.entries(details.permissions)
        .map(([name, level]) => `${name.replaceAll('_', ' ')}: ${level}`)
        .join(', ')}
    </dd>
    <dt>Last verified</dt>
    <dd>{dateTime(details.verifiedAt)}</dd>
  </dl>
);
