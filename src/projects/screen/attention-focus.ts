/*
 * Takes the focus to what an attention entry in the project's place points at, by turning its kind
 * into a selector and handing that to focusSoon, which looks until it is drawn.
 */
import { useEffect } from 'react';
import { firstShown, focusSoon } from '#src/projects/screen/focus-soon.ts';
import { useWhere } from '#src/projects/where/place-in-project.ts';
import type { Landed } from '#src/projects/where/where.ts';

const WORK = '[aria-label="Project work"]';

/** What somebody came for, once it is drawn: each way there leads to it once. */
export function useAttentionFocus(groupId: string) {
  const attention = useWhere(groupId, (where) => where.attention);
  const turn = attention?.turn;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a turn is one way there
  useEffect(() => {
    // The release becomes the effect's cleanup, so a new turn or leaving the page ends a search
    // still under way.
    if (attention) return focusSoon(() => destinationOf(attention));
  }, [turn]);
}

function destinationOf({ kind, commentId = '' }: Landed): HTMLElement | undefined {
  // Joined by commas, so the first visible match in page order wins, not the first in the list.
  const within = (...selectors: string[]) =>
    firstShown(selectors.map((each) => `${WORK} ${each}`).join());
  const gone = '[aria-label="Pull request unavailable"]';
  if (kind === 'pr_failure') return within('[aria-label="Checks and reviews"]', gone);
  if (kind === 'pr_comment') {
    const comment = `[data-review-comment="${CSS.escape(commentId)}"]`;
    return within('[aria-label="Review comment unavailable"]', gone, comment);
  }
  if (kind === 'question') return within('[aria-label="Question"] textarea');
  return firstShown(WORK);
}
