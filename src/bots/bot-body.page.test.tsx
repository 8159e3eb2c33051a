/*
 * Mounts single replies, written out by hand as props, and checks which buttons they give and what
 * a press on them sets off. Callbacks and a spy on the window collect the calls, which are
 * compared once the presses are over.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { BotBody } from '#src/bots/bot-body.tsx';
import { features } from '#src/features.ts';
import { setFeatures } from '#src/workspace/features.ts';
import { AppOpen } from '#storybook/src/lib/message-text/contexts.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a bot offers to open only what is there', async () => {
  setFeatures(features);
  const opened: string[] = [];
  // Two of the five remain: an app target that exists and a web address. An unknown target, an
  // empty one and a scheme that isn't allowed give no button at all.
  const links = ['app:members', 'app:nowhere', 'app:', 'https://x.test', 'javascript:alert(1)'];
  const { container } = mount(
    <AppOpen value={(target) => opened.push(target)}>
      <BotBody
        messageId="m"
        bot="Pip"
        reply={{
          status: 'done',
          parts: links.map((link) => ({ type: 'open', label: link, link })),
        }}
      />
    </AppOpen>,
  );
  const buttons = [...container.querySelectorAll('button')];
  expect(buttons.map(({ textContent }) => textContent)).toEqual([
    'Open app:members',
    'Open https://x.test',
  ]);
  await press(buttons[0] as Element);
  // The handler gets the target without its "app:" prefix.
  expect(opened).toEqual(['members']);
});

test('a reply that its cap has ended leads to the plan, and tells that another model wrote it', async () => {
  // The stub keeps the press from really opening a window. It has to be restored, since the spy
  // sits on the window that other tests of this file use too.
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  onTestFinished(() => opened.mockRestore());
  // Only what follows the last slash is shown, so "maker/small" reads "small".
  const routing = { model: 'maker/small', fallback: true, reason: 'The other one was busy' };
  mount(
    <BotBody
      messageId="m"
      bot="Pip"
      reply={{ status: 'error', parts: [], error: 'That was all for today.', cap: true, routing }}
      onRetry={async () => {}}
    />,
  );
  await expect.element(page.getByText('small · Fallback')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Try again' })).not.toBeInTheDocument();
  await press(page.getByRole('button', { name: 'See plans' }));
  // A reply ended by its cap gets the plan button in place of a retry, even though onRetry is
  // given.
  expect(opened.mock.calls).toEqual([['plenora://settings/plan', '_blank', 'noopener']]);
});

test('of several drafts of a bot only the last one can be made or tried', async () => {
  const said: string[] = [];
  const draft = { type: 'profile', face: 'moss', job: '', tone: '', status: 'draft' } as const;
  const { container } = mount(
    <BotBody
      messageId="m"
      bot="Setup"
      reply={{ status: 'done', parts: ['Oar', 'Rudder'].map((name) => ({ ...draft, name })) }}
      onSay={(text) => said.push(text)}
      onChange={() => {}}
    />,
  );
  const buttons = [...container.querySelectorAll('button')];
  const able = buttons.filter(({ disabled }) => !disabled);
  // Three buttons for each of two drafts. The first draft keeps only "Change something", which
  // doesn't depend on being the last; the second keeps all three.
  expect(buttons).toHaveLength(6);
  expect(able.map(({ textContent }) => textContent)).toEqual([
    'Change something',
    'Make it',
    'Try it',
    'Change something',
  ]);
  // Pressing "Change something" says nothing, as its callback is empty here, so four presses leave
  // two texts.
  for (const button of able) await press(button);
  expect(said).toEqual(['Yes, make it', 'Let me try it']);
});
