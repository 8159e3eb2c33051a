/*
 * Gives the controls of every example wrong or odd values through an agent, and expects each to be
 * taken or refused with a readable message. Errors thrown on the page and messages that look like
 * raw exceptions land in one list, which must stay empty.
 */
import { expect, onTestFinished, test } from 'vitest';
import { allExamples } from '#storybook/widgets/example.ts';
import { showExample } from '#storybook/widgets/show-example.tsx';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';

/** What a model may write where something else is wanted. */
const ODD = [null, [null], {}, ['a', 'b'], 1e9, '__proto__'];

/** Of a form with twenty fields, the first few tell. */
const TRIED = 8;

test('whatever a bot gives a widget, it is refused in words or taken, and nothing breaks', async () => {
  const faults: string[] = [];
  const note = ({ message }: ErrorEvent) => {
    // Browsers report ResizeObserver loop notices as error events too; they break nothing.
    if (!message.includes('ResizeObserver')) faults.push(message);
  };
  window.addEventListener('error', note);
  // Runs even when the test throws midway.
  onTestFinished(() => window.removeEventListener('error', note));
  // Pressed buttons are the widgets' own matter.
  const agent = createAgent({ allow: ({ action }) => action !== 'press' });

  for (const [name, Example] of allExamples) {
    const { unmount } = showExample(Example);
    // At most eight elements, each action with six values: one element with two actions makes
    // twelve steps.
    const steps = agent
      .snapshot()
      .filter(({ offPage }) => !offPage)
      .slice(0, TRIED)
      .flatMap(({ ref, actions }) =>
        actions.flatMap((action) => ODD.map((value) => ({ ref, action, args: [value] }))),
      )
      .filter(({ action }) => action !== 'press');
    for (const step of steps) {
      const { error } = await agent.act({ steps: [step] });
      const told = error?.message ?? '';
      if (/undefined|Cannot read|is not a/.test(told)) faults.push(told);
      // Stops at once, while the widget and the step to blame are still known.
      if (faults.length) throw new Error(`${name}: ${JSON.stringify(step)}: ${faults.join()}`);
    }
    unmount();
  }
  // Catches what was reported after the last step, such as while unmounting.
  expect(faults).toEqual([]);
});
