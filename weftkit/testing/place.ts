import { expect, onTestFinished } from 'vitest';

/** Puts elements into the page without React, until the test ends. Gives the `div` around them. */
export function placeHtml(html: string) {
  const container = document.createElement('div');
  container.innerHTML = html;
  document.body.append(container);
  onTestFinished(() => container.remove());
  return container;
}

/** The first match, or a failure that names what is missing. */
export function find<Tag extends keyof HTMLElementTagNameMap>(
  place: ParentNode,
  tag: Tag,
): HTMLElementTagNameMap[Tag];
export function find(place: ParentNode, selector: string): HTMLElement;
export function find(place: ParentNode, selector: string) {
  const element = place.querySelector(selector);
  if (!element) throw new Error(`Nothing matches "${selector}"`);
  return element;
}

/** The same for what is still to come. */
export async function findSoon(place: ParentNode, selector: string) {
  await expect.poll(() => place.querySelector(selector)).not.toBeNull();
  return find(place, selector);
}
