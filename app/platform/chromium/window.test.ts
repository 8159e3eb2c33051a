/*
 * Hides a window, lets its page ask whether it may be closed, and checks the order of the commands
 * that follow.
 */
import { expect, test, vi } from 'vitest';
import type { Session } from '#app/platform/chromium/pipe.ts';
import { createWindow, type Opening, type WindowHost } from '#app/platform/chromium/window.ts';

test('a minimised window that is closed comes back before its page is answered', async () => {
  const told = vi.fn();
  const listeners = new Map<string, (params: object) => void>();
  const session = {
    on: (event: string, listener: (params: object) => void) => listeners.set(event, listener),
    tell: told,
    send: async () => ({ windowId: 1, bounds: { windowState: 'normal' } }),
  } as unknown as Session;
  const opening = { id: 'page', session, browser: session, onGone() {}, onAsideWants() {} };
  const size = { width: 1000, height: 700 };
  const window = createWindow(size, Promise.resolve(opening as unknown as Opening), {
    colorScheme: () => undefined,
  } as WindowHost);
  window.on('close', ({ hold }) => hold());
  // The opening arrives through a promise, so the window is placed only some time later. Hiding
  // waits for that first order.
  await expect.poll(() => told).toHaveBeenCalledWith('Browser.setWindowBounds', expect.anything());

  window.hide();
  // Forgets the orders for placing and hiding, so that only those after the dialog are compared.
  told.mockClear();
  listeners.get('Page.javascriptDialogOpening')?.({ type: 'beforeunload' });

  // The sequence counts: first the window returns, then the dialog is refused, which keeps the
  // page open as hold asked.
  expect(told.mock.calls).toEqual([
    ['Browser.setWindowBounds', { windowId: 1, bounds: { windowState: 'normal' } }],
    ['Page.handleJavaScriptDialog', { accept: false }],
  ]);
});
