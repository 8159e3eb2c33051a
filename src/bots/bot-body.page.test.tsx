import { expect, test } from 'vitest';
import { BotBody } from '#src/bots/bot-body.tsx';
import { features } from '#src/features.ts';
import { setFeatures } from '#src/workspace/features.ts';
import { AppOpen } from '#storybook/src/lib/message-text/contexts.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a bot offers to open only what is there', async () => {
  setFeatures(features);
  const opened: string[] = [];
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
  expect(opened).toEqual(['members']);
});
