/*
 * Tests the hooks for time and attention, and the keys that step through a list. Small components
 * print what a hook returns, and fake clocks move time by hand. Updates are flushed at once, so
 * that the text can be read on the next line.
 */
import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Ago } from '#storybook/src/components/app/ago.tsx';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';
import { useNow } from '#storybook/src/hooks/use-now.ts';
import { usePageSeen } from '#storybook/src/hooks/use-page-seen.ts';
import { stepFocus } from '#storybook/src/lib/step-focus.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const Clock = ({ on }: { on: boolean }) => useNow(100, on);
/**
 * Called without a time as well, which counts as past.
 */
const Deadline = ({ at }: { at?: number }) => (useDeadline(at) ? 'to come' : 'past');
const Page = () => (usePageSeen() ? 'seen' : 'hidden');

test('the time moves on by its period, and stands still while off', () => {
  // The clock starts at 1000 and moves along with the timers.
  vi.useFakeTimers({ now: 1_000, toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const pass = (ms: number) => flushSync(() => vi.advanceTimersByTime(ms));
  const { container, update, unmount } = mount(<Clock on />);
  expect(container.textContent).toBe('1000');
  // With a period of 100, ticks fall at 1100 and 1200. The clock then stands at 1250, but the text
  // still says 1200.
  pass(250);
  expect(container.textContent).toBe('1200');

  // Switching off takes the time once more, 1250, and holds it while the clock goes on to 1750.
  update(<Clock on={false} />);
  pass(500);
  expect(container.textContent).toBe('1250');
  // Back on, it shows the current time without waiting for a tick.
  update(<Clock on />);
  expect(container.textContent).toBe('1750');

  // A timer left behind would still be counted here.
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

test('how long ago something was stays true for whoever leaves it on screen', () => {
  vi.useFakeTimers({ now: 0, toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const { container, unmount } = mount(<Ago at={0} />);
  expect(container.textContent).toBe('just now');
  flushSync(() => vi.advanceTimersByTime(60_000));
  expect(container.textContent).toBe('1m ago');

  // The machine slept, and no timer ran.
  vi.setSystemTime(3 * 3_600_000);
  // The clock was set without running a timer, so the event alone has to bring the new text.
  flushSync(() => document.dispatchEvent(new Event('visibilitychange')));
  expect(container.textContent).toBe('3h ago');
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

test('a page knows when nobody sees it, and a moment in view is no look', () => {
  const state = vi.spyOn(document, 'visibilityState', 'get');
  const focus = vi.spyOn(document, 'hasFocus');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    state.mockRestore();
    focus.mockRestore();
    vi.useRealTimers();
  });
  // Sets what the document reports before the event goes out, since listeners read it then.
  const turn = (visibility: DocumentVisibilityState) => {
    state.mockReturnValue(visibility);
    flushSync(() => document.dispatchEvent(new Event('visibilitychange')));
  };
  const { container } = mount(<Page />);
  turn('hidden');
  expect(container.textContent).toBe('hidden');
  turn('visible');
  // Too short for a look. The second that follows while hidden shows that the look begun here
  // doesn't arrive late.
  flushSync(() => vi.advanceTimersByTime(100));
  turn('hidden');
  flushSync(() => vi.advanceTimersByTime(1_000));
  expect(container.textContent).toBe('hidden');
  turn('visible');
  // A full second in view is enough.
  flushSync(() => vi.advanceTimersByTime(1_000));
  expect(container.textContent).toBe('seen');

  // Still visible, but without the focus: that counts as unseen at once.
  focus.mockReturnValue(false);
  flushSync(() => window.dispatchEvent(new Event('blur')));
  expect(container.textContent).toBe('hidden');
});

test('a deadline passes once, also while the computer sleeps', () => {
  const HOUR_MS = 3_600_000;
  vi.useFakeTimers({ now: 0, toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const pass = (ms: number) => flushSync(() => vi.advanceTimersByTime(ms));
  const { container, update } = mount(<Deadline at={HOUR_MS} />);
  pass(HOUR_MS / 2);
  expect(container.textContent).toBe('to come');
  // The clock jumps to the deadline while the timers stand still, as in sleep. Half an hour of
  // timer time would still be left, yet one minute of it has to be enough.
  vi.setSystemTime(HOUR_MS);
  pass(60_000);
  expect(container.textContent).toBe('past');
  // Once past, nothing goes on checking.
  expect(vi.getTimerCount()).toBe(0);
  update(<Deadline />);
  expect(container.textContent).toBe('past');
});

test('J and K step through a list, and leave fields and other keys alone', async () => {
  const { container } = mount(
    <ul onKeyDown={(event) => stepFocus(event, event.currentTarget, 'button')}>
      <button type="button">one</button>
      <input />
      <button type="button">two</button>
    </ul>,
  );
  const [one, two] = container.querySelectorAll('button');
  one?.focus();
  // The field between the buttons doesn't match the selector and is stepped over.
  await pressKeys('k', 'j');
  expect(document.activeElement).toBe(two);
  // At the last button J stays where it is, and K with Control is not taken as a step.
  await pressKeys('j', 'Control+k');
  expect(document.activeElement).toBe(two);
  // The capital letter steps as well.
  await pressKeys('K');
  expect(document.activeElement).toBe(one);

  // Inside a field the letter is typed.
  const field = container.querySelector('input');
  field?.focus();
  await pressKeys('j');
  expect(field?.value).toBe('j');
});
