import { afterEach, expect, test } from 'vitest';
import { allExamples } from '#storybook/widgets/example.ts';
import { showExample } from '#storybook/widgets/show-example.tsx';
import { settled } from '#weftkit/testing/faults.ts';
import { hold, pressKeys } from '#weftkit/testing/gestures.ts';

const root = document.documentElement;

afterEach(() => {
  root.classList.remove('reduce-motion');
});

const MOVES =
  /^(all|translate|scale|rotate|transform|height|width|margin|top|left|inset|inset-.*)$/;

/** What moves or grows right now. */
const movements = () =>
  document.getAnimations().flatMap((animation) => {
    const { effect, timeline } = animation;
    if (timeline !== document.timeline || !(effect instanceof KeyframeEffect)) return [];
    // It tells how long the button has still to be held.
    if (effect.target?.closest('[data-holding]')) return [];
    const properties = effect.getKeyframes().flatMap((frame) => Object.keys(frame));
    const moving = properties.filter((name) =>
      MOVES.test(name.replace(/[A-Z]/g, '-$&').toLowerCase()),
    );
    return moving.length ? [`${moving[0]} of ${effect.target?.outerHTML.slice(0, 160)}`] : [];
  });

test.each(allExamples)('%s stands still for who wants no motion', async (_name, Example) => {
  root.classList.add('reduce-motion');
  const { container } = showExample(Example);
  expect(movements()).toEqual([]);
  for (const trigger of container.querySelectorAll('button:not([disabled])')) {
    // The last press may have taken this one away, or be about to.
    await settled();
    // What has faded goes with the next pictures.
    await settled();
    if (!trigger.checkVisibility()) continue;
    const held = await hold(trigger);
    expect(movements()).toEqual([]);
    await held.release();
    expect(movements()).toEqual([]);
    await pressKeys('Escape');
    expect(movements()).toEqual([]);
  }
});
