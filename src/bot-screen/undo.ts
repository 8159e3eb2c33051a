/**
 * The one way to take back what bots changed on the page.
 *
 * There is a single offer for all bots and replies, since a history records the whole page.
 */
import { inTurn } from '#src/bot-screen/in-turn.ts';
import { mark, unmark } from '#src/bot-screen/marks.ts';
import { openPage, type PagePlace, placeOf, shownPage } from '#src/bot-screen/page-place.ts';
import { puttingBack } from '#src/bot-screen/put-back.ts';
import { screen } from '#src/bot-screen/screen.ts';
import { screenState } from '#src/bot-screen/state.ts';
import { createHistory } from '#weftkit/core/page/history/history.ts';
import type { FailedStep, PageHistory } from '#weftkit/core/page/history/history-types.ts';
import { elementOf } from '#weftkit/core/page/observe/observe.ts';

const GROUP = 'undo';
const KEYS = ['value', 'checked'];

type Kept = {
  readonly history: PageHistory;
  readonly bots: Set<string>;
  /** Where each control stood when a bot changed it. */
  readonly places: Map<string, PagePlace>;
  stop(): void;
};

let kept: Kept | undefined;

/** Called before a bot changes anything. */
export function keepHistory() {
  kept ??= begin();
}

function begin(): Kept {
  const places = new Map<string, PagePlace>();
  const stop = screen.subscribe(({ ref, source }) => {
    const element = source === 'agent' && elementOf(ref);
    if (element) places.set(ref, placeOf(element));
  });
  const history = createHistory(screen, { keys: KEYS });
  return { history, bots: new Set(), places, stop };
}

const changesIn = ({ history }: Kept) =>
  history
    .entries()
    .filter(({ source, reverted, redacted }) => source === 'agent' && !reverted && !redacted);

/** Offers to undo what the page holds of bots now, if there is anything. */
export function offerUndo(bot: string) {
  const changes = kept && changesIn(kept);
  if (!kept || !changes) return;
  if (!changes.length) {
    // Nothing to take back, and nothing to keep a record for.
    if (!screenState.get().undo) forgetUndo();
    return;
  }
  kept.bots.add(bot);
  show(kept);
}

export function forgetUndo() {
  kept?.history.destroy();
  kept?.stop();
  kept = undefined;
  unmark(GROUP);
  screenState.set({ undo: undefined });
}

function show(offered: Kept, missing?: string) {
  const changes = changesIn(offered);
  const bots = [...offered.bots].join(' and ');
  mark(
    GROUP,
    changes.map(({ ref }) => ref),
    bots,
  );
  screenState.set({
    undo: {
      bots,
      missing,
      count: new Set(changes.map(({ ref, key }) => `${ref}:${key}`)).size,
      dismiss: forgetUndo,
      undo: () => inTurn(() => undo(offered)),
    },
  });
}

async function undo(offered: Kept) {
  if (kept !== offered) return;
  const { history, places } = offered;
  const putBack = () =>
    puttingBack(changesIn(offered), async () => {
      const failed = await history.undoSource('agent');
      const isOpen = new Set(changesIn(offered).map(({ ref }) => ref));
      return failed.filter(({ ref }) => isOpen.has(ref));
    });

  let failed = await putBack();
  // What stood on another page of a dialog that is open can be reached from there.
  const before = shownPage();
  for (const { ref } of failed) {
    const place = places.get(ref);
    const isLeft = failed.some((step) => step.ref === ref);
    if (isLeft && place && (await openPage(place))) failed = await putBack();
  }
  if (before) await openPage(before);

  if (kept !== offered) return;
  if (failed.length) show(offered, missingFor(failed, places));
  else forgetUndo();
}

function missingFor(failed: readonly FailedStep[], places: ReadonlyMap<string, PagePlace>) {
  const dialogs = new Set(failed.flatMap(({ ref }) => places.get(ref)?.dialog ?? []));
  return dialogs.size
    ? `Open ${[...dialogs].join(' and ')} to undo this`
    : 'Go back to where it was changed to undo this';
}
