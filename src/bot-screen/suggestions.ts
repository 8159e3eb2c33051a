/** What a bot put on the page for the person to keep or revert. */
import { inTurn } from '#src/bot-screen/in-turn.ts';
import { mark, unmark } from '#src/bot-screen/marks.ts';
import { puttingBack } from '#src/bot-screen/put-back.ts';
import { screen } from '#src/bot-screen/screen.ts';
import { screenState } from '#src/bot-screen/state.ts';
import { type SuggestedChange, stageChanges } from '#weftkit/core/page/history/stage.ts';

type Suggested = {
  readonly id: string;
  readonly bot: string;
  readonly note: string;
  readonly changes: readonly SuggestedChange[];
};

/**
 * Stages the changes on the page at once and leaves the person to settle them. If none went on, no
 * mark or suggestion appears and only the answer tells of it.
 */
export async function suggest({ id, bot, note, changes }: Suggested, signal: AbortSignal) {
  const staged = await stageChanges(screen, changes, { signal });
  const applied = staged.changes.map(({ ref, key, value }) => ({ ref, key, value }));
  if (applied.length) {
    const settle = () => {
      unmark(id);
      const { suggestions } = screenState.get();
      screenState.set({ suggestions: suggestions.filter((one) => one.id !== id) });
    };
    mark(
      id,
      applied.map(({ ref }) => ref),
      bot,
    );
    const suggestion = {
      ...{ id, bot, note },
      count: applied.length,
      keep: settle,
      revert() {
        // The suggestion goes first, so it can't be picked twice while the revert waits for its
        // turn. `puttingBack` then lets setting steps on these refs pass without a question, until
        // the revert ends.
        settle();
        void inTurn(() => puttingBack(applied, staged.revert));
      },
    };
    screenState.set({ suggestions: [...screenState.get().suggestions, suggestion] });
  }
  return {
    applied,
    skipped: changes.length - applied.length,
    shown: applied.length
      ? 'They see your note with Keep and Revert. What they pick shows up under changes in your next screen call.'
      : 'Nothing went on. Read the screen and check the refs.',
  };
}

/**
 * Keeps whatever is still undecided: the values stay on the page. Each `keep` stores a new,
 * filtered list, so the one being looped over doesn't change.
 */
export function forgetSuggestions() {
  for (const { keep } of screenState.get().suggestions) keep();
}
