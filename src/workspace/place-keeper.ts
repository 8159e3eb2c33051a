import type { Release } from '#common/releases.ts';
import { createSignal } from '#common/signal.ts';
import { currentPath, go, replacesWorkspace } from '#src/address.ts';
import { wordsBegun } from '#src/drafts/drafts.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { offer } from '#src/workspace/features.ts';
import { focusMessages } from '#src/workspace/focus-composer.ts';
import { followPlace, NO_MEMORY, type PlaceMemory } from '#src/workspace/keep-place.ts';
import { lastPlace, rememberPlace } from '#src/workspace/last-place.ts';
import { getPlace, watchPlace } from '#src/workspace/place.ts';
import { sidePanel } from '#src/workspace/side-panel.ts';
import { offerWords } from '#storybook/src/lib/offer-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

let memory: PlaceMemory = NO_MEMORY;

/** Tells of a server or channel that the person is about to leave or delete. */
export const leaving = createSignal<string>();

/**
 * For a server or channel that the person leaves or deletes themselves: its loss is no news to them.
 * Tells whether it went through.
 */
export async function leaveQuietly(id: string, call: Promise<unknown>): Promise<boolean> {
  leaving.emit(id);
  memory = { ...memory, quiet: id };
  const left = await succeeds(call, 'Something went wrong.');
  if (!left) memory = { ...memory, quiet: undefined };
  return left;
}

/** The workspace runs it for as long as somebody is signed in. */
export function keepPlace(): Release {
  memory = NO_MEMORY;
  /** Whoever opens the program, or comes back from another screen, is where they left off, once. */
  let begun = false;
  function follow() {
    // The workspace is about to go: nobody is led back into it.
    if (replacesWorkspace(currentPath())) return;
    const place = getPlace();
    const { me, sid } = place;
    if (!me) return;
    const last = begun ? undefined : lastPlace(me.id);
    begun = true;
    if (sid !== undefined) rememberPlace(me.id, currentPath());
    else if (last !== undefined) {
      go(last, { replace: true });
      return;
    }
    const step = followPlace(memory, place);
    memory = step.memory;
    if (step.go) go(step.go, { replace: true });
    if (step.tell) {
      const words = step.lost === undefined ? '' : wordsWrittenIn(step.lost);
      if (words) offerWords(step.tell, words);
      else toast(step.tell);
      focusMessages();
    }
  }
  const stop = watchPlace(follow);
  follow();
  return stop;
}

/** In the channel itself, in its thread that stood beside it, and all over its project. */
function wordsWrittenIn(channelId: string): string {
  const beside = sidePanel();
  const thread = beside?.kind === 'thread' && beside.channelId === channelId;
  const written = wordsBegun(channelId, ...(thread ? [beside.threadId] : []));
  return [written, offer('wordsBegunIn')?.(channelId)].filter(Boolean).join('\n\n');
}
