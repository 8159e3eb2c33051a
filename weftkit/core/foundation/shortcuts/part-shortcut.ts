/** Shortcuts that belong to a part of a component, such as the one that presses a trigger. */
import { elements } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Part, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { adoptPlatform } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { formatShortcut } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import { type ShortcutOptions, shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

/** Keeps a part's shortcut registered. `onProps` tells when the part was rendered with new props. */
export function bindPartShortcut(
  keys: () => string | undefined,
  handler: (event: KeyboardEvent) => void,
  options: ShortcutOptions,
  onProps: (listener: () => void) => () => void,
) {
  let registered: string | undefined;
  let unregister = () => {};
  const update = () => {
    if (keys() === registered) return;
    unregister();
    registered = keys();
    unregister = registered ? shortcuts.register(registered, handler, options) : () => {};
  };
  update();
  const leave = onProps(update);
  return () => {
    leave();
    unregister();
  };
}

/** The shortcut of the part that holds an element or, with `beside`, stands beside it. */
export function shortcutOf(
  context: { parts(): Iterable<Part> },
  slot: string,
  element: Element,
  { beside = false } = {},
) {
  const owner = elements(context, slot).find(
    ({ el }) => el.contains(element) || (beside && element.parentElement?.contains(el)),
  );
  const shortcut = owner?.props.shortcut;
  return typeof shortcut === 'string' ? shortcut : undefined;
}

/**
 * A slot that shows a shortcut: its own, or the one it inherits. What it inherits is read off the part
 * only where that's needed, since the component may sleep.
 */
export const shortcutSlot = <State extends { apple: boolean }, Api>(
  slot: SlotMaker<State, Api>,
  inherited: (
    state: State,
    part: { readonly api: Api },
    element?: HTMLElement,
  ) => string | undefined,
) =>
  slot({
    props: { shortcut: 'string' },
    state: (state, part) => ({
      text: formatShortcut(part.props.shortcut ?? inherited(state, part) ?? '', state.apple),
    }),
    attrs: () => ({ 'aria-hidden': 'true', translate: 'no' }),
    bind(element, part) {
      const { store } = part;
      adoptPlatform(store);
      if (element.hasChildNodes()) return undefined;
      const write = () => {
        const state = store.get();
        const keys = part.props.shortcut ?? inherited(state, part, element) ?? '';
        const text = formatShortcut(keys, state.apple);
        if (element.textContent !== text) element.textContent = text;
      };
      write();
      const leave = store.subscribe(write);
      return () => {
        leave();
        element.textContent = '';
      };
    },
  });
