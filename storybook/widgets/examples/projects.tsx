/*
 * Shows the parts of a project at work: tickets, threads, pull requests, the board and the split
 * between chat and panel. Most data comes from one shared sample project, and helpers turn it into
 * the threads and waiting rows that the lists expect. Two examples hold state. In the tickets
 * view, edits change a local copy of the tickets, which is merged back into the project before it
 * is drawn; in the split, a flag opens and closes the panel. Other actions end in empty callbacks.
 */
import { ListTodo, SquareKanban } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { ProjectBoard } from '#storybook/src/components/app/project/board/project-board.tsx';
import { ProjectPulls } from '#storybook/src/components/app/project/project-pulls.tsx';
import { ProjectRecordDetail } from '#storybook/src/components/app/project/project-record.tsx';
import {
  ProjectPanelButton,
  ProjectSplit,
} from '#storybook/src/components/app/project/project-split.tsx';
import { ProjectTabs } from '#storybook/src/components/app/project/project-tabs.tsx';
import {
  ProjectBotPlan,
  ProjectChatPills,
  SuggestedThreads,
} from '#storybook/src/components/app/project/project-thread.tsx';
import { ProjectThreads } from '#storybook/src/components/app/project/project-threads.tsx';
import { StartedThreads } from '#storybook/src/components/app/project/started-threads.tsx';
import { ProjectTickets } from '#storybook/src/components/app/project/tickets/project-tickets.tsx';
import { projectRows } from '#storybook/src/lib/project-work/rows.ts';
import { projectThreads } from '#storybook/src/lib/project-work/threads.ts';
import type { Examples } from '#storybook/widgets/example.ts';
import { assignees, groups, project, refs, team, tickets } from '#storybook/widgets/projects.ts';

const nothing = () => {};
const wait = async () => {};
/**
 * An id that belongs to no assignee is shown as it is, so a name is never blank for lack of a
 * match.
 */
const nameOf = (id: string) => assignees.find((one) => one.id === id)?.name ?? id;

const PAPER = 'flex h-140 min-w-0 flex-col overflow-hidden rounded-xl bg-background shadow-sheet';

function Tickets({ opened }: { opened?: string }) {
  // Edits replace this list and leave the imported tickets untouched, so they are gone once the
  // example mounts again.
  const [all, setAll] = useState<readonly ProjectRecord[]>(tickets);
  // The prop only sets the first selection; after that, onSelect decides.
  const [selected, setSelected] = useState(opened);
  // Merges the fields into each record whose id is listed and returns the others as the same
  // objects. Working from the latest list matters when two changes come close together: the second
  // builds on the first and doesn't undo it.
  const change = (ids: readonly string[], fields: object) =>
    setAll((now) => now.map((each) => (ids.includes(each.id) ? { ...each, ...fields } : each)));
  // The project gets the edited tickets followed by its own records without the goals, so both
  // props show the same edit. The list is rebuilt only when the tickets change; project is a
  // module constant and needs no place in the dependencies.
  const records = useMemo(
    () => [...all, ...project.records.filter(({ kind }) => kind !== 'goal')],
    [all],
  );
  // In onChange, owner has three cases. Undefined means that the owner isn't part of the change,
  // so the key is left out and the old owner stays. Null becomes an explicit undefined, which
  // clears the owner. An id sets it. Without the check, a change of status alone would also wipe
  // the owner. Making a ticket returns the first sample and adds nothing to the list.
  return (
    <div data-wide="" className={PAPER}>
      <ProjectTickets
        projectId="repair"
        project={{ ...project, records }}
        tickets={all}
        refs={refs}
        failed={false}
        onRetry={nothing}
        assignees={assignees}
        selected={selected}
        onSelect={setSelected}
        onChange={async ({ id }, { owner, ...fields }) =>
          change([id], { ...fields, ...(owner !== undefined && { owner: owner ?? undefined }) })
        }
        onChangeAll={async (chosen, fields) => {
          // The whole records come in, but change matches by id, so they are reduced to ids first.
          // Unlike in onChange, the fields are merged just as they come.
          change(
            chosen.map(({ id }) => id),
            fields,
          );
          return [];
        }}
        onMake={async () => tickets[0] as ProjectRecord}
        onOpenChat={nothing}
        onOpenPull={nothing}
        answerTo={() => null}
      />
    </div>
  );
}

function Split() {
  // Both the button in the chat header and the close action of the tabs write this flag. True
  // shows both sides, false the chat alone.
  const [open, setOpen] = useState(true);
  return (
    <div data-wide="" className="overflow-x-auto p-2">
      <div className="flex h-60 min-w-180 overflow-hidden rounded-xl shadow-sheet">
        <ProjectSplit
          shown={open ? 'both' : 'chat'}
          chat={
            <header className="flex h-12 items-center justify-between border-b px-margin">
              Chat
              <ProjectPanelButton open={open} onOpenChange={setOpen} waiting={3} />
            </header>
          }
          work={
            <ProjectTabs
              tabs={[
                { id: 'overview', label: 'Threads', icon: ListTodo, news: '3 waiting for you' },
                { id: 'tickets', label: 'Tickets', icon: SquareKanban },
              ]}
              value="overview"
              onChange={nothing}
              onClose={() => setOpen(false)}
            />
          }
        />
      </div>
    </div>
  );
}

/**
 * Shared by the two record examples, which add just the recordId and the label of where the reader
 * came from.
 */
const detail = {
  project,
  onBack: nothing,
  onSelect: nothing,
  onOpenChat: nothing,
  answerTo: () => null,
  evidenceOf: () => null,
};

/**
 * The waiting list is filtered by the exact group text, so a new wording in projectRows would
 * leave it empty without an error. A ticket is opened by passing its id, booking. The example
 * without threads gets empty lists and no actionsOf, and one suggested thread has no detail, which
 * shows that both can be left out.
 */
export const examples: Examples = {
  'Chat and panel of a project': Split,
  'Tickets of a project': () => <Tickets />,
  'A ticket': () => <Tickets opened="booking" />,
  'Threads of a project': () => (
    <div className={PAPER}>
      <ProjectThreads
        paused
        threads={projectThreads(project)}
        waiting={projectRows(project).filter(({ group }) => group === 'Waiting for you')}
        onOpen={nothing}
        onOpenPull={nothing}
        onSelect={nothing}
        onWrite={nothing}
        actionsOf={() => [{ label: 'Open', onSelect: nothing }]}
      />
    </div>
  ),
  'A project without threads': () => (
    <div className={PAPER}>
      <ProjectThreads
        paused={false}
        threads={[]}
        waiting={[]}
        onOpen={nothing}
        onOpenPull={nothing}
        onSelect={nothing}
        onWrite={nothing}
      />
    </div>
  ),
  'Pull requests of a project': () => (
    <ProjectPulls
      pulls={project.records.filter(({ kind }) => kind === 'pull_request')}
      nameOf={nameOf}
      onSelect={nothing}
    />
  ),
  'A question of a project': () => (
    <ProjectRecordDetail {...detail} recordId="question" from="Overview" />
  ),
  'A pull request of a project': () => (
    <ProjectRecordDetail {...detail} recordId="pull" from="Pull requests" />
  ),
  'A plan in one line': () => team.map((bot) => <ProjectBotPlan key={bot.id} bot={bot} />),
  'What goes on in a project': () => (
    <div className="flex flex-wrap gap-1.5">
      <ProjectChatPills
        working={2}
        onOpenThreads={nothing}
        listening={[{ id: 'one', channel: 'general' }]}
        onStopListening={nothing}
      />
    </div>
  ),
  'Suggested threads': () => (
    <SuggestedThreads
      items={[
        { id: 'one', title: 'Print the poster', detail: 'The tram people take A3 only.' },
        { id: 'two', title: 'Ask for a second soldering station' },
      ]}
      onStart={wait}
      onDismiss={wait}
    />
  ),
  'Started threads': () => (
    <StartedThreads
      threads={[
        { title: 'Booking page asks what is broken', status: 'done', onOpen: nothing },
        { title: 'Poster for the tram stop', status: 'running' },
        { title: 'Parts we need in stock', status: 'error' },
      ]}
    />
  ),
  'Cards of a server': () => (
    <div data-wide="" className={PAPER}>
      <ProjectBoard
        groups={groups}
        failed={false}
        onRetry={nothing}
        onMake={wait}
        onMove={async () => undefined}
        onOpenThread={nothing}
        onOpenProject={nothing}
        onAssignThread={wait}
      />
    </div>
  ),
};
