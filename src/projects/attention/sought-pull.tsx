/*
 * Stands around a pull request and tells somebody who was led there by attention if what they came
 * for is gone. The target is taken from where they are in the project and checked against the
 * project's records. A missing pull request replaces the content with a note and a way back, while
 * a missing comment only puts a note above it.
 */
import type { ReactNode } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { type AttentionTarget, choose } from '#src/projects/where/where.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** What isn't there any more of a pull request, or of a comment on it, that somebody came for. */
function goneOf(
  records: readonly ProjectRecord[],
  { kind, recordId, recordUrl, commentId }: AttentionTarget,
): 'pull' | 'comment' | undefined {
  // Id and URL must both match, so a record that has come to point elsewhere counts as gone.
  const pull = records.find(({ id, url }) => id === recordId && url === recordUrl);
  if (pull?.kind !== 'pull_request') return 'pull';
  if (kind !== 'pr_comment') return;
  const { status, observation, snapshot } = pull.githubActivity ?? {};
  // An observation goes before the snapshot even if it has no comments; the snapshot serves only
  // when there is no observation.
  const comments = (observation ?? snapshot)?.comments;
  // The comment has to be found in a list that is current, complete and without error. From an
  // incomplete list it counts as missing even if its row is there, which is why the note speaks of
  // unavailable and not of deleted.
  const isThere =
    status === 'observed_current' &&
    comments?.coverage === 'api_complete' &&
    !comments.error &&
    comments.rows.some(({ id }) => String(id) === commentId);
  return isThere ? undefined : 'comment';
}

type SoughtPullProps = { groupId: string; children: ReactNode };

/** Around a pull request: whoever was led to it, or to a comment, is told if that is gone. */
export function SoughtPull({ groupId, children }: SoughtPullProps) {
  // Applies only while the open record is the one they were led to; once they go to another
  // record, nothing is sought.
  const sought = useWhere(groupId, ({ attention, record }) =>
    record !== undefined && attention?.recordId === record ? attention : undefined,
  );
  // Without project data nothing is called gone, so no note flashes up while it loads.
  const gone = useProject(groupId, ({ data }) =>
    data && sought && (sought.kind === 'pr_failure' || sought.kind === 'pr_comment')
      ? goneOf(data.records, sought)
      : undefined,
  );
  if (gone === 'pull') {
    return (
      <section
        aria-label="Pull request unavailable"
        tabIndex={-1}
        className="grid justify-items-start gap-2 px-2.5 py-2 outline-hidden"
      >
        <p role="status">This pull request is no longer available at the requested source.</p>
        <Button
          variant="ghost"
          size="sm"
          onClick={() => moveIn(groupId, (where) => choose(where, 'prs'))}
          className="-ms-2.5"
        >
          Back to Pull requests
        </Button>
      </section>
    );
  }
  return (
    <>
      {gone === 'comment' && (
        <section
          aria-label="Review comment unavailable"
          tabIndex={-1}
          className="mx-2.5 mb-2 rounded-md bg-muted px-3.5 py-2.5 text-note outline-hidden"
        >
          <p role="status">
            This review comment is currently unavailable. Retained PR evidence remains below; stale
            or incomplete observations do not confirm deletion.
          </p>
        </section>
      )}
      {children}
    </>
  );
}
