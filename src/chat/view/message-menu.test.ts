/*
 * Checks which entries menuOf offers for a line and in which order, and what its copy entry puts
 * on the clipboard. The rows differ in whose line it is, whether the reader moderates its author
 * and whether it was passed on.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { menuOf } from '#src/chat/view/message-menu.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

const line = (parts: Partial<ChatLine>) =>
  ({ id: 'm', author: { name: 'Ann' }, authorId: 'ann', text: 'Rain', ...parts }) as ChatLine;

const forwarded = { author: 'Bob', at: 1, from: '#boats', files: [], text: 'The boat leaks' };

const act = {
  report() {},
  // Only "guest" passes, so the default author "ann" gets no Delete.
  moderate: (id) => id === 'guest',
} as Partial<ViewActions> as ViewActions;

test.each<[string, Partial<ChatLine>, string]>([
  ['of others', {}, 'Reply, Mark unread, Copy text, Report'],
  ['of whom one moderates', { authorId: 'guest' }, 'Reply, Mark unread, Copy text, Report, Delete'],
  ['of one’s own', { mine: true }, 'Reply, Edit, Copy text, Delete'],
  ['that one passed on', { mine: true, forwarded }, 'Reply, Copy text, Delete'],
])('a message %s offers what can be done with it', (_, parts, labels) => {
  const items = menuOf(line(parts), act);
  expect(items.map(({ label }) => label).join(', ')).toBe(labels);
});

test('what was only passed on is copied with its words', () => {
  const writeText = vi.fn(async () => {});
  vi.stubGlobal('navigator', { clipboard: { writeText } });
  // Registered before the checks, so the stub goes even when one fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  const items = menuOf(line({ text: '', forwarded }), act);
  // Were the entry missing, ?. would skip the call and the expectation below would fail.
  items.find(({ label }) => label === 'Copy text')?.onSelect(false);
  expect(writeText).toHaveBeenCalledWith('The boat leaks');
});
