/** What the person has typed in each channel and not sent. It survives a restart. */
import type { Release } from '#src/lib/releases.ts';
import { createWatchers } from '#src/lib/watchers.ts';

// Each write sends the whole settings record to the shell.
const SAVE_MS = 600;

/** Channel id to text. */
export type DraftTexts = Readonly<Record<string, string>>;

export type DraftStorage = {
  /** Asked once, at the first use: from then on this window's copy is the truth. */
  load: () => DraftTexts;
  save: (drafts: DraftTexts) => void;
  /** Calls back when the page may be about to go. */
  watchLeave: (leave: () => void) => Release;
};

export function createDrafts({ load, save, watchLeave }: DraftStorage) {
  const watchers = createWatchers();
  let drafts: DraftTexts | undefined;
  let cancelWrite: Release | undefined;

  function write(texts: DraftTexts) {
    cancelWrite?.();
    const now = () => {
      cancelWrite?.();
      save(texts);
    };
    const timer = setTimeout(now, SAVE_MS);
    const stopWatching = watchLeave(now);
    cancelWrite = () => {
      clearTimeout(timer);
      stopWatching();
    };
  }

  const texts = () => {
    drafts ??= load();
    return drafts;
  };

  return {
    /** The empty text where there is none. */
    getDraft: (channelId: string): string => texts()[channelId] ?? '',

    saveDraft(channelId: string, text: string) {
      const { [channelId]: old = '', ...others } = texts();
      if (text === old) return;
      drafts = text.trim() ? { ...others, [channelId]: text } : others;
      write(drafts);
      watchers.notify();
    },

    onDrafts: watchers.add,
  };
}
