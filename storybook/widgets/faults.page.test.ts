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

test.each(allExamples)(
  '%s has no fault that axe knows, also with its popups open',
  async (_name, Example) => {
    for (const theme of ['light', 'dark']) {
      root.style.colorScheme = theme;
      const { container, unmount } = showExample(Example);
      expect(await faults(container, RULES)).toEqual([]);
      for (const trigger of container.querySelectorAll(
        '[aria-haspopup], [data-slot$="context-trigger"]',
      )) {
        // Some show only while their row is pointed at.
        if (!trigger.checkVisibility()) continue;
        await press(trigger, trigger.matches('button') ? {} : { button: 'right' });
        expect(await faults(document.body, RULES)).toEqual([]);
        await pressKeys('Escape');
      }
      unmount();
    }
  },
);
