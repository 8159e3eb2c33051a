/*
 * Mounts the plain field in a small parent that owns its text, as a composer would. Names and
 * commands are typed and picked by keys, and what was submitted or run is gathered in `sent`.
 */
import '#storybook/src/styles.css';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { ComposerInputHandle } from '#src/chat/composer/input-props.ts';
import { PlainInput } from '#src/chat/composer/plain-input.tsx';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Kept outside the component, so that the test can call the handle as an owner would.
 */
let handle: ComposerInputHandle | null;

/**
 * `onRun` accepts `/poll` alone: `push` returns the new length, which is above zero, so the
 * command counts as carried out.
 */
function Composer({ sent }: { sent: string[] }) {
  const [text, setText] = useState('');
  const [input, setInput] = useState<ComposerInputHandle | null>(null);
  handle = input;
  return (
    <PlainInput
      ref={setInput}
      text={text}
      onTextChange={setText}
      onRun={(insert) => insert === '/poll' && sent.push(insert) > 0}
      onSubmit={() => {
        sent.push(text);
        setText('');
      }}
      onKeyDown={() => {}}
      onFiles={() => {}}
      mentionables={[{ name: 'anna', id: '1' }]}
      isServer={false}
      channelId="c"
      placeholder="Message"
      label="Message"
      disabled={false}
      maxLength={16_000}
    />
  );
}

const options = () => page.getByRole('option').elements().length;

test('names and commands are completed as plain words, until their menu is closed', async () => {
  const sent: string[] = [];
  mount(<Composer sent={sent} />);
  const field = page.getByRole('combobox', { name: 'Message' });
  handle?.focus();
  await type('Hi @an');
  await expect.poll(options).toBe(1);
  await pressKeys('Escape');
  await expect.poll(options).toBe(0);
  await pressKeys('Backspace', 'Backspace', 'Backspace');
  await type('@an');
  await expect.poll(options).toBe(1);
  await pressKeys('Enter');
  await expect.element(field).toHaveValue('Hi @anna ');
  handle?.insert('🚀');
  await type('!');
  await pressKeys('Enter');
  expect(sent).toEqual(['Hi @anna 🚀!']);
  await type('/po');
  // `/po` isn't a whole command yet, so Enter picks `/poll` instead of submitting.
  await pressKeys('Enter');
  expect(sent.at(-1)).toBe('/poll');
});
