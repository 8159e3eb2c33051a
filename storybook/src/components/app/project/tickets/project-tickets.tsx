/** The tickets of a project: as a list, as a board, and one of them as a page. */
import { type ReactNode, useDeferredValue, useMemo, useRef, useState } from 'react';
import type { Project, ProjectRecord, TicketStatus } from '#backend/records/project.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { refColumnStyle } from '#storybook/src/components/app/project/looks.ts';
import { PanelHeadPart } from '#storybook/src/components/app/project/panel-head.tsx';
import { ProjectViewToggle } from '#storybook/src/components/app/project/project-view-toggle.tsx';
import { filterOptions } from '#storybook/src/components/app/project/tickets/filter-options.ts';
import { NewTicketDialog } from '#storybook/src/components/app/project/tickets/new-ticket-dialog.tsx';
import { NoTickets } from '#storybook/src/components/app/project/tickets/no-tickets.tsx';
import { RecentChanges } from '#storybook/src/components/app/project/tickets/recent-changes.tsx';
import type { RowActions } from '#storybook/src/components/app/project/tickets/row-actions.ts';
import { SelectionBar } from '#storybook/src/components/app/project/tickets/selection-bar.tsx';
import {
  AssigneeItems,
  StatusItems,
} from '#storybook/src/components/app/project/tickets/status-items.tsx';
import {
  ProjectTicketDocument,
  type TicketText,
} from '#storybook/src/components/app/project/tickets/ticket-document.tsx';
import { ListActions, Trail } from '#storybook/src/components/app/project/tickets/ticket-head.tsx';
import {
  type BotAtWork,
  type TicketLook,
  ticketLooks,
} from '#storybook/src/components/app/project/tickets/ticket-look.ts';
import {
  AssigneeButton,
  StatusButton,
} from '#storybook/src/components/app/project/tickets/ticket-parts.tsx';
import { ProjectTicketToolbar } from '#storybook/src/components/app/project/tickets/ticket-toolbar.tsx';
import {
  TicketBoard,
  TicketList,
} from '#storybook/src/components/app/project/tickets/ticket-views.tsx';
import { TicketWork } from '#storybook/src/components/app/project/tickets/ticket-work.tsx';
import { useFollowedRow } from '#storybook/src/components/app/project/tickets/use-followed-row.ts';
import { useReadAhead } from '#storybook/src/components/app/project/tickets/use-read-ahead.ts';
import { useSelection } from '#storybook/src/components/app/project/tickets/use-selection.ts';
import { useSharedMenu } from '#storybook/src/components/app/shared-menu.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { useKeptEqual } from '#storybook/src/hooks/use-kept-equal.ts';
import { failureWords } from '#storybook/src/lib/failure-words.ts';
import type { Assignee } from '#storybook/src/lib/tickets/assignee.ts';
import {
  emptyTicketFilters,
  filteredTickets,
  hasFilters,
} from '#storybook/src/lib/tickets/filter.ts';
import { isTicketStatus } from '#storybook/src/lib/tickets/ticket-status.ts';

/**
 * A change carries only the fields it touches: the status menu sends `{ status }` and the assignee
 * menu `{ owner }`.
 */
type TicketChange = TicketText & { status?: string; owner?: string | null };

type NewTicket = { title: string; detail: string; status: TicketStatus };

type ProjectTicketsProps = {
  readonly projectId: string;
  /** Nothing before it has loaded. */
  readonly project:
    | Pick<Project, 'records' | 'team' | 'threads' | 'tagCatalog' | 'canEdit' | 'initialized'>
    | undefined;
  /** All of them, the newest first, and what people call each. */
  readonly tickets: readonly ProjectRecord[];
  /**
   * Keyed by ticket id. Where an entry is missing, the `key` of the ticket is shown instead.
   */
  readonly refs: Readonly<Record<string, string>>;
  readonly failed: boolean;
  readonly onRetry: () => void;
  readonly assignees: readonly Assignee[];
  /**
   * An id that matches none of `tickets` leads to the panel for an unavailable ticket once the
   * project has loaded.
   */
  readonly selected: string | undefined;
  /** Without an id, back to the list. */
  readonly onSelect: (id?: string) => void;
  /** Gets the ticket as the person saw it. Fails with words for them. */
  readonly onChange: (
    seen: ProjectRecord,
    change: TicketChange,
    options?: { shared: boolean },
  ) => Promise<unknown>;
  /** Changes several alike, and answers with those that it couldn't save. */
  readonly onChangeAll: (
    tickets: readonly ProjectRecord[],
    change: TicketChange,
  ) => Promise<{ id: string; error: Error }[]>;
  readonly onMake: (ticket: NewTicket) => Promise<ProjectRecord>;
  readonly onOpenChat: (bot: Pick<BotAtWork, 'id'>) => void;
  /** The form that answers a question, for those who may. */
  readonly answerTo: (question: ProjectRecord) => ReactNode;
  readonly onOpenPull: (recordId: string) => void;
};

type Notice = {
  text: string;
  offersClear?: boolean;
  /** A text couldn't be saved, which tries again by itself. */
  ofText?: boolean;
};

/**
 * Stands outside the component so that its arrays are the same ones in each render. The memos
 * below depend on `records`, `team` and `threads`, and fresh arrays would make them run each time
 * until the project is there.
 */
const NOTHING: Pick<Project, 'records' | 'team' | 'threads' | 'canEdit'> & Partial<Project> = {
  records: [],
  team: [],
  threads: [],
  canEdit: false,
};

const SAVE_FAILED = 'Couldn’t save the ticket. Try again.';

const wordsOf = (failure: unknown) => failureWords(failure, SAVE_FAILED);

/**
 * The filters narrow the tickets down to `found`, `looks` holds what the rows and cards show of
 * those, and `selected` decides whether the list or the page of one ticket fills the body.
 * Filters, view and notice are kept here, above that choice, so opening a ticket and going back
 * doesn't reset them. Changes from the menus, the ticket page and the selection bar go out through
 * the props, and what went wrong comes back as the one notice above the body.
 */
export function ProjectTickets(props: ProjectTicketsProps) {
  const { projectId, project, tickets, refs, assignees, selected, onSelect } = props;
  const { records, team, threads, tagCatalog, canEdit } = project ?? NOTHING;
  const pane = useRef<HTMLDivElement>(null);
  const [filters, setFilters] = useState(emptyTicketFilters);
  // Only shows or hides the toolbar. The filters go on working while it is hidden.
  const [filtering, setFiltering] = useState(false);
  const [view, setView] = useState<'list' | 'board'>('list');
  // One switch for all tickets: whoever chose the source sees it for the next ticket too.
  const [source, setSource] = useState(false);
  // Statuses that were asked for on the board. They are only added to, so they stay when the view
  // changes.
  const [columns, setColumns] = useState<readonly string[]>([]);
  const [notice, setNotice] = useState<Notice>();
  // Set for as long as the dialog is open. It holds the status for the new ticket and the element
  // to give the focus back to.
  const [making, setMaking] = useState<{ status: TicketStatus; opener: HTMLElement }>();
  const [changing, setChanging] = useState(false);
  const selection = useSelection(pane);
  useReadAhead(tickets);

  // Letters show at once, and what they find a moment later.
  const sought = useDeferredValue(filters);
  // Without filters the given array itself is passed on, which keeps its order and lets the memos
  // that depend on it rest.
  const found = useMemo(
    () =>
      hasFilters(sought)
        ? filteredTickets(records, sought, new Map(Object.entries(refs)))
        : tickets,
    [records, sought, refs, tickets],
  );
  // Kept as a function because the head of the ticket page needs the look of `open`, which may not
  // be in `found`.
  const lookOf = useMemo(
    () => ticketLooks({ records, team, threads, refs, assignees, tagCatalog }),
    [records, team, threads, refs, assignees, tagCatalog],
  );
  // A row is drawn again only when its ticket looks different.
  const looks = useKeptEqual(useMemo(() => found.map(lookOf), [found, lookOf]));
  // Looked up in `tickets` and not in `found`, so that an open ticket doesn't vanish from its page
  // when it stops matching the filters.
  const open = selected === undefined ? undefined : tickets.find(({ id }) => id === selected);
  const picked = useMemo(() => new Set(selection.picked), [selection.picked]);
  // What the selection bar counts and changes: picked tickets that pass the filters and have a
  // known status. Of five picked with two filtered out, three at most are changed, and the two
  // hidden ones are left alone.
  const chosen = found.filter(({ id, status }) => picked.has(id) && isTicketStatus(status));

  // Written in each render, so that a function that goes on after an `await` reads the props and
  // filters of that moment and not those it started with.
  const newest = useRef({ props, filters });
  newest.current = { props, filters };

  /** Of several changes under way, each adds what there is to say of it. The next one begins afresh. */
  const tell = (next: Notice) =>
    setNotice((told) =>
      told && !told.text.includes(next.text)
        ? { ...next, text: `${told.text} ${next.text}` }
        : (told ?? next),
    );

  /** Says so where a ticket that the person just dealt with is out of their sight. */
  function tellLeft(id: string, words: string) {
    const { props: now, filters: wanted } = newest.current;
    // A ticket that is gone from the records altogether gets no message, since clearing the
    // filters wouldn't bring it back.
    const all = now.project?.records ?? [];
    const isThere = all.some((record) => record.id === id);
    const left =
      hasFilters(wanted) &&
      isThere &&
      !filteredTickets(all, wanted).some((record) => record.id === id);
    if (left) tell({ text: words, offersClear: true });
  }

  // Answers `false` on a failed save instead of throwing, after putting the reason in the notice.
  // That is why `changeById` can drop the promise without leaving a rejection unhandled.
  async function change(
    ticket: ProjectRecord,
    to: TicketChange,
    options?: { shared: boolean },
  ): Promise<boolean> {
    // A shared save counts as one of text. It doesn't clear the notice when it starts, so a
    // message about something else isn't wiped while the person types.
    const ofText = options?.shared ?? false;
    if (!ofText) setNotice(undefined);
    try {
      await props.onChange(ticket, to, options);
    } catch (failure) {
      tell({ text: wordsOf(failure), ofText });
      return false;
    }
    // A text that was saved takes down only a notice about text. One about a status or an owner
    // stays until the next such change begins.
    if (ofText) setNotice((told) => (told?.ofText ? undefined : told));
    // Comes after the save, because only then can the new values have put the ticket outside the
    // filters. A failed save has returned by now.
    tellLeft(ticket.id, `${refs[ticket.id] ?? ticket.key} doesn’t match your filters now.`);
    return true;
  }

  // The menus know only the id, and it may be a while before something is picked. The ticket is
  // therefore taken from the newest props, and nothing happens if it has gone in the meantime.
  function changeById(id: string, to: TicketChange) {
    const ticket = newest.current.props.tickets.find((each) => each.id === id);
    if (ticket) void change(ticket, to);
  }

  // Works on the `chosen` of the render it was called from, so the count in the message fits the
  // tickets that were sent, even if the filters change during the wait.
  async function changeChosen(to: TicketChange) {
    // One run at a time: a second pick while the first is being saved is dropped.
    if (changing || !chosen.length) return;
    setChanging(true);
    setNotice(undefined);
    const failed = await props.onChangeAll(chosen, to);
    setChanging(false);
    // Leaves only the failed ones picked. With two failures among five, those two stay and the
    // message begins with `2 of 5`; without failures the selection is empty and nothing is said.
    selection.reset(failed.map(({ id }) => id));
    const [first] = failed;
    const text = `${failed.length} of ${chosen.length} tickets weren’t saved. They’re still selected, so you can try again. ${first?.error.message}`;
    if (first) tell({ text });
  }

  // A failure of `onMake` isn't caught here. It passes through `onCreate` to the dialog, which
  // shows the words and keeps the draft.
  async function make(draft: { title: string; detail: string }) {
    setNotice(undefined);
    const made = await props.onMake({ ...draft, status: making?.status ?? 'open' });
    // It may not be among the others yet.
    const { filters: wanted } = newest.current;
    // Filters a list of just the new ticket: if nothing comes back, the ticket is out of sight in
    // the current view.
    if (hasFilters(wanted) && !filteredTickets([made], wanted).length)
      tell({ text: 'The new ticket doesn’t match your filters.', offersClear: true });
  }

  // The text of the notice stays, but without `offersClear`, so the button goes away once it has
  // done its work.
  const clearFilters = () => {
    setFilters(emptyTicketFilters);
    setNotice((now) => now && { text: now.text });
  };
  // The status falls back to `open` for callers that pass only the opener, such as the button in
  // `NoTickets`.
  const startMaking = (opener: HTMLElement, status: TicketStatus = 'open') =>
    setMaking({ opener, status });

  const focusAfter = useFollowedRow(pane, looks, selection.picked);
  // One menu serves all the rows. A row opens it through `openStatus` with its look, and the pick
  // goes back by id.
  const [statusMenu, openStatus] = useSharedMenu(
    ({ id, status }: TicketLook) => (
      <StatusItems value={status} onPick={(next) => changeById(id, { status: next })} />
    ),
    { focusAfter },
  );
  // The owner is read from `tickets` while the menu is drawn. A ticket without one gives `null`.
  const [assigneeMenu, openAssignee] = useSharedMenu(
    ({ id }: TicketLook) => (
      <AssigneeItems
        assignees={assignees}
        value={tickets.find((each) => each.id === id)?.owner ?? null}
        onPick={(owner) => changeById(id, { owner })}
      />
    ),
    { align: 'end', focusAfter },
  );
  // The object stays the same for the life of the component while its members are replaced in each
  // render. Rows that aren't drawn again can hold on to it and still call the newest functions. A
  // new object each time would make them all look changed.
  const act = useRef({} as RowActions).current;
  Object.assign(act, {
    open: onSelect,
    openStatus,
    openAssignee,
    openChat: props.onOpenChat,
    pick: selection.pick,
    // `reset` takes the ids to keep, so it is wrapped to be called with none, whatever the caller
    // passes along.
    unpick: () => selection.reset(),
    canPick: () => canEdit,
  } satisfies RowActions);

  const shared = { tickets, looks, picked, canEdit, act };
  // The body tries an open ticket first, then the empty panel, the board and the list. Filters
  // that match nothing bring up the empty panel in place of the list, but the board keeps its
  // columns unless the project has no tickets at all. The ticket page is keyed by id, so nothing
  // typed or remembered in one carries over to another. The menus and the dialog come last,
  // outside these branches, because both the list and the page can need them.
  return (
    <div
      ref={pane}
      data-tickets=""
      className="@container relative flex min-h-0 min-w-0 flex-1 flex-col"
    >
      {selected === undefined ? (
        <>
          <h2 tabIndex={-1} className="sr-only">
            Tickets
          </h2>
          <PanelHeadPart slot="actions">
            <ListActions
              {...{ filters, setFilters, filtering, setFiltering, view, setView }}
              onNew={canEdit ? startMaking : undefined}
            />
          </PanelHeadPart>
          {filtering && (
            <ProjectTicketToolbar
              filters={filters}
              onChange={setFilters}
              {...filterOptions({ tickets, filters, assignees, tagCatalog })}
            />
          )}
        </>
      ) : (
        <>
          <PanelHeadPart slot="lead">
            <Trail current={open && (refs[open.id] ?? open.key)} onBack={() => onSelect()} />
          </PanelHeadPart>
          {open && (
            <PanelHeadPart slot="actions">
              <fieldset aria-label="Ticket text" className="flex items-center gap-1">
                <StatusButton ticket={lookOf(open)} canEdit={canEdit} act={act} />
                <AssigneeButton ticket={lookOf(open)} canEdit={canEdit} act={act} />
                <ProjectViewToggle
                  label="Ticket text view"
                  value={source ? 'source' : 'preview'}
                  options={[
                    { value: 'preview', label: 'Preview' },
                    { value: 'source', label: 'Source' },
                  ]}
                  onChange={(next) => setSource(next === 'source')}
                />
              </fieldset>
            </PanelHeadPart>
          )}
        </>
      )}
      {notice && (
        <p
          role="status"
          className="wrap-anywhere flex shrink-0 flex-wrap items-center gap-x-2 px-4.5 pt-2 text-muted-foreground text-note"
        >
          {notice.text}
          {notice.offersClear && (
            <Button variant="link" size="xs" onClick={clearFilters}>
              Clear filters
            </Button>
          )}
        </p>
      )}
      <Body {...props} open={open}>
        {open ? (
          <ProjectTicketDocument
            key={open.id}
            ticket={open}
            source={source}
            canEdit={canEdit && isTicketStatus(open.status)}
            surface={`card:${projectId}:${open.key}`}
            onSave={change}
          >
            {project && (
              <TicketWork
                project={project}
                ticket={open}
                answerTo={props.answerTo}
                onSelect={props.onOpenPull}
                onOpenChat={props.onOpenChat}
              />
            )}
          </ProjectTicketDocument>
        ) : !found.length && (view === 'list' || !tickets.length) ? (
          <NoTickets
            any={tickets.length > 0}
            canEdit={canEdit}
            onClear={clearFilters}
            onNew={startMaking}
          />
        ) : view === 'board' ? (
          <TicketBoard
            {...shared}
            shown={columns}
            onShow={(status) => setColumns((now) => [...now, status])}
          />
        ) : (
          <div
            style={refColumnStyle(looks)}
            className="fade-below min-h-0 flex-1 overflow-y-auto overscroll-contain p-2 pb-18"
          >
            <TicketList {...shared} onNew={startMaking} />
            <RecentChanges
              tickets={found}
              refs={refs}
              nameOf={(id) => assignees.find((each) => each.id === id)?.name ?? id}
              onOpen={onSelect}
            />
          </div>
        )}
      </Body>
      {selected === undefined && chosen.length > 0 && (
        <SelectionBar
          count={chosen.length}
          pending={changing}
          assignees={assignees}
          onStatus={(status) => void changeChosen({ status })}
          onAssign={(owner) => void changeChosen({ owner })}
          onClear={() => selection.reset()}
        />
      )}
      {making && (
        <NewTicketDialog
          canEdit={canEdit}
          onCreate={make}
          onClose={() => setMaking(undefined)}
          returnTo={() => (isShown(making.opener) ? making.opener : fallbackFocus(pane.current))}
        />
      )}
      {statusMenu}
      {assigneeMenu}
    </div>
  );
}

type BodyProps = Pick<ProjectTicketsProps, 'project' | 'failed' | 'onRetry' | 'selected'> & {
  /**
   * Undefined both when nothing is selected and when the selected ticket can't be found. `Body`
   * tells the two apart by `selected`.
   */
  open: ProjectRecord | undefined;
  children: ReactNode;
};

/** What stands in for tickets that aren't there. */
function Body({ project, failed, onRetry, selected, open, children }: BodyProps) {
  // `failed` counts only while there is no project. If a later load fails, the tickets that are
  // already there stay in view.
  if (!project) {
    return failed ? (
      <LoadFailedPanel what="tickets" onRetry={onRetry} />
    ) : (
      <div role="status" aria-label="Loading tickets" className="grid gap-2 p-4">
        <Skeleton className="h-9" />
        <Skeleton className="h-24" />
        <span className="sr-only">Loading tickets…</span>
      </div>
    );
  }
  if (selected === undefined || open) return children;
  return (
    <EmptyPanel
      title="Ticket unavailable"
      description="This ticket is no longer available in the current project."
    />
  );
}

/**
 * An element can be in the document and still be hidden, for instance under a parent with
 * `display: none`, where it couldn't take the focus. Both have to hold.
 */
const isShown = (element: HTMLElement) => element.isConnected && element.checkVisibility();

/** For whoever leaves the dialog while what they opened it with is gone. */
const fallbackFocus = (pane: Element | null) =>
  document.querySelector<HTMLElement>('[data-new-ticket]') ??
  document.querySelector<HTMLElement>('[aria-label="Search tickets"]') ??
  pane?.querySelector<HTMLElement>('h2') ??
  null;
