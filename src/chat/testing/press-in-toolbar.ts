import { expect } from 'vitest';
import type { Locator } from 'vitest/browser';
import { hover, press } from '#weftkit/testing/gestures.ts';

/** Presses what a message offers while the mouse is on it. That of another message may still stand there. */
export async function pressInToolbar(words: Element | Locator, name: string) {
  const button = () => {
    const message = (words instanceof Element ? words : words.element()).closest('[data-message]');
    return message?.querySelector(`[role=toolbar] button[aria-label="${name}"]`);
  };
  await expect
    .poll(async () => {
      // What loads meanwhile may have moved the message away from the mouse.
      await hover(words);
      return button();
    })
    .toBeTruthy();
  await press(button() as Element);
}
