/**
 * The layer's half in the page. It travels there as text and runs before the page's own scripts,
 * in the window's top frame alone; it sees nothing but its arguments and the page's globals.
 */
import type { PageTransport } from '#app/platform/platform.ts';

/** What the page tells the layer. */
export type PageWord =
  | { kind: 'call'; id: number; path: string; input?: unknown }
  /** One of the application menu's accelerators was pressed. */
  | { kind: 'keys'; combo: string }
  /** The window may have moved, gone out of sight, come back, got or lost the focus. */
  | { kind: 'changed'; focused: boolean }
  /** For how long nobody has touched the computer: told when they leave, and 0 when they return. */
  | { kind: 'away'; ms: number };

/** What the layer tells the page. */
export type LayerWord =
  | { kind: 'answer'; id: number; value?: unknown; error?: string }
  | { kind: 'push'; channel: string; values: unknown[] }
  | ({ kind: 'combos' } & Combos);

/** The key combinations that the layer hears. */
export type Combos = {
  /** By what they type. */
  typed: string[];
  /** By the places of their keys on the keyboard, as people record them for their calls. */
  placed: string[];
};

export type PageNames = {
  /** The global function by which the page speaks, which the browser puts there. */
  send: string;
  /** The global function by which it hears. */
  receive: string;
};

/** Not yet among the types of the web. */
declare class IdleDetector extends EventTarget {
  readonly userState: 'active' | 'idle' | null;
  readonly screenState: 'locked' | 'unlocked' | null;
  start(options: { threshold: number }): Promise<void>;
}

/** Gives the transport on which the app's own globals are built. */
export function startPageSide(names: PageNames, browserKeys: string[]): PageTransport {
  // Shorter than any absence that counts, and long enough not to notice every pause in somebody's work.
  const AWAY_MS = 240_000;
  // Whoever locks the screen has left at once, and for as long as that lasts.
  const LOCKED_MS = 86_400_000;

  const globals = globalThis as unknown as Record<string, (text: string) => void>;
  const send = (word: PageWord) => globals[names.send]?.(JSON.stringify(word));

  const asked = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Set<{ channel: string; hear(...values: unknown[]): void }>();
  let combos: Combos = { typed: [], placed: [] };
  let lastId = 0;

  Object.defineProperty(globalThis, names.receive, {
    value(word: LayerWord) {
      if (word.kind === 'combos') {
        combos = word;
      } else if (word.kind === 'push') {
        for (const { channel, hear } of [...listeners]) {
          if (channel === word.channel) hear(...word.values);
        }
      } else {
        const call = asked.get(word.id);
        asked.delete(word.id);
        if (word.error === undefined) call?.resolve(word.value);
        else call?.reject(new Error(word.error));
      }
    },
  });

  function hearKeys(event: KeyboardEvent) {
    if (event.defaultPrevented || event.isComposing) return;
    const { key, code, metaKey, ctrlKey, altKey, shiftKey } = event;
    const mods = [metaKey && 'meta', ctrlKey && 'ctrl', altKey && 'alt', shiftKey && 'shift'];
    const comboOf = (last: string) => [...mods, last].filter(Boolean).join('+');

    const placed = comboOf(code);
    let typed = placed;
    // French keyboards have their A where others have the Q that ends the program, and their comma
    // where others have the M. Other alphabets have no such letters, and there the place counts.
    if (/^[a-z]$/i.test(key)) typed = comboOf(`Key${key.toUpperCase()}`);
    else if (key === ',') typed = comboOf('Comma');
    if (combos.placed.includes(placed)) send({ kind: 'keys', combo: placed });
    else if (combos.typed.includes(typed)) send({ kind: 'keys', combo: typed });
    else if (!browserKeys.includes(typed)) return;
    event.preventDefault();
  }
  // Moved to the end for each key, so that what the page does with it comes first.
  addEventListener(
    'keydown',
    () => {
      removeEventListener('keydown', hearKeys);
      addEventListener('keydown', hearKeys);
    },
    { capture: true },
  );

  // The browser's own menu is for words and pictures. Elsewhere it offers to print the app, or to go back.
  addEventListener('contextmenu', (event) => {
    const [target] = event.composedPath();
    const isOwn =
      target instanceof Element &&
      target.closest('input, textarea, img, [contenteditable]:not([contenteditable="false"])');
    if (!isOwn && getSelection()?.isCollapsed !== false) event.preventDefault();
  });

  // Has the browser ask before the window closes, and the layer answers. It asks for a reload too.
  addEventListener('beforeunload', (event) => event.preventDefault());

  const changed = () => send({ kind: 'changed', focused: document.hasFocus() });
  for (const event of ['load', 'resize', 'focus', 'blur']) addEventListener(event, changed);
  document.addEventListener('visibilitychange', changed);
  // No event tells of a window that was moved, but the pointer has been outside meanwhile.
  addEventListener('pointerover', (event) => {
    if (!event.relatedTarget) changed();
  });

  // An extension can hear it too, but then the browser looks every second.
  const detector = new IdleDetector();
  detector.addEventListener('change', () => {
    const { userState, screenState } = detector;
    const isLocked = screenState === 'locked';
    send({ kind: 'away', ms: isLocked ? LOCKED_MS : userState === 'idle' ? AWAY_MS : 0 });
  });
  // Where the system doesn't tell, it's the page's own quiet that counts.
  detector.start({ threshold: AWAY_MS }).catch(() => send({ kind: 'away', ms: LOCKED_MS }));

  return {
    call: (path, input) =>
      new Promise((resolve, reject) => {
        asked.set(++lastId, { resolve, reject });
        send({ kind: 'call', id: lastId, path, input });
      }),
    listen(channel, hear) {
      const listener = { channel, hear };
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
