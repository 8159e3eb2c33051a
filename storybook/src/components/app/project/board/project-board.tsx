/** Every card of a server's projects, on a board or in a list. */
import { type ReactNode, useCallback, useDeferredValue, useMemo, useRef, useState } from 'react';
import { type CardGroup, TICKET_STATUSES } from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import { plainLetters } from '#common/search/plain-letters.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { ALL, BoardTools } from '#storybook/src/components/app/project/board/board-tools.tsx';
import {
  type BoardActions,
  CardBoard,
} from '#storybook/src/components/app/project/board/card-board.tsx';
import {
  CardDetail,
  type CardDetailActions,
} from '#storybook/src/components/app/project/board/card-detail.tsx';
import { CardList } from '#storybook/src/components/app/project/board/card-list.tsx';
import { type CardLook, cardLook } from '#storybook/src/components/app/project/board/card-look.ts';
import { NewCard } from '#storybook/src/components/app/project/board/new-card.tsx';
import { NO_PROJECT } from '#storybook/src/components/app/project/board/project-items.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { useKeptEqual } from '#storybook/src/hooks/use-kept-equal.ts';
import { type BoardCard, boardCards } from '#storybook/src/lib/project-work/board-cards.ts';

/**
 * Includes the actions of `CardDetail`, because all props are spread into it below.
 */
type ProjectBoardProps = CardDetailActions & {
  /** Nothing before they have loaded. */
  readonly groups: readonly CardGroup[] | undefined;
  /**
   * Counts only while `groups` is undefined. Cards that are already there stay in view.
   */
  readonly failed: boolean;
  readonly onRetry: () => void;
  /**
   * Without it there is no button for a new card, in the tools or in the empty panel, and no
   * dialog.
   */
  readonly onMake?:
    | ((project: CardGroup | undefined, title: string) => Promise<unknown>)
    | undefined;
  /** Moves several as one thing. Answers with what went wrong, in words for the person. */
  readonly onMove?:
    | ((cards: readonly BoardCard[], status: string) => Promise<string | undefined>)
    | undefined;
};

/** So many cards, in all columns together. */
const BLOCK = 32;

/**
 * Turns groups into cards, narrows them by project and search, and sorts them by status into
 * columns of looks, which the board or the list draws. The state here covers the filter, the view,
 * the open card and the picked ones; the cards themselves come only from `groups`, so a move shows
 * up through new props.
 */
export function ProjectBoard(props: ProjectBoardProps) {
  const { groups, failed, onRetry, onMake, onMove } = props;
  const [filter, setFilter] = useState(ALL);
  const [view, setView] = useState<'board' | 'list'>('board');
  const [text, setText] = useState('');
  // An id, not the card, so that the dialog shows the card as it is now.
  const [selected, setSelected] = useState<string>();
  const [making, setMaking] = useState(false);
  const [error, setError] = useState<string>();
  // Ids as well, so the pick outlasts fresh data and a change of filter.
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set());

  // `filter` makes a new array, so the sort leaves the caller's `groups` in their order.
  const projects = useMemo(
    () => (groups ?? []).filter(({ loose }) => !loose).sort((a, b) => a.name.localeCompare(b.name)),
    [groups],
  );
  // Only ids and names, and the same array while they are equal. Otherwise each change to a ticket
  // would get past the memo of `BoardTools`.
  const options = useKeptEqual(projects.map(({ groupId, name }) => ({ groupId, name })));
  const startMaking = useCallback(() => setMaking(true), []);
  // A project may go while it is the filter, and then all cards are shown. `filter` itself isn't
  // reset, so the choice holds again if the project comes back.
  const project = [ALL, NO_PROJECT, ...projects.map(({ groupId }) => groupId)].includes(filter)
    ? filter
    : ALL;
  // The field shows `text` at once while the cards follow when there is time, so typing stays
  // quick with many cards. `plainLetters` is applied here and to the fields in `hasWords`, so that
  // both sides compare alike.
  const words = plainLetters(useDeferredValue(text).trim());
  const cards = useMemo(() => boardCards(groups ?? []), [groups]);
  const shown = useMemo(
    () => cards.filter((card) => isIn(card, project) && hasWords(card, words)),
    [cards, project, words],
  );
  // Cards name their project only while all are shown. Under one project each would repeat the
  // same name.
  const columns = useColumns(shown, project === ALL);
  // Looked up in `cards`, not in `shown`: a search or filter that hides the card leaves its dialog
  // open, and only a card that is gone closes it.
  const open = cards.find(({ id }) => id === selected);
  // A bot at the person's screen reads all cards or none.
  const isPrivate = shown.some(({ group }) => group.private);

  // Filled on each render, so `move` goes by the cards and the pick of the moment it is called,
  // not of the render it was made in.
  const newest = useRef({ cards, shown, picked });
  newest.current = { cards, shown, picked };
  const looks = useMemo(
    () => new Map(columns.flatMap(({ cards: own }) => own.map((card) => [card.id, card] as const))),
    [columns],
  );

  // Counted from the oldest: new ones come on top, and the others stay in their block.
  const blocks = useMemo(
    () => new Map(shown.map(({ id }, place) => [id, Math.floor((shown.length - place) / BLOCK)])),
    [shown],
  );

  // Moving a picked card takes along all picked ones that are shown; moving any other takes only
  // itself. With A and B picked, moving A moves both, and moving C moves just C. Picked cards that
  // the filter hides stay where they are.
  async function move(id: string, status: string) {
    const { shown: there, picked: held } = newest.current;
    const moved = there.filter((card) => (held.has(id) ? held.has(card.id) : card.id === id));
    // Cards that already have the status are left out. If that leaves none, as when a card is
    // dropped back into its own column, nothing is sent and an earlier error stays.
    const others = moved.filter(({ ticket }) => ticket.status !== status);
    if (!others.length) return;
    // Cleared before the wait, so that what appears afterwards belongs to moves since this one
    // began or to ones still under way.
    setError(undefined);
    const failed = await onMove?.(others, status);
    // An earlier move may have failed meanwhile.
    if (failed) setError((told) => [told, failed].filter(Boolean).join(' '));
  }

  // One object for the whole life of the board, refilled on each render. Memoized columns and
  // cards get the same `act` each time and needn't draw again for it, yet they call the newest
  // functions.
  const act = useRef({} as BoardActions).current;
  Object.assign(act, {
    lookOf: (id) => looks.get(id),
    // With 70 cards shown, places 0 to 6 are in block 2, 7 to 38 in block 1 and 39 to 69 in block
    // 0. A new card on top makes it 71 and shifts each place by one, so the older cards keep their
    // numbers.
    blockOf: (id) => blocks.get(id),
    open: setSelected,
    pick: onMove && ((id) => setPicked((now) => toggled(now, id))),
    move: onMove && ((id, status) => void move(id, status)),
  } satisfies BoardActions);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape lets go of what was picked in it
    <div
      onKeyDown={(press) => {
        // Leaves Escape alone if nothing is picked, or if something inside has already used the
        // press.
        if (press.key !== 'Escape' || !picked.size || press.defaultPrevented) return;
        // Marks the press as used for handlers further out that check for it.
        press.preventDefault();
        setPicked(new Set());
      }}
      className="@container flex min-h-0 flex-1 flex-col"
    >
      <BoardTools
        text={text}
        onText={setText}
        project={project}
        projects={options}
        onProject={setFilter}
        view={view}
        onView={setView}
        onNew={onMake && startMaking}
      />
      <Body
        {...{ groups, failed, onRetry, project }}
        words={text.trim()}
        isEmpty={!cards.length}
        isFound={shown.length > 0}
        onNew={onMake && startMaking}
      >
        {view === 'list' ? (
          <CardList columns={columns} isPrivate={isPrivate} onOpen={setSelected} />
        ) : (
          <section
            aria-label="Card board"
            data-agent-hidden={isPrivate ? '' : undefined}
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
            tabIndex={0}
            className="focus-visible:-outline-offset-2 flex min-h-0 flex-1 flex-col overflow-x-auto overscroll-contain rounded-b-xl"
          >
            {error && (
              <p role="alert" className="sticky start-0 px-margin pb-2 text-destructive text-note">
                {error}
              </p>
            )}
            {picked.size > 0 && (
              <div className="sticky start-0 -mt-0.5 mb-2 flex h-7 w-fit items-center gap-2 px-margin text-muted-foreground text-note">
                <p role="status">
                  <b className="font-medium text-foreground">
                    {picked.size === 1 ? '1 card selected.' : `${picked.size} cards selected.`}
                  </b>{' '}
                  Move one and the rest go with it.
                </p>
                <Button variant="ghost" size="xs" onClick={() => setPicked(new Set())}>
                  Clear
                </Button>
              </div>
            )}
            <CardBoard columns={columns} picked={picked} canMove={!!onMove} act={act} />
          </section>
        )}
      </Body>
      {open && <CardDetail {...props} card={open} onClose={() => setSelected(undefined)} />}
      {making && onMake && (
        <NewCard
          projects={projects.filter(({ canEdit }) => canEdit)}
          defaultProject={
            projects.find(({ groupId, canEdit }) => canEdit && groupId === project)?.groupId
          }
          onMake={onMake}
          onClose={() => setMaking(false)}
        />
      )}
    </div>
  );
}

/**
 * Makes a new set, since React would take the same one for no change.
 */
function toggled(ids: ReadonlySet<string>, id: string): ReadonlySet<string> {
  const next = new Set(ids);
  // `delete` answers whether the id was there: from {A}, toggling A gives an empty set and
  // toggling B gives {A, B}.
  if (!next.delete(id)) next.add(id);
  return next;
}

/**
 * A loose card matches `NO_PROJECT`, any other its group's id.
 */
const isIn = ({ group }: BoardCard, project: string) =>
  project === ALL || (project === NO_PROJECT ? group.loose : group.groupId === project);

/**
 * The words are sought as one piece within a single field: "red oar" finds "A red oar", but not a
 * card with "red" in its title and "oar" in its detail. A loose group's name is left out, as the
 * cards don't show it.
 */
const hasWords = ({ ref, ticket: { title, detail }, group }: BoardCard, words: string) =>
  !words ||
  [ref, title, detail, group.loose ? '' : group.name].some((each) =>
    plainLetters(each).includes(words),
  );

type Column = { status: string; cards: readonly CardLook[] };

/** Each column stays the same until a card in it looks different, or moves. */
function useColumns(cards: readonly BoardCard[], withProject: boolean): readonly Column[] {
  // The last result, which the next one is compared with.
  const kept = useRef<readonly Column[]>([]);
  return useMemo(() => {
    // Looks instead of whole cards, so a change that doesn't show on a card, such as to its
    // detail, leaves its column equal.
    const groups = groupBy(
      cards.map((card) => cardLook(card, withProject)),
      ({ status }) => status,
    );
    // Known statuses come first, in their own order and also when empty, so there is always a
    // column to drop into. Others found on cards follow: with a and b known and cards in b and z,
    // the columns are a, b, z.
    const next = [...new Set([...TICKET_STATUSES, ...groups.keys()])].map((status) => ({
      id: status,
      status,
      cards: groups.get(status) ?? [],
    }));
    // Parts that are equal keep their identity. The memo on a board column and the stored lists of
    // ids both go by the identity of `cards`.
    kept.current = keepEqual(kept.current, next);
    return kept.current;
  }, [cards, withProject]);
}

/**
 * `isEmpty` is about all cards, `isFound` about those left after filter and search.
 */
type BodyProps = Pick<ProjectBoardProps, 'groups' | 'failed' | 'onRetry'> & {
  isEmpty: boolean;
  isFound: boolean;
  /**
   * As typed, apart from spaces at the ends, because the message quotes them.
   */
  words: string;
  project: string;
  onNew: (() => void) | undefined;
  children: ReactNode;
};

/** What stands in for cards that aren't there. */
function Body(props: BodyProps) {
  const { groups, failed, onRetry, isEmpty, isFound, words, project, onNew, children } = props;
  // Must come first: without groups the list of cards is empty too, and the panel below would
  // claim that there are none.
  if (!groups) {
    if (failed) return <LoadFailedPanel what="the cards" onRetry={onRetry} />;
    return (
      <div role="status" aria-label="Loading cards" className="flex gap-1.5 overflow-hidden px-2">
        {[5, 3, 4].map((count) => (
          <Skeleton
            key={count}
            className="w-72 shrink-0 rounded-lg"
            style={{ height: count * 96 }}
          />
        ))}
      </div>
    );
  }
  if (isEmpty) {
    return (
      <EmptyPanel
        title="No cards yet"
        description="A card is a piece of work. It can be in a project or on its own, and a coordinator picks it up and starts threads for it."
        action={
          onNew && (
            <Button variant="outline" aria-label="Make the first card" onClick={onNew}>
              New card
            </Button>
          )
        }
      />
    );
  }
  if (isFound) return children;
  // A search is named before the project, as it may be what hides the cards.
  const missing = words
    ? `No cards match “${words}”.`
    : project === NO_PROJECT
      ? 'No cards without a project yet.'
      : 'This project has no cards yet.';
  return (
    <p role="status" className="wrap-anywhere px-margin py-2 text-muted-foreground text-note">
      {missing}
    </p>
  );
}
