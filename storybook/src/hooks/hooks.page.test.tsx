import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useNow } from '#storybook/src/hooks/use-now.ts';
import { usePageVisible } from '#storybook/src/hooks/use-page-visible.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const Clock = ({ on }: { on: boolean }) => useNow(100, on);
const Page = () => (usePageVisible() ? 'seen' : 'hidden');

test('the time moves on by its period, and stands still while off', () => {
  vi.useFakeTimers({ now: 1_000, toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const pass = (ms: number) => flushSync(() => vi.advanceTimersByTime(ms));
  const { container, update, unmount } = mount(<Clock on />);
  expect(container.textContent).toBe('1000');
  pass(250);
  expect(container.textContent).toBe('1200');

  update(<Clock on={false} />);
  pass(500);
  expect(container.textContent).toBe('1250');
  update(<Clock on />);
  expect(container.textContent).toBe('1750');

  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

test('a page knows when nobody sees it', () => {
  const state = vi.spyOn(document, 'visibilityState', 'get');
  onTestFinished(() => state.mockRestore());
  const turn = (visibility: DocumentVisibilityState) => {
    state.mockReturnValue(visibility);
    flushSync(() => document.dispatchEvent(new Event('visibilitychange')));
  };
  const { container } = mount(<Page />);
  turn('hidden');
  expect(container.textContent).toBe('hidden');
  turn('visible');
  expect(container.textContent).toBe('seen');
});
