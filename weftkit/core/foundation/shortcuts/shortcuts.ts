/**
 * The keyboard shortcuts of the whole page.
 *
 * Of those that match a key press, the one on the topmost popup runs, and beneath a modal popup none
 * does.
 */
import { isComposing, on } from '#weftkit/core/foundation/kernel/events.ts';
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import {
  ariaKeyshortcuts,
  formatShortcut,
  hasCommandModifier,
  matchesShortcut,
} from '#weftkit/core/foundation/platform/shortcut-text.ts';
import { inPopupElement } from '#weftkit/core/foundation/popups/display/popup-elements.ts';
import { activeLayers, inPersistentLayer } from '#weftkit/core/foundation/popups/layers/layers.ts';

export type ShortcutOptions = {
  /** Runs only while the scope of this name is on. */
  readonly scope?: string | undefined;
  readonly when?: (() => boolean) | undefined;
  /** An element of the component that it belongs to, which tells on which popup it lies. */
  readonly layer?: Element | (() => Element | undefined) | undefined;
  /** Runs also while somebody types, whatever its keys. */
  readonly allowInInput?: boolean | undefined;
  /** Runs again while the keys are held. */
  readonly repeat?: boolean | undefined;
  readonly description?: string | undefined;
};

/** Keys as a text such as "mod+k"; without keys, the shortcut rests. */
type ShortcutKeys = string | undefined | (() => string | undefined);

/** With `pass`, the next one that has the same keys runs, too. */
type ShortcutHandler = (event: KeyboardEvent, pass: () => void) => void;

type ShortcutEntry = {
  readonly keys: ShortcutKeys;
  readonly handler: ShortcutHandler;
  readonly options: ShortcutOptions;
};

export function createShortcuts() {
  const entries = new Set<ShortcutEntry>();
  const scopes = new Set<string>();
  let stop = () => {};

  const isRunnable = ({ options: { scope, when } }: ShortcutEntry) =>
    (scope === undefined || scopes.has(scope)) && when?.() !== false;

  const onKeydown = (event: KeyboardEvent) => {
    if (event.defaultPrevented || isComposing(event)) return;
    const typing = isTypingIn(event.composedPath()[0]);
    const found: { entry: ShortcutEntry; order: number }[] = [];
    for (const entry of entries) {
      const keys = keysOf(entry);
      if (!keys || !matchesShortcut(event, keys)) continue;
      const { repeat, allowInInput } = entry.options;
      if (event.repeat && !repeat) continue;
      if (typing && !allowInInput && !hasCommandModifier(keys)) continue;
      const order = isRunnable(entry) ? shortcutOrder(entry) : undefined;
      if (order !== undefined) found.push({ entry, order });
    }
    if (!found.length) return;
    event.preventDefault();
    // Of those that lie equally high, the newest comes first.
    found.sort((one, other) => (one.order === other.order ? 0 : one.order - other.order));
    const run = () => found.pop()?.entry.handler(event, run);
    run();
  };

  return {
    /** Gives what takes the shortcut out again. */
    register(keys: ShortcutKeys, handler: ShortcutHandler, options: ShortcutOptions = {}) {
      const entry = { keys, handler, options };
      if (!entries.size) stop = on(document, 'keydown', onKeydown);
      entries.add(entry);
      return () => {
        if (entries.delete(entry) && !entries.size) stop();
      };
    },
    /** What would run now if its keys were pressed, the oldest first. */
    list: () =>
      [...entries].flatMap((entry) => {
        const keys = keysOf(entry);
        if (!keys || !isRunnable(entry) || shortcutOrder(entry) === undefined) return [];
        const { description, scope } = entry.options;
        const texts = { hint: formatShortcut(keys), ariaKeyshortcuts: ariaKeyshortcuts(keys) };
        return [{ keys, ...texts, description, scope }];
      }),
    setScope(name: string, on: boolean) {
      if (on) scopes.add(name);
      else scopes.delete(name);
    },
    isScopeActive: (name: string) => scopes.has(name),
    destroy() {
      entries.clear();
      stop();
    },
  };
}

/** Shared by every copy of the kit, so that one key press runs one shortcut. */
export const shortcuts = pageWide('weftkit.shortcuts@1', createShortcuts);

/** How far up a shortcut lies; nothing while it can't run. */
function shortcutOrder({ options: { layer } }: ShortcutEntry): number | undefined {
  const order = layer === undefined ? 0 : orderOf(typeof layer === 'function' ? layer() : layer);
  const blocking = activeLayers().findLast((open) => open.blocking)?.order ?? 0;
  return order !== undefined && order >= blocking ? order : undefined;
}

function orderOf(element: Element | undefined) {
  if (!element?.isConnected) return undefined;
  if (inPersistentLayer(element)) return Number.POSITIVE_INFINITY;
  // Its trigger belongs to a popup, too, but lies beneath it.
  const around = activeLayers().findLast(({ el }) => composedContains(el, element));
  if (around) return around.order;
  // A popup that is closed keeps its shortcuts to itself.
  return inPopupElement(element) ? undefined : 0;
}

const keysOf = ({ keys }: ShortcutEntry) => (typeof keys === 'function' ? keys() : keys);
