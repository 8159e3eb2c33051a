/** A file that is read once, as soon as somebody looks at it. */
import { createWatchers } from '#common/watchers.ts';

type FileAnswer = {
  path: string;
  /** Null for a file that isn't text. */
  text?: string | null;
  /** Why it couldn't be read. */
  error?: string;
};

export function fileRead(path: string, read: (path: string) => Promise<string | null>) {
  const watchers = createWatchers();
  let answer: FileAnswer | undefined;
  let begun = !path;

  async function begin() {
    begun = true;
    // Not while the page is being drawn.
    await undefined;
    try {
      answer = { path, text: await read(path) };
    } catch (failure) {
      answer = { path, error: failure instanceof Error ? failure.message : String(failure) };
    }
    watchers.notify();
  }

  return {
    snapshot: () => answer,
    subscribe(notify: () => void) {
      if (!begun) void begin();
      return watchers.add(notify);
    },
  };
}
