/**
 * Windows that the shell didn't open. It is still a browser: its own keys and a page's links open
 * them.
 */
import type { Session } from '#app/platform/chromium/pipe.ts';
import type { TargetInfo } from '#app/platform/chromium/protocol.ts';

/** An empty window asks for no page, and is closed after this time. */
const EMPTY_MS = 1_000;

/** Closes such a window. What a frame wanted to show there is told to `wanted`. */
export function closeStray(
  root: Session,
  session: Session,
  { targetId, openerId, openerFrameId }: TargetInfo,
  wanted: (opener: string, url: string) => void,
) {
  const close = () => root.tell('Target.closeTarget', { targetId });
  // A page itself has already said what it wants. Frames run elsewhere, and aren't heard there.
  if (!openerId || openerFrameId === openerId) return close();

  session.on('Fetch.requestPaused', ({ request }) => {
    wanted(openerId, request.url);
    close();
  });
  session.tell('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
  session.tell('Runtime.runIfWaitingForDebugger');
  setTimeout(close, EMPTY_MS);
}
