/*
 * Follows offered words through a whole workspace and then through a bare mount that stands for
 * the next start. The drafts under 'offered:' show whether an offer is still open.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draftsAt, saveDraft } from '#src/drafts/drafts.ts';
import { OfferedWords } from '#src/drafts/offered-words.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offerWords } from '#storybook/src/lib/offer-words.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('words whose place is gone are offered until they are taken or let go, also by the next start', async () => {
  await openWorkspace();
  const take = page.getByRole('button', { name: 'Copy what you wrote' });
  offerWords('That thread is gone', 'Half a thought');
  expect(draftsAt('offered:')).toHaveLength(1);
  await press(take);
  // Taking the words saves an empty text over the draft, and draftsAt no longer lists the place.
  await expect.poll(() => draftsAt('offered:')).toEqual([]);
  await expect.element(take).not.toBeInTheDocument();

  // Written as an earlier run would have left it: the JSON needs both told and words, or the
  // offer's schema doesn't match.
  saveDraft('offered:earlier', JSON.stringify({ told: 'It was deleted', words: 'A thought' }));
  mount(<OfferedWords />);
  // It stays, and is spoken as well.
  const notices = page.getByLabelText('Notifications');
  await expect.element(notices.getByText('It was deleted')).toBeVisible();
  await expect.element(take).toBeVisible();
  await press(page.getByRole('button', { name: 'Dismiss' }));
  await expect.poll(() => draftsAt('offered:')).toEqual([]);
  await expect.element(take).not.toBeInTheDocument();
});
