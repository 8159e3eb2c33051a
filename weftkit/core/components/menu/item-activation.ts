/** What choosing an item does. */
import { opensElsewhere } from '#weftkit/core/components/button/button-element.ts';
import type { MenuApi, MenuEntry } from '#weftkit/core/components/menu/menu-types.ts';
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import { on, selectEvent } from '#weftkit/core/foundation/kernel/events.ts';
import { sourceOf } from '#weftkit/core/foundation/kernel/modality.ts';
import { isPromise } from '#weftkit/core/foundation/kernel/promise.ts';

type ItemProps = {
  readonly value?: string | undefined;
  readonly disabled?: boolean | undefined;
  readonly closeOnSelect?: boolean | undefined;
  /** Preventing the event's default keeps the menu open, and its owner from hearing of the item. */
  readonly onSelect?: ((event: Event) => unknown) | undefined;
};

/** Events that have activated an item. */
const taken = new WeakSet<Event>();

export function activateItem(
  menu: MenuApi,
  key: string,
  { value, disabled, closeOnSelect = true, onSelect }: ItemProps,
  event: Event,
  selection = event,
) {
  if (disabled || menu.isPending(key)) return;
  taken.add(event);
  menu.clearError(key);
  const results = [onSelect?.(selection)];
  if (!selection.defaultPrevented && value !== undefined) {
    results.push(menu.root().runAction(value, event));
  }
  const closes = closeOnSelect && !selection.defaultPrevented;
  const close = () => {
    if (closes) menu.action(undefined, event);
  };
  const work = results.filter(isPromise);
  if (work.length) menu.wait(key, Promise.all(work), close);
  else close();
}

/** Chooses an item by a key, or by the pointer that is released on it. */
export function chooseEntry(entry: MenuEntry, event: Event) {
  // Only a click follows a link.
  if (isLink(entry.el)) withSource(sourceOf(event), () => entry.el.click());
  else entry.activate(event);
}

/**
 * A link whose click somebody else handles, such as a router: the item hears nothing of a click that was
 * prevented, and is activated when everybody else is done with it.
 */
export function linkClick(
  menu: MenuApi,
  key: string,
  props: () => ItemProps,
  element: Element,
  click: MouseEvent,
) {
  if (opensElsewhere(click, element)) return;
  const end = on(window, 'click', (event) => {
    if (event !== click || !click.defaultPrevented || taken.has(click)) return;
    activateItem(menu, key, props(), click, selectEvent());
  });
  setTimeout(end);
}

export const isLink = (element: Element) => element.matches('a[href]');
