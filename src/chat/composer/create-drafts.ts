/** What the person has typed in each channel and not sent. It survives a restart. */

import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';

// Each write sends the whole settings record to the shell.
const SAVE_MS = 600;

/** Whoever types on and on loses no more than this when the program is ended from outside. */
const LONGEST_MS = 1_000;

/** Each person's texts: their id, "/" and a channel's id to text. */
export type DraftTexts = Readonly<Record<string, string>>;

type DraftStorage = {
  /** Asked once, at the first use: from then on this window's copy is the truth. */
  load: () => DraftTexts;
  save: (drafts: DraftTexts) => void;
  /** The id of who is signed in: the next account on this computer has drafts of its own. */
  person: () => string;
  /** Calls back when the page may be about to go. */
  watchLeave: (leave: () => void) => Release;
  clock?: Clock;
};

export function createDrafts({
  load,
  save,
  person,
  watchLeave,
  clock = systemClock,
}: DraftStorage) {
  const watchers = createWatchers();
  let drafts: DraftTexts | undefined;
  let unsaved: { since: number; cancel: Release } | undefined;

  function write() {
    const since = unsaved?.since ?? clock.now();
    unsaved?.cancel();
    const now = () => {
      cancel();
      unsaved = undefined;
      save(texts());
    };
    const wait = Math.min(SAVE_MS, since + LONGEST_MS - clock.now());
    const stopWaiting = clock.after(Math.max(0, wait), now);
    const stopWatching = watchLeave(now);
    function cancel() {
      stopWaiting();
      stopWatching();
    }
    unsaved = { since, cancel };
  }

  const keyOf = (channelId: string) => `${person()}/${channelId}`;

  function texts(): DraftTexts {
    // Drafts were once kept by channel alone.
    drafts ??= Object.fromEntries(
      Object.entries(load()).map(([key, text]) => [key.includes('/') ? key : keyOf(key), text]),
    );
    return drafts;
  }

  return {
    /** The empty text where there is none. */
    getDraft: (channelId: string): string => texts()[keyOf(channelId)] ?? '',

    saveDraft(channelId: string, text: string) {
      const key = keyOf(channelId);
      const { [key]: old = '', ...others } = texts();
      if (text === old) return;
      drafts = text.trim() ? { ...others, [key]: text } : others;
      write();
      watchers.notify();
    },

    onDrafts: watchers.add,
  };
}
