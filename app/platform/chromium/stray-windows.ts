/**
 * Windows that the shell didn't open. It is still a browser: its own keys and a page's links open
 * them.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Session } from '#app/platform/chromium/pipe.ts';
import type { TargetInfo } from '#app/platform/chromium/protocol.ts';

/** An empty window asks for no page, and is closed after this time. */
const EMPTY_MS = 1_000;

/**
 * Closes such a window. What was wanted there is told to `wanted`; a link that was clicked with the
 * middle button or a key names no opener.
 */
export function closeStray(
  root: Session,
  session: Session,
  { targetId, openerId, openerFrameId }: TargetInfo,
  wanted: (url: string, opener?: string) => void,
) {
  const close = () => root.tell('Target.closeTarget', { targetId });
  // Whatever it asks for is held back: some links are good for one visit only.
  session.tell('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
  // A page itself has already said what it wants. Frames run elsewhere, and aren't heard there.
  if (openerId && openerFrameId === openerId) {
    close();
    // It may share a process with its opener, which would stand still for as long as this one waits.
    return session.tell('Runtime.runIfWaitingForDebugger');
  }

  let told = false;
  function tell(url: string) {
    if (!told) wanted(url, openerId);
    told = true;
    close();
  }
  const isOwn = (frameId: string) => frameId === targetId;
  session.on('Fetch.requestPaused', ({ frameId, request: { url, urlFragment } }) => {
    if (isOwn(frameId)) tell(url + (urlFragment ?? ''));
  });
  // The request of such a click is out already when we can first hold one back.
  session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
    if (isOwn(frameId)) tell(url);
  });
  session.tell('Page.enable');
  async function closeSoon() {
    await wait(EMPTY_MS);
    // On a busy machine, its page may have come before we heard of anything.
    const { currentIndex, entries } = await session.send('Page.getNavigationHistory');
    const url = entries[currentIndex]?.url ?? '';
    if (/^https?:/.test(url)) tell(url);
    else close();
  }
  session.send('Runtime.runIfWaitingForDebugger').then(closeSoon).catch(close);
}
