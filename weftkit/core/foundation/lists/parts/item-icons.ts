/**
 * Icons of items, in lists and elsewhere.
 *
 * An item tells its styles that it has one, and so does the list around it: the texts of items without
 * an icon line up with the others.
 */
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PartView, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';

/** Where an icon belongs, as selectors of what is around it. */
type IconPlacement = { readonly item: string; readonly list?: string };

export const optionIcon: IconPlacement = { item: '[role="option"]', list: '[role="listbox"]' };
export const tabIcon: IconPlacement = { item: '[role="tab"]', list: '[role="tablist"]' };
export const toggleIcon: IconPlacement = {
  item: '[data-slot="toggle"]',
  list: '[data-slot="toggle-group"]',
};

export const itemIconPart = <State extends object, Api>(
  slot: SlotMaker<State, Api>,
  placement: IconPlacement & {
    /** Hears of each icon that comes. What it gives back runs when the icon goes. */
    readonly register?: (
      element: HTMLElement,
      part: PartView<Api, { readonly item?: string | undefined }>,
    ) => unknown;
  },
) =>
  slot({
    props: { mirror: 'boolean', id: 'id', item: { kind: 'string', from: 'item.value' } },
    state: (_state, { props }) => ({ mirror: !!props.mirror }),
    attrs: (_state, { props }) => ({
      'aria-hidden': 'true',
      'data-mirror': props.mirror ? '' : undefined,
    }),
    bind(element, part) {
      addMirrorRule(element.ownerDocument);
      const remove = placeIcon(element, placement, part.store.subscribe);
      const leave = placement.register?.(element, part);
      return () => {
        remove();
        if (typeof leave === 'function') leave();
      };
    },
  });

/** Marks the item and the list around an icon, as soon as both are there. Gives the end. */
export function placeIcon(
  icon: Element,
  { item: itemSelector, list: listSelector }: IconPlacement,
  subscribe: (listener: () => void) => () => void,
) {
  const marks: (() => void)[] = [];
  let waiting: (() => void) | undefined;
  let placed = false;
  let stopped = false;

  function place() {
    if (stopped || placed) return;
    const item = icon.parentElement?.closest(itemSelector);
    if (!item) return;
    if (!marks.length) marks.push(markItem(item));
    const list = listSelector && item.parentElement?.closest(listSelector);
    if (list) marks.push(markList(list));
    placed = !listSelector || !!list;
    if (placed) waiting?.();
  }

  place();
  if (!placed) {
    queueMicrotask(() => {
      place();
      if (!placed && !stopped) waiting = subscribe(place);
    });
  }
  return () => {
    stopped = true;
    waiting?.();
    for (const unmark of marks.splice(0)) unmark();
  };
}

/** Icons by the key of their item, so that a control can show the one of what is chosen. */
export function createItemIcons(store: PrimitiveStore<{ icons: number }>) {
  const icons = new Map<string, Element>();
  const count = onceAfterBind(() => store.set({ icons: store.get().icons + 1 }));
  return {
    get: (key: string) => icons.get(key),
    /** `keep` gives what stays of the icon when its item goes. */
    register(key: string, icon: Element, keep?: (icon: Element) => Element) {
      icons.set(key, icon);
      count();
      return () => {
        if (keep && icons.get(key) === icon) icons.set(key, keep(icon));
      };
    },
  };
}

/** Turns icons that point somewhere with the direction of the text. */
export function addMirrorRule(doc: Document) {
  const mirrored = ':where([data-mirror][aria-hidden])';
  const rules = [
    `${mirrored} { display: inline-block }`,
    `${mirrored}:where(:dir(rtl)) { scale: -1 1 }`,
  ];
  writeStyle(doc, 'weftkit-mirror', rules.join(' '));
}

/** Several icons may stand in one item. */
const marker = (attribute: string) =>
  createShared((element: Element) => {
    element.setAttribute(attribute, '');
    return () => element.removeAttribute(attribute);
  });
const markItem = marker('data-has-icon');
const markList = marker('data-has-icons');
