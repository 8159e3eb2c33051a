/** The tabs "Threads" and "Pull requests", and the records that both lead to. */
import { type ReactNode, useCallback } from 'react';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { SoughtPull } from '#src/projects/attention/sought-pull.tsx';
import { firstShown, focusSoon } from '#src/projects/screen/focus-soon.ts';
import { MakeProject } from '#src/projects/threads/make-project.tsx';
import { threadActions } from '#src/projects/threads/thread-actions.ts';
import { refetchProject, useIsEditable, useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { choose, openChat, openPull, openTicket, selectRecord } from '#src/projects/where/where.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { entryOf } from '#src/workspace/features.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { ProjectPulls } from '#storybook/src/components/app/project/project-pulls.tsx';
import { ProjectRecordDetail } from '#storybook/src/components/app/project/project-record.tsx';
import { ProjectThreads } from '#storybook/src/components/app/project/project-threads.tsx';
import type { ThreadSummary } from '#storybook/src/lib/project-work/threads.ts';

type TabProps = { groupId: string };

/**
 * Three layers: Loaded waits for the project, Selected shows a record if one is chosen, and
 * otherwise the list itself is drawn.
 */
export const ThreadsTab = ({ groupId }: TabProps) => (
  <Loaded groupId={groupId}>
    <Selected groupId={groupId} from="Overview">
      <Threads groupId={groupId} />
    </Selected>
  </Loaded>
);

/**
 * Built like the threads tab, with its own scrolling section and SoughtPull around the choice
 * between record and list. The section can take focus by script, through its tabIndex of -1, but
 * isn't a stop for the Tab key.
 */
export const PullsTab = ({ groupId }: TabProps) => (
  <Loaded groupId={groupId}>
    <section
      aria-label="Pull requests"
      tabIndex={-1}
      className="fade-below min-h-0 flex-1 overflow-y-auto overscroll-contain p-2 outline-hidden"
    >
      <SoughtPull groupId={groupId}>
        <Selected groupId={groupId} from="Pull requests">
          <Pulls groupId={groupId} />
        </Selected>
      </SoughtPull>
    </section>
  </Loaded>
);

/** Leads to a record where it belongs: a ticket among the tickets. */
function select(groupId: string, recordId: string, isTicket: boolean) {
  // Tickets have their own place in the project, so they open by openTicket; everything else
  // becomes the selected record, which Selected then shows in place of the list.
  moveIn(groupId, (where) =>
    isTicket ? openTicket(where, recordId) : selectRecord(where, recordId),
  );
}

/**
 * Its children can count on the project's data being there. Without a project it offers to make
 * one, and its KeptTexts is keyed by the group, so a purpose written for one group doesn't turn up
 * in another.
 */
function Loaded({ groupId, children }: TabProps & { children: ReactNode }) {
  // The order of the tests carries the meaning. Data that is here wins over an error, so a failed
  // refresh leaves the view standing. Null means that the backend has no project for this group,
  // while undefined means no answer yet: failed if there is an error, loading if not.
  const state = useProject(groupId, ({ data, error }) =>
    data ? 'ready' : data === null ? 'missing' : error ? 'failed' : 'loading',
  );
  if (state === 'ready') return children;
  if (state === 'missing') {
    return (
      <KeptTexts key={groupId} of={groupId}>
        <MakeProject groupId={groupId} />
      </KeptTexts>
    );
  }
  if (state === 'failed') {
    return <LoadFailedPanel what="this project" onRetry={() => void refetchProject(groupId)} />;
  }
  // A status role lets screen readers announce the waiting without moving focus.
  return (
    <p role="status" className="p-margin text-muted-foreground text-note">
      Loading project…
    </p>
  );
}

/**
 * Gathers the threads and the rows that wait for somebody, and translates each press in the list
 * into a move within the project.
 */
function Threads({ groupId }: TabProps) {
  const threads = useProject(groupId, (project) => project.threads());
  // Takes its rows from the same list that groups all work, and keeps one group by its heading, so
  // that text has to match the one rows() gives.
  const waiting = useProject(groupId, (project) =>
    project.rows().filter(({ group }) => group === 'Waiting for you'),
  );
  const paused = useProject(groupId, ({ data }) => !!data?.paused);
  // Editing and asking bots are separate rights: the first brings the actions of a thread, the
  // second the way to write to the coordinator.
  const canEdit = useIsEditable(groupId);
  const asksBots = usePlace((place) => can(place, 'can_ask_bots'));
  const open = ({ id }: ThreadSummary) => moveIn(groupId, (where) => openChat(where, id));
  // Moves to the main chat first, then focuses its composer; in the other order the focus would be
  // asked for while another chat may be showing.
  const write = () => {
    moveIn(groupId, (where) => choose(where, 'main'));
    focusComposer(groupId);
  };
  return (
    <ProjectThreads
      paused={paused}
      threads={threads}
      waiting={waiting}
      made={<Entries of="projectThreads" groupId={groupId} />}
      onOpen={open}
      onOpenPull={(id) => moveIn(groupId, (where) => openPull(where, id))}
      onSelect={(id) => {
        // Whether it is a ticket is read from the waiting row. An id that isn't among the rows
        // counts as no ticket.
        select(groupId, id, waiting.find((row) => row.id === id)?.type === 'Ticket');
        // The field is passed as a lookup and not as an element, because the record's page with
        // its question isn't drawn yet when the press is handled.
        focusSoon(() => firstShown('[aria-label="Project work"] [aria-label="Question"] textarea'));
      }}
      onWrite={asksBots ? write : undefined}
      actionsOf={
        canEdit ? (thread) => threadActions(groupId, thread, () => open(thread)) : undefined
      }
    />
  );
}

function Pulls({ groupId }: TabProps) {
  // Gives an empty list while there is no data.
  const pulls = useProject(groupId, ({ data }) =>
    (data?.records ?? []).filter(({ kind }) => kind === 'pull_request'),
  );
  // Used to name the people behind a pull request; an id that isn't in the team is shown as it is.
  const team = useProject(groupId, ({ data }) => data?.team ?? []);
  return (
    <ProjectPulls
      pulls={pulls}
      nameOf={(id) => team.find((bot) => bot.id === id)?.name ?? id}
      onSelect={(id) => select(groupId, id, false)}
    />
  );
}

/**
 * The name of the tab that the record was opened from, handed to the detail view along with the
 * way back.
 */
type SelectedProps = TabProps & { from: 'Overview' | 'Pull requests'; children: ReactNode };

/** The record that somebody looks at, in place of the list. */
function Selected({ groupId, from, children }: SelectedProps) {
  // The selected record belongs to the place within the project and not to this component, so both
  // tabs read the same one.
  const recordId = useWhere(groupId, ({ record }) => record);
  const project = useProject(groupId, ({ data }) => data);
  // Keeps its identity until the group changes. Selecting undefined is what clears the record and
  // brings the list back.
  const back = useCallback(
    () => moveIn(groupId, (where) => selectRecord(where, undefined)),
    [groupId],
  );
  // The callback above comes before this return, as hooks must run on each render. With no record
  // chosen the list passes through untouched.
  if (recordId === undefined || !project) return children;
  // Both views are contributed by other features and may be absent, so each use below checks for
  // them and then draws nothing.
  const Answer = entryOf('projectAnswer', 'answer');
  const PullEvidence = entryOf('pullRequest', 'evidence');
  return (
    <ProjectRecordDetail
      key={recordId}
      project={project}
      recordId={recordId}
      from={from}
      onBack={back}
      onSelect={(id) =>
        select(groupId, id, project.records.find((each) => each.id === id)?.kind === 'goal')
      }
      onOpenChat={({ id }) => moveIn(groupId, (where) => openChat(where, id))}
      answerTo={({ id }) => Answer && <Answer key={id} groupId={groupId} recordId={id} />}
      evidenceOf={({ id }) => PullEvidence && <PullEvidence groupId={groupId} recordId={id} />}
    />
  );
}
