import axe from 'axe-core';
import { afterEach, expect, test } from 'vitest';
import { allExamples } from '#storybook/widgets/example.ts';
import { showExample } from '#storybook/widgets/show-example.tsx';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

const root = document.documentElement;

afterEach(() => {
  root.style.colorScheme = '';
});

const RULES = {
  // These speak of whole pages.
  region: { enabled: false },
  'page-has-heading-one': { enabled: false },
  'heading-order': { enabled: false },
  // Some buttons show how things stand, and are named by what they do.
  'label-content-name-mismatch': { enabled: false },
};

/** Colours are all that a theme changes. */
const CONTRAST = Object.fromEntries(
  axe.getRules().map(({ ruleId }) => [ruleId, { enabled: ruleId === 'color-contrast' }]),
);

const cases = allExamples.flatMap(([name, Example]) => [
  { name, Example, theme: 'light', rules: RULES },
  { name, Example, theme: 'dark', rules: CONTRAST },
]);

test.each(cases)(
  '$name has no fault that axe knows, also with its popups open ($theme)',
  async ({ Example, theme, rules }) => {
    root.style.colorScheme = theme;
    const { container } = showExample(Example);
    expect(await faults(container, rules)).toEqual([]);
    for (const trigger of container.querySelectorAll(
      '[aria-haspopup], [data-slot$="context-trigger"]',
    )) {
      // Some show only while their row is pointed at.
      if (!trigger.checkVisibility()) continue;
      await press(trigger, trigger.matches('button') ? {} : { button: 'right' });
      expect(await faults(document.body, rules)).toEqual([]);
      await pressKeys('Escape');
    }
  },
);
