/** The threads of a project by how they stand, and what waits for people among them. */
import { CircleHelp, Pause } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { plainLetters } from '#common/search/plain-letters.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { PanelHeadPart } from '#storybook/src/components/app/project/panel-head.tsx';
import { ProjectHeaderSearch } from '#storybook/src/components/app/project/project-header-search.tsx';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import {
  ProjectThreadItem,
  type ThreadAction,
} from '#storybook/src/components/app/project/project-thread-item.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import type { WorkRow } from '#storybook/src/lib/project-work/rows.ts';
import {
  projectThreadStates,
  type ThreadSummary,
} from '#storybook/src/lib/project-work/threads.ts';
import { askingThread } from '#storybook/src/lib/project-work/ticket-threads.ts';

type ProjectThreadsProps = {
  /**
   * Only adds the notice at the top; the threads below stay listed and can be opened.
   */
  readonly paused: boolean;
  /**
   * The full list, before any search. Whether the panel is empty is judged by this one, not by
   * what the search leaves.
   */
  readonly threads: readonly ThreadSummary[];
  /** What waits for somebody besides threads. */
  readonly waiting: readonly WorkRow[];
  /** Stands above them while nobody searches. */
  readonly made?: ReactNode;
  /**
   * Gets the whole thread, while the two callbacks below take only a record's id.
   */
  readonly onOpen: (thread: ThreadSummary) => void;
  readonly onOpenPull: (recordId: string) => void;
  /**
   * Called with the id of a waiting row, either from the row itself or from the question shown on
   * the thread that asks it.
   */
  readonly onSelect: (recordId: string) => void;
  /** For who is answered there. */
  readonly onWrite?: (() => void) | undefined;
  /**
   * Called for each thread as it is drawn, so it should be cheap and free of side effects. Without
   * it the items get no actions.
   */
  readonly actionsOf?: ((thread: ThreadSummary) => readonly ThreadAction[]) | undefined;
};

/**
 * Holds the search text, narrows threads and waiting rows by it, and hands what is left to
 * Sections, which sorts them under headings. The found lists are spread after the props so that
 * they replace the full ones; in the other order the search would have no effect.
 */
export function ProjectThreads(props: ProjectThreadsProps) {
  const { paused, threads, waiting, made, onWrite } = props;
  const [text, setText] = useState('');
  // The field keeps the text as typed, while matching uses this trimmed form. Spaces alone
  // therefore count as no search, and `made` stays in view.
  const words = plainLetters(text.trim());
  // Both sides go through plainLetters, so they are compared in the same form. A text that is
  // undefined is passed over. With no search words, includes accepts any text, so one path serves
  // both the full and the narrowed list.
  const has = (...texts: (string | undefined)[]) =>
    texts.some((each) => each !== undefined && plainLetters(each).includes(words));
  // A thread matches by its title or by `last`, a waiting row by its title alone.
  const found = {
    threads: threads.filter(({ title, last }) => has(title, last)),
    waiting: waiting.filter(({ title }) => has(title)),
  };
  // Taken from the full lists on purpose: the search field hides when this is true, so judging by
  // the found ones would remove the field after a search without a match and leave no way to clear
  // it.
  const isEmpty = !threads.length && !waiting.length;
  // Together with isEmpty this picks one of three bodies: the empty panel, the line that nothing
  // matches, or the sections.
  const isFound = found.threads.length > 0 || found.waiting.length > 0;
  return (
    <section
      aria-label="Project threads"
      tabIndex={-1}
      className="fade-below flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain p-2 outline-hidden"
    >
      {paused && (
        <p
          role="status"
          className="flex items-center gap-2 px-2.5 py-2 text-muted-foreground text-note"
        >
          <Pause aria-hidden="true" />
          Bot work is paused.
        </p>
      )}
      {!isEmpty && (
        <PanelHeadPart slot="actions">
          <ProjectHeaderSearch label="Search threads" value={text} onChange={setText} />
        </PanelHeadPart>
      )}
      {!words && made}
      {isEmpty && (
        <EmptyPanel
          title="No threads yet"
          description={
            onWrite
              ? 'Tell the coordinator what you want to build. It starts a thread for each piece of work, and the threads show up here.'
              : 'Threads show up here.'
          }
          action={
            onWrite && (
              <Button variant="outline" onClick={onWrite}>
                Write to the coordinator
              </Button>
            )
          }
        />
      )}
      {!isEmpty && !isFound && (
        <p role="status" className="wrap-anywhere px-2.5 py-2 text-muted-foreground text-note">
          No threads match “{text.trim()}”.
        </p>
      )}
      {isFound && <Sections {...props} {...found} />}
    </section>
  );
}

/**
 * A resolved thread goes under its state even if it is pinned. Sections uses this test both to
 * fill "Pinned" and to keep those threads out of the other sections, so no thread is listed twice.
 */
const isPinned = ({ pinned, state }: ThreadSummary) => pinned && state !== 'Resolved';

function Sections(props: ProjectThreadsProps) {
  const { threads, waiting } = props;
  // Waiting rows start out only under "Waiting for you". The second pass needs the finished thread
  // lists: it drops a row that one of the section's threads asks, because that thread shows the
  // question itself. A pinned thread is not in that section, so its question keeps a row of its
  // own.
  const sections = [
    { label: 'Pinned', threads: threads.filter(isPinned), waiting: [] },
    ...projectThreadStates.map((state) => ({
      label: state,
      threads: threads.filter((thread) => thread.state === state && !isPinned(thread)),
      waiting: state === 'Waiting for you' ? waiting : [],
    })),
  ].map((section) => ({
    ...section,
    waiting: section.waiting.filter((row) => !askingThread(section.threads, row)),
  }));
  // The counterpart to the rows dropped above: a thread outside "Pinned" carries its question, a
  // pinned one gets none because the row remains. Change both rules together, or a question may
  // show twice or not at all.
  const askedIn = (thread: ThreadSummary) =>
    isPinned(thread) ? undefined : waiting.find((row) => askingThread([thread], row));
  return sections.map((section) => {
    // Counts what is drawn: with 2 threads and 3 waiting rows, one of them asked by a thread here,
    // the heading says 4. A section with 0 is left out along with its heading.
    const count = section.threads.length + section.waiting.length;
    if (!count) return null;
    return (
      <ProjectSection key={section.label} label={section.label} count={count}>
        <ul>
          {section.threads.map((thread) => {
            // Undefined where the thread asks nothing, and then the item gets no question either.
            const asked = askedIn(thread);
            return (
              <ProjectThreadItem
                key={thread.id}
                thread={thread}
                onOpen={() => props.onOpen(thread)}
                onOpenPull={props.onOpenPull}
                actions={props.actionsOf?.(thread)}
                question={
                  asked && { label: waitsFor(asked), onOpen: () => props.onSelect(asked.id) }
                }
              />
            );
          })}
          {section.waiting.map((row) => (
            <WaitingRow key={row.id} row={row} onSelect={() => props.onSelect(row.id)} />
          ))}
        </ul>
      </ProjectSection>
    );
  });
}

/**
 * Names the ticket because a thread's question shows this label without the row's title. A ticket
 * titled "Login" gives "A question on ticket Login"; any other type gives the general wording.
 */
const waitsFor = ({ type, title }: WorkRow) =>
  type === 'Ticket' ? `A question on ticket ${title}` : 'A question for you';

/**
 * Takes a callback without arguments; Sections has already bound the row's id to it.
 */
const WaitingRow = ({ row, onSelect }: { row: WorkRow; onSelect: () => void }) => (
  <li>
    <button
      type="button"
      onClick={onSelect}
      className="focus-visible:-outline-offset-2 flex min-h-12 w-full items-center gap-3 rounded-md px-2.5 py-1.5 text-start transition-colors hover:bg-accent"
    >
      <CircleHelp aria-hidden="true" className="size-4 shrink-0 text-warning" />
      <span className="min-w-0 flex-1">
        <span dir="auto" className="block truncate font-medium">
          {row.title}
        </span>
        <span dir="auto" className="block truncate text-muted-foreground text-note">
          {waitsFor(row)}
        </span>
      </span>
    </button>
  </li>
);
