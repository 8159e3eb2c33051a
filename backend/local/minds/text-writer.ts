import type { OpenReply } from '#backend/local/replies/open-reply.ts';

/** Everybody who reads along gets the whole reply with each change. */
const EACH_MS = 100;

/** Writes a text into a reply as it comes in. */
export function createTextWriter(reply: OpenReply) {
  let index: number | undefined;
  let text = '';
  let shownAt = 0;
  let isShown = true;

  function show() {
    isShown = true;
    // Models put blank lines before they call a tool.
    if (!text.trim()) return;
    shownAt = performance.now();
    if (index === undefined) index = reply.add({ type: 'text', text });
    else reply.put(index, { type: 'text', text });
  }

  return {
    write(piece: string) {
      text += piece;
      isShown = false;
      if (performance.now() - shownAt >= EACH_MS) show();
    },

    /** Shows all of it. What comes next is another part. */
    end() {
      if (!isShown) show();
      index = undefined;
      text = '';
    },
  };
}
