/*
 * Shows one card in a dialog: its project, status, text, questions and threads, with a button that
 * leads to the project or, for a loose card, to its coordinator. The dialog is open as long as it
 * is rendered: closing only calls back, and the parent takes it away. Threads can be opened from
 * here, and put on the card or taken off it where that is allowed. Such a change goes out through
 * a callback, and what is listed follows the `card` prop.
 */
import { CircleHelp, FolderKanban, MessagesSquare, X } from 'lucide-react';
import type { CardGroup, ProjectRecord } from '#backend/records/project.ts';
import { plainNames } from '#common/texts/references.ts';
import { CardChips } from '#storybook/src/components/app/project/board/card-chips.tsx';
import { cardLook } from '#storybook/src/components/app/project/board/card-look.ts';
import { projectChip } from '#storybook/src/components/app/project/looks.ts';
import { ProjectThreadItem } from '#storybook/src/components/app/project/project-thread-item.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import type { BoardCard } from '#storybook/src/lib/project-work/board-cards.ts';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import { projectThreads, type ThreadSummary } from '#storybook/src/lib/project-work/threads.ts';
import { statusMark } from '#storybook/src/lib/tickets/status-mark.tsx';

export type CardDetailActions = {
  /**
   * Gets the group along with the thread, so the caller needn't look up where the thread belongs.
   */
  readonly onOpenThread: (group: CardGroup, thread: ThreadSummary) => void;
  /**
   * Also called for a card without a project. `group.loose` tells the two cases apart.
   */
  readonly onOpenProject: (group: CardGroup, ticket: ProjectRecord) => void;
  /** Puts a thread on a ticket; null takes it off. Fails with words for the person. */
  readonly onAssignThread?:
    | ((group: CardGroup, threadId: string, ticketId: string | null) => Promise<unknown>)
    | undefined;
};

type CardDetailProps = CardDetailActions & {
  /**
   * Comes anew from the parent with fresh data, so an open dialog follows changes made elsewhere.
   */
  readonly card: BoardCard;
  readonly onClose: () => void;
};

/** One card with its questions, and with the threads that work on it. */
export function CardDetail({ card, onClose, ...actions }: CardDetailProps) {
  // `group.loose` decides the wording in several places below, since such a card has no project to
  // name or to open. The chips are made without the project, because the line above the title
  // already shows it. `actions` holds whatever is left of the props and goes on to `CardThreads`,
  // which takes out only what it uses.
  const { ref, ticket, group, questions } = card;
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent
        data-agent-hidden={group.private ? '' : undefined}
        className="flex max-w-130 flex-col gap-4"
      >
        <DialogHeader className="mb-0">
          <DialogDescription className="flex min-w-0 items-center gap-1.75 text-note">
            <FolderKanban aria-hidden="true" className="size-3.5" />
            <span dir="auto" className="truncate">
              {group.loose ? 'No project' : group.name}
            </span>
            <span className="shrink-0 tabular-nums">· {ref}</span>
          </DialogDescription>
          <DialogTitle dir="auto">{ticket.title}</DialogTitle>
          <div className="mt-1.5 flex flex-wrap gap-1">
            <span className={projectChip}>
              {statusMark(ticket.status)}
              {projectStatus(ticket.status)}
            </span>
            <CardChips card={cardLook(card, false)} />
          </div>
        </DialogHeader>
        {ticket.detail && (
          <p dir="auto" className="wrap-anywhere whitespace-pre-wrap">
            {plainNames(ticket.detail)}
          </p>
        )}
        {questions.length > 0 && (
          <section aria-label="Questions">
            <h3 className="font-medium text-note">Waiting for you</h3>
            <ul>
              {questions.map(({ id, title }) => (
                <li key={id} className="wrap-anywhere flex items-start gap-2 py-1">
                  <CircleHelp aria-hidden="true" className="mt-0.5 text-warning" />
                  <span dir="auto">{title}</span>
                </li>
              ))}
            </ul>
            <p className="text-muted-foreground text-note">
              Answer it in {group.loose ? 'the coordinator’s chat' : 'the project'}.
            </p>
          </section>
        )}
        <CardThreads card={card} {...actions} />
        <DialogFooter className="mt-0">
          <Button onClick={() => actions.onOpenProject(group, ticket)}>
            {group.loose ? <MessagesSquare /> : <FolderKanban />}
            <span className="truncate">
              {group.loose ? 'Open with its coordinator' : `Open in ${group.name}`}
            </span>
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Lists the card's threads and, where the person may change them, offers to take one off or add
 * another. Both ways go through `assign`, so they share one busy state and one place for an error.
 */
function CardThreads({
  card,
  onOpenThread,
  onAssignThread,
}: CardDetailActions & { card: BoardCard }) {
  // `id` is the card's own id. It is compared with a thread's `card` below, and is also what
  // `assign` hands on as the ticket's id.
  const { id, group, threads } = card;
  const { busy, error, run } = useRun('Couldn’t change the card’s threads. Try again.');
  // Both must hold: the caller offers the change, and the person can edit this group. Otherwise
  // the threads can still be opened, but there is no button to take one off and no select.
  const canAssign = !!onAssignThread && group.canEdit;
  // What the select offers: threads of the same group that aren't resolved and aren't listed on
  // this card yet. Say the group has A on this card, B resolved and C at work: only C is offered.
  // If nothing is left, the select isn't drawn at all.
  const others = canAssign
    ? projectThreads(group).filter(
        (thread) => thread.state !== 'Resolved' && !threads.some((own) => own.id === thread.id),
      )
    : [];

  // A ticket's id puts the thread on that card, null takes it off. `busy` disables both controls
  // in the meantime, so that a second change doesn't start on top of the first, and `error`
  // appears below them. The optional call is there for the type: the controls that lead here are
  // drawn only with `canAssign`.
  const assign = (threadId: string, ticketId: string | null) =>
    run(async () => onAssignThread?.(group, threadId, ticketId));

  // A thread can be listed here without its own `card` being this one, and then it gets no button
  // to take it off. The select is held at an empty value: it acts as a menu, shows its placeholder
  // again after each choice, and lets the same thread be chosen again after a failure.
  return (
    <section aria-label="Threads" className="grid grid-cols-1 gap-1">
      <h3 className="font-medium text-note">Threads</h3>
      {!threads.length && (
        <p className="text-muted-foreground text-note">
          No threads on this card yet. A bot puts its thread on a card when it starts work on it.
        </p>
      )}
      <ul className="-mx-2.5">
        {threads.map((thread) => (
          <ProjectThreadItem
            key={thread.id}
            thread={thread}
            onOpen={() => onOpenThread(group, thread)}
            button={
              canAssign &&
              thread.card === id && (
                <Button
                  variant="ghost"
                  size="icon-sm"
                  aria-label={`Take ${thread.title} off this card`}
                  title="Take off this card"
                  data-agent-confirm="Changes the card as you"
                  disabled={busy}
                  focusableWhenDisabled
                  onClick={() => void assign(thread.id, null)}
                  className="me-1 opacity-0 focus-visible:opacity-100 group-hover/row:opacity-100 pointer-coarse:opacity-100"
                >
                  <X />
                </Button>
              )
            }
          />
        ))}
      </ul>
      {others.length > 0 && (
        <Select
          value=""
          disabled={busy}
          onValueChange={(threadId) => threadId && void assign(threadId, id)}
        >
          <SelectTrigger aria-label="Add a thread to this card" size="sm" className="w-52">
            <SelectValue placeholder="Add a thread" />
          </SelectTrigger>
          <SelectContent position="popper">
            {others.map((thread) => (
              <SelectItem
                key={thread.id}
                value={thread.id}
                data-agent-confirm="Changes the card as you"
              >
                {thread.title}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      )}
      {error && (
        <p role="alert" className="wrap-anywhere text-destructive text-note">
          {error}
        </p>
      )}
    </section>
  );
}
