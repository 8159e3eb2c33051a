/** How a server stands with GitHub, in words, and what somebody can do about it. */
import { ExternalLink, GitBranch, Lock, Settings, TriangleAlert } from 'lucide-react';
import { type ReactNode, useSyncExternalStore } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { ButtonLink } from '#storybook/src/components/app/github/github-link.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import type {
  ProjectGithub,
  ProjectGithubState,
} from '#storybook/src/lib/github/project-github.ts';

type OfGithub = { readonly github: ProjectGithub };

/**
 * Subscribes the calling component to the store in `github` and returns its current state. Both
 * functions are taken off the object, so they must work without `this`. React subscribes again
 * whenever `subscribe` is a different function, so it should stay the same between renders. It
 * also expects getSnapshot to return the identical object until something has changed; a fresh
 * object on each call would make it render over and over.
 */
export const useGithub = ({ subscribe, getSnapshot }: ProjectGithub): ProjectGithubState =>
  useSyncExternalStore(subscribe, getSnapshot);

/**
 * `reconnect` changes only the look and the wording; the press runs the same github.connect().
 * `disabled` lets a caller block the button during work of its own, on top of the button's own
 * busy state.
 */
type ConnectProps = OfGithub & { readonly reconnect?: boolean; readonly disabled?: boolean };

export function GitHubConnectButton({ github, reconnect = false, disabled = false }: ConnectProps) {
  // Each button has a run of its own, so its busy flag and error are separate from those of a
  // dialog around it. That is why GitHubDialog has to pass its own busy flag in as `disabled`.
  const { busy, error, run } = useRun('Couldn’t open GitHub. Try again.');
  // The address comes from a promise, so the page opens only after it resolves; on a rejection
  // window.open isn't reached and the failure goes to `run`. With noopener the new page gets no
  // handle on this one, and window.open returns null, so its result can't tell whether a page
  // opened.
  const open = async () => {
    window.open(await github.connect(), '_blank', 'noopener,noreferrer');
  };
  // The button stays focusable while its own run disables it, so keyboard focus isn't lost
  // halfway. When only the caller disables it, it isn't kept focusable.
  return (
    <div className="flex max-w-full flex-col items-start gap-2">
      <Button
        variant={reconnect ? 'outline' : 'default'}
        data-agent-confirm="Opens GitHub to connect it"
        disabled={busy || disabled}
        focusableWhenDisabled={busy}
        onClick={() => void run(open)}
      >
        {busy ? <QuietSpinner /> : <GitBranch aria-hidden="true" />}
        {busy ? 'Opening GitHub…' : `${reconnect ? 'Reconnect' : 'Connect'} GitHub`}
        {!busy && <ExternalLink aria-hidden="true" />}
      </Button>
      <FormError>{error}</FormError>
    </div>
  );
}

/**
 * The optional call does nothing where `github` has no serverSettings; Phase renders this button
 * only where there is one.
 */
const ServerSettingsButton = ({ github }: OfGithub) => (
  <Button variant="outline" onClick={() => github.serverSettings?.()}>
    <Settings aria-hidden="true" />
    Open Server settings
  </Button>
);

type ConnectionStateProps = OfGithub & { readonly state: ProjectGithubState };

/** Stands where repositories will be, and keeps its height while that goes on. */
export const GitHubConnectionState = (props: ConnectionStateProps) => (
  <div className="flex min-h-44 min-w-0 flex-col items-start justify-center gap-3 rounded-lg px-5 py-4 inset-ring inset-ring-border">
    <Phase {...props} />
  </div>
);

/**
 * Turns the phase into words and the actions that fit it. It keeps no state, so it moves on only
 * when the caller renders it with a new `state`.
 */
function Phase({ github, state }: ConnectionStateProps) {
  const { phase, error, continueURL } = state;
  // Whether the function exists is the switch: with it, the error and default cases send people to
  // Server settings, and without it they offer GitHubConnectButton on the spot.
  const inSettings = !!github.serverSettings;
  switch (phase) {
    case 'forbidden':
      return (
        <Words icon={<Lock />} title="Administrator access needed">
          A server owner or administrator can connect GitHub and link a repository. You can still
          create a project without one.
        </Words>
      );
    // The link back to GitHub needs a continueURL in the state; without one only the waiting words
    // show.
    case 'waiting':
      return (
        <>
          <Words icon={<QuietSpinner />} title="Waiting for GitHub authorization…" status>
            Finish in your browser, then return here. This view updates automatically and keeps your
            draft.
          </Words>
          {continueURL && <ButtonLink href={continueURL}>Reopen GitHub</ButtonLink>}
        </>
      );
    // `ready` shares the loading line because there is no repository list to draw here. A caller
    // that has something to show for `ready` must branch before rendering this, as GitHubDialog
    // does.
    case 'loading':
    case 'ready':
      return (
        <p role="status" className="flex items-center gap-2 text-muted-foreground">
          <QuietSpinner className="shrink-0" />
          <span className="wrap-anywhere min-w-0">Loading GitHub access…</span>
        </p>
      );
    // The result of refresh() is dropped, so whatever comes of it shows only through a new state.
    // The lower part offers a second way out, for when loading again doesn't help.
    case 'error':
      return (
        <>
          <div role="alert" className="max-w-full">
            <Words icon={<TriangleAlert />} title="Couldn’t load GitHub">
              {error}
            </Words>
          </div>
          <Button variant="outline" onClick={() => void github.refresh()}>
            Try again
          </Button>
          <div className="flex w-full flex-col items-start gap-2.5 border-t pt-3">
            <p className="wrap-anywhere text-muted-foreground text-note">
              Still not loading?{' '}
              {inSettings
                ? 'Check the connection in Server settings.'
                : 'Connect the server again.'}
            </p>
            {inSettings ? (
              <ServerSettingsButton github={github} />
            ) : (
              <GitHubConnectButton github={github} reconnect />
            )}
          </div>
        </>
      );
    // Every phase without a case above lands here and is told that the server isn't connected, so
    // a new phase needs its own case to say anything else.
    default:
      return inSettings ? (
        <>
          <Words icon={<GitBranch />} title="This server isn’t connected to GitHub">
            Connect a GitHub organization in Server settings, under Connections. Then its
            repositories show here.
          </Words>
          <ServerSettingsButton github={github} />
        </>
      ) : (
        <>
          <Words icon={<GitBranch />} title="Connect GitHub to this server">
            Choose an organization and the repositories Plenora can access. Other projects in this
            server can use this connection too.
          </Words>
          <GitHubConnectButton github={github} />
        </>
      );
  }
}

type WordsProps = {
  readonly icon: ReactNode;
  readonly title: string;
  /**
   * Gives the block the status role, so screen readers announce it politely. The error case leaves
   * this off and wraps its words in an alert instead.
   */
  readonly status?: boolean;
  readonly children: ReactNode;
};

const Words = ({ icon, title, status, children }: WordsProps) => (
  <div role={status ? 'status' : undefined} className="flex min-w-0 max-w-full flex-col gap-1">
    <h3 className="flex items-center gap-2 font-semibold [&_svg]:text-muted-foreground">
      {icon}
      <span className="wrap-anywhere min-w-0">{title}</span>
    </h3>
    <p className="wrap-anywhere text-pretty text-muted-foreground text-note">{children}</p>
  </div>
);
