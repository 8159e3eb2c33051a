import { expect } from 'vitest';
import type { Locator } from 'vitest/browser';
import { hover, press } from '#weftkit/testing/gestures.ts';

/** Presses what a message offers while the mouse is on it. That of another message may still stand there. */
export async function pressInToolbar(words: Element | Locator, name: string) {
  await hover(words);
  const element = words instanceof Element ? words : words.element();
  const message = element.closest('[data-message]');
  const button = () => message?.querySelector(`[role=toolbar] button[aria-label="${name}"]`);
  await expect.poll(button).toBeTruthy();
  await press(button() as Element);
}
