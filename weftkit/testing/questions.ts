/** What a person would answer about a page: where the focus is, and what a screen reader says. */

import { onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

/** The element that takes the keys, also inside a shadow root; nothing when the page has none. */
export function focused(): Element | undefined {
  const element = activeElement();
  return element && element !== document.body ? element : undefined;
}

/**
 * An element as a screen reader meets it: `role`, `name`, `description` and `value`, then every
 * state it has (`checked`, `expanded`, `disabled`, `invalid`, ...). Nothing for what is hidden.
 *
 * `expect(await heard(box)).toMatchObject({ role: 'checkbox', name: 'Mute', checked: 'mixed' })`
 */
export async function heard(element: Element): Promise<Record<string, unknown> | undefined> {
  // Only the browser's own tools know the accessibility tree, and they find nothing by reference.
  Object.assign(window, { heardElement: element });
  const found = await cdp().send('Runtime.evaluate', {
    expression: 'Array.from(window).find((frame) => frame.heardElement).heardElement',
  });
  Object.assign(window, { heardElement: undefined });
  const { nodes } = await cdp().send('Accessibility.getPartialAXTree', {
    objectId: found.result.objectId,
    fetchRelatives: false,
  });
  const node = nodes[0];
  if (!node || node.ignored) return undefined;

  const told: Record<string, unknown> = {
    role: node.role?.value,
    name: node.name?.value ?? '',
    description: node.description?.value ?? '',
    value: node.value?.value,
  };
  for (const { name, value } of node.properties ?? []) {
    if (value.relatedNodes) continue;
    told[name] = value.value === 'true' || (value.value === 'false' ? false : value.value);
  }
  return told;
}

/** Everything that live regions say from now until the test ends, as a list that grows. */
export function hearAnnouncements(): readonly string[] {
  // An earlier test may have something left to say.
  for (const region of document.querySelectorAll('[data-weftkit-announcer]')) {
    announce(' ', { priority: region.role === 'alert' ? 'assertive' : 'polite' });
  }
  const said: string[] = [];
  const watcher = new MutationObserver((changes) => {
    const spoken = new Set<Element>();
    for (const { target, addedNodes } of changes) {
      const element = target instanceof Element ? target : target.parentElement;
      const region = element?.closest('[aria-live], [role=alert], [role=status]');
      if (region && (addedNodes.length || target instanceof Text)) spoken.add(region);
    }
    for (const region of spoken) {
      const text = region.textContent.trim();
      if (text && region.getAttribute('aria-live') !== 'off') said.push(text);
    }
  });
  watcher.observe(document, { subtree: true, childList: true, characterData: true });
  onTestFinished(() => watcher.disconnect());
  return said;
}
