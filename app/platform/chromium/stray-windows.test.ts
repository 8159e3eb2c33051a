import { expect, test, vi } from 'vitest';
import type { Session } from '#app/platform/chromium/pipe.ts';
import { closeStray } from '#app/platform/chromium/stray-windows.ts';

test('a window that the page opened goes without a request, and without holding the page up', () => {
  const told = vi.fn((_command: string) => {});
  const session = { tell: told, on() {} } as unknown as Session;
  const info = { type: 'page', url: '', openerId: 'page', openerFrameId: 'page' };
  closeStray(session, session, { ...info, targetId: 'stray' }, () => {});
  expect(told.mock.calls.map(([command]) => command)).toEqual([
    'Fetch.enable',
    'Target.closeTarget',
    // Both may share one process, which waits until it is told to go on.
    'Runtime.runIfWaitingForDebugger',
  ]);
});
