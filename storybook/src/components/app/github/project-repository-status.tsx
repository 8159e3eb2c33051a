/*
 * Shows how a project stands with its repository: an alert when linking has failed, a small button
 * when one is linked, and nothing otherwise. A `pending` name wins over a `linked` one, so an
 * existing link doesn't hide a failed attempt. A retry runs the caller's onRetry through useRun,
 * but the alert goes away only when the caller stops passing `pending`.
 */
import { FolderGit2, TriangleAlert } from 'lucide-react';
import { repoName } from '#common/github-links.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

type ProjectRepositoryStatusProps = {
  /** The full name of the linked one. */
  readonly linked?: string | undefined;
  /** Its connection needs somebody's attention. */
  readonly stale?: boolean;
  /** The full name of one that couldn't be linked. */
  readonly pending?: string | undefined;
  /**
   * When absent, the retry button gives way to a line saying that an administrator has to finish
   * the linking.
   */
  readonly onRetry?: (() => Promise<unknown>) | undefined;
  /**
   * Serves both views: a press on the linked repository calls it, and in the alert it is behind
   * the button for choosing another, which isn't rendered without it.
   */
  readonly onSettings?: (() => void) | undefined;
};

/** A project's repository in a line, or across the window where linking it has failed. */
export function ProjectRepositoryStatus(props: ProjectRepositoryStatusProps) {
  const { linked, stale = false, pending, onSettings } = props;
  if (pending) return <FailedLink {...props} pending={pending} />;
  if (!linked) return null;
  // The first text is appended to the accessible label, so it brings its own comma and is empty
  // when there is nothing to report; the second ends the tooltip. For a stale `team/site` the
  // label is "Open repository in Context: team/site, connection needs attention" and the tooltip
  // "team/site · Connection needs attention".
  const [words, hint] = stale
    ? [', connection needs attention', 'Connection needs attention']
    : ['', 'Open in Context'];
  return (
    <Button
      variant="ghost"
      size="sm"
      aria-label={`Open repository in Context: ${linked}${words}`}
      title={`${linked} · ${hint}`}
      onClick={() => onSettings?.()}
      // Where there is little room, the name of the project beside it comes first.
      className="min-w-9 shrink-99 text-muted-foreground"
    >
      {stale ? (
        <TriangleAlert aria-hidden="true" className="text-warning" />
      ) : (
        <FolderGit2 aria-hidden="true" />
      )}
      <span className="truncate">{repoName(linked)}</span>
    </Button>
  );
}

/**
 * Being a component of its own lets it call useRun, which couldn't stand after the early returns
 * above without breaking React's fixed order of hooks. Its busy flag and error also end with the
 * alert.
 */
function FailedLink({ pending, onRetry, onSettings }: ProjectRepositoryStatusProps) {
  const { busy, error, run } = useRun('Couldn’t link the repository. Try again.');
  // Both buttons are disabled during a retry, so another repository can't be chosen while the
  // first is still being linked.
  return (
    <div
      role="alert"
      className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg bg-card px-4 py-2.5 inset-ring inset-ring-border"
    >
      <TriangleAlert aria-hidden="true" className="shrink-0 text-warning" />
      <div className="wrap-anywhere min-w-52 flex-1 text-note">
        <p className="font-medium">Project created, but GitHub linking failed.</p>
        <p className="wrap-anywhere text-muted-foreground">
          Your project is safe. Repository: {pending}
        </p>
        <FormError>{error}</FormError>
        {!onRetry && (
          <p className="text-muted-foreground">A server administrator needs to finish linking.</p>
        )}
      </div>
      {onRetry && (
        <Button
          variant="outline"
          size="sm"
          disabled={busy}
          focusableWhenDisabled
          data-agent-confirm={`Lets the bots here work on ${pending}`}
          onClick={() => void run(onRetry)}
        >
          {busy && <QuietSpinner />}
          {busy ? 'Linking…' : 'Retry linking'}
        </Button>
      )}
      {onSettings && (
        <Button variant="ghost" size="sm" disabled={busy} onClick={onSettings}>
          Choose another repository
        </Button>
      )}
    </div>
  );
}
