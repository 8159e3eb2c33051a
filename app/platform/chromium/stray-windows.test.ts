/*
 * Feeds closeStray made-up sessions and checks both of its ways: closing at once what a page's
 * main frame opened, and finding out the address of a window without an opener.
 */
import { expect, test, vi } from 'vitest';
import type { Session } from '#app/platform/chromium/pipe.ts';
import { closeStray } from '#app/platform/chromium/stray-windows.ts';

test('a window that the page opened goes without a request, and without holding the page up', () => {
  const told = vi.fn((_command: string) => {});
  const session = { tell: told, on() {} } as unknown as Session;
  // Equal opener ids mean that the page itself opened it, so the address isn't reported.
  const info = { type: 'page', url: '', openerId: 'page', openerFrameId: 'page' };
  closeStray(session, session, { ...info, targetId: 'stray' }, () => {});
  expect(told.mock.calls.map(([command]) => command)).toEqual([
    'Fetch.enable',
    'Target.closeTarget',
    // Both may share one process, which waits until it is told to go on.
    'Runtime.runIfWaitingForDebugger',
  ]);
});

test('a page that came before anybody could hear of it is opened elsewhere, and none of its frames', async () => {
  const listeners = new Map<string, (event: unknown) => void>();
  const url = 'https://news.example/#top';
  const session = {
    tell() {},
    // The history is the only place that names the page here, and it's read after a second's wait.
    send: async () => ({ currentIndex: 0, entries: [{ url }] }),
    on: (event: string, listener: (event: unknown) => void) => listeners.set(event, listener),
  } as unknown as Session;
  const wanted = vi.fn();
  closeStray(session, session, { type: 'page', url: '', targetId: 'stray' }, wanted);

  const inside = 'https://ads.example/';
  // The frame "ads" isn't the target "stray", so neither event may count as what the window
  // wanted.
  listeners.get('Page.frameStartedNavigating')?.({ frameId: 'ads', url: inside });
  listeners.get('Fetch.requestPaused')?.({ frameId: 'ads', request: { url: inside } });
  await expect.poll(() => wanted.mock.calls).toEqual([[url, undefined]]);
});
