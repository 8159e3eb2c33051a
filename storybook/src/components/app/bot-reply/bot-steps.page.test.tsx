/*
 * Mounts the step list in a browser and follows one reply while its steps run, finish, fail and
 * stop. Each update draws the same tree with other steps around one shared map, and the checks
 * poll the texts of the visible buttons and output blocks in document order.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { BotSteps } from '#storybook/src/components/app/bot-reply/bot-steps.tsx';
import type { ToolStep } from '#storybook/src/components/app/bot-reply/tool-step.tsx';
import { KeptState } from '#storybook/src/hooks/use-kept.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('what is behind a bot folds into one line, and what it is at shows the end of its output', async () => {
  // Made once, outside draw, so that every redraw gets the same store for what is open.
  const kept = new Map();
  const draw = (...steps: ToolStep[]) => (
    <KeptState value={kept}>
      <BotSteps steps={steps} />
    </KeptState>
  );
  const made = { label: 'make', status: 'running', output: 'a\nb\nc\nd' } as const;
  const { container, update } = mount(draw(made));
  // Folded content may stay in the document, so only what the browser reports as visible counts.
  const shown = () =>
    [...container.querySelectorAll('button, pre')]
      .filter((element) => element.checkVisibility())
      .map(({ textContent }) => textContent);
  await expect.poll(shown).toEqual(['make', 'b\nc\nd', 'Show all 4 lines']);
  await press(page.getByRole('button', { name: 'Show all 4 lines' }));
  await expect.poll(shown).toEqual(['make', 'a\nb\nc\nd', 'Show less']);

  // Once done, the step is no longer the current one: its row gets another key and place, and
  // starts folded and with its output cut again.
  const done = { ...made, status: 'done' } as const;
  update(draw(done));
  await expect.poll(shown).toEqual(['make']);
  await press(page.getByRole('button', { name: 'make' }));
  await expect.poll(shown).toEqual(['make', 'b\nc\nd', 'Show all 4 lines']);
  // The single row and the first row of a group share the place “/0”, so “make” has to be folded
  // here to appear without output in the group below.
  await press(page.getByRole('button', { name: 'make' }));

  const failed = { label: 'test', status: 'error', output: 'no' } as const;
  const stopped = { label: 'ship', status: 'stopped' } as const;
  update(draw(done, failed, stopped));
  // The stopped step is the last one and keeps a row of its own; the two before it make the group.
  await expect.poll(shown).toEqual(['2 steps, 1 failed', 'ship']);
  await press(page.getByRole('button', { name: /2 steps/ }));
  await expect.poll(shown).toEqual(['2 steps, 1 failed', 'make', 'test', 'ship']);

  // What somebody opened stays open.
  update(draw(done, failed, done, stopped));
  await expect.poll(shown).toEqual(['3 steps, 1 failed', 'make', 'test', 'make', 'ship']);
});
