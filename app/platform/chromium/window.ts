/**
 * One window of Chromium with its page.
 *
 * Chromium tells little about its windows, and late. What the shell asks at once is answered from
 * the last known state, which is read again whenever the page notices a change.
 */
import type { Target } from '#app/platform/chromium/browser.ts';
import { PAGE_ORIGIN } from '#app/platform/chromium/page-server.ts';
import type { LayerWord, PageWord } from '#app/platform/chromium/page-side.ts';
import type { Session } from '#app/platform/chromium/pipe.ts';
import type { WindowBounds, WindowState } from '#app/platform/chromium/protocol.ts';
import {
  type Bounds,
  LoadAborted,
  type PlatformWindow,
  type WindowEvents,
  type WindowOptions,
} from '#app/platform/platform.ts';
import { createSignal, isHeld } from '#app/platform/signal.ts';

export const PAGE_NAMES = { send: 'tellShell', receive: 'hearShell' };

type Signals = {
  [Name in keyof WindowEvents]: ReturnType<typeof createSignal<WindowEvents[Name]>>;
};

/** What every window shares with the others. */
export type WindowHost = {
  /** Runs in each page before its own scripts. */
  pageScript(): string;
  answer(window: PlatformWindow, path: string, input: unknown): Promise<unknown>;
  combos(): string[];
  pressed(combo: string): void;
  /** Nothing: as the system has it. */
  colorScheme(): string | undefined;
  /**
   * Resolves once the pages' requests carry the token they should. A page that gets its answers
   * later than that can't ask the backend too early.
   */
  settled(): Promise<unknown>;
};

export type ChromiumWindow = ReturnType<typeof createWindow>;

const isOwn = (url: string) => URL.canParse(url) && new URL(url).origin === PAGE_ORIGIN;

function colorOf(hex: string) {
  const [r = 0, g = 0, b = 0, a = 255] = (hex.match(/[0-9a-f]{2}/gi) ?? []).map((pair) =>
    Number.parseInt(pair, 16),
  );
  return { r, g, b, a: a / 255 };
}

export function createWindow(options: WindowOptions, opening: Promise<Target>, host: WindowHost) {
  const signals: Signals = {
    close: createSignal(),
    closed: createSignal(),
    show: createSignal(),
    hide: createSignal(),
    minimize: createSignal(),
    restore: createSignal(),
    fullscreen: createSignal(),
    navigated: createSignal(),
    wanted: createSignal(),
    gone: createSignal(),
  };
  const { x = 0, y = 0, width, height } = options;
  let bounds: Bounds = { x, y, width, height };
  let state: WindowState = 'normal';
  /** What a minimised window comes back as. */
  let restored: 'normal' | 'maximized' = 'normal';
  let hidden = false;
  let focused = true;
  let closed = false;
  let background = options.backgroundColor;

  let target: Target | undefined;
  let windowId = 0;
  let orders = 0;
  let address = '';
  /** The page's own scripts run in this context; frames inside the page have others. */
  let context: number | undefined;
  /** Where the page is going, until it is there or stays. */
  let going: string | undefined;
  let load: { resolve(): void; reject(error: Error): void } | undefined;

  // ── The window's frame ─────────────────────────────────────────────────────

  function order(next: WindowBounds) {
    orders++;
    if (next.windowState) state = next.windowState;
    if (windowId) target?.browser.tell('Browser.setWindowBounds', { windowId, bounds: next });
  }

  /** Reads how the window stands, and tells what has changed. */
  async function look() {
    if (!target) return;
    const begun = orders;
    const found = await target.browser.send('Browser.getWindowForTarget', { targetId: target.id });
    windowId = found.windowId;
    // Something was ordered meanwhile: this is how it stood before.
    if (begun !== orders || closed) return;

    const { left, top, width, height, windowState } = found.bounds;
    if (windowState === 'normal') bounds = { x: left, y: top, width, height };
    const before = state;
    state = windowState;
    if (state === 'normal' || state === 'maximized') restored = state;
    if (before === state) return;
    if (state === 'minimized') signals.minimize.emit(undefined);
    if (before === 'minimized') {
      if (hidden) {
        hidden = false;
        signals.show.emit(undefined);
      } else signals.restore.emit(undefined);
    }
    if (state === 'fullscreen') signals.fullscreen.emit(true);
    if (before === 'fullscreen') signals.fullscreen.emit(false);
  }
  const lookAgain = () => void look().catch(() => {});

  async function place({ browser, id }: Target) {
    const found = await browser.send('Browser.getWindowForTarget', { targetId: id });
    windowId = found.windowId;
    // Chromium opens it as the person left the last one; only a normal window can be placed.
    if (found.bounds.windowState !== 'normal') {
      browser.tell('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    }
    browser.tell('Browser.setWindowBounds', {
      windowId,
      bounds: { left: options.x, top: options.y, width, height },
    });
    if (state !== 'normal') {
      browser.tell('Browser.setWindowBounds', { windowId, bounds: { windowState: state } });
    }
  }

  // ── The page ───────────────────────────────────────────────────────────────

  function tell(word: LayerWord) {
    if (context === undefined) return;
    target?.session.tell('Runtime.evaluate', {
      contextId: context,
      expression: `${PAGE_NAMES.receive}(${JSON.stringify(word)})`,
    });
  }

  async function answer({ id, path, input }: PageWord & { kind: 'call' }) {
    const asking = context;
    const word: LayerWord = await host.answer(window, path, input).then(
      (value) => ({ kind: 'answer', id, value }),
      (error) => ({
        kind: 'answer',
        id,
        error: error instanceof Error ? error.message : `${error}`,
      }),
    );
    await host.settled();
    // A page that was loaded meanwhile never asked.
    if (asking === context) tell(word);
  }

  function hear(word: PageWord) {
    if (word.kind === 'call') answer(word);
    else if (word.kind === 'keys') host.pressed(word.combo);
    else {
      focused = word.focused;
      lookAgain();
    }
  }

  /** Whether the page may go there; elsewhere than in the app, only the shell is told. */
  function mayGo(url: string) {
    going = undefined;
    if (isOwn(url)) return true;
    signals.wanted.emit({ url, newWindow: false });
    return false;
  }

  async function tellHistory({ session }: Target) {
    const { currentIndex, entries } = await session.send('Page.getNavigationHistory');
    signals.navigated.emit({
      canGoBack: currentIndex > 0,
      canGoForward: currentIndex < entries.length - 1,
    });
  }

  async function step(by: 1 | -1) {
    const { currentIndex = 0, entries = [] } =
      (await target?.session.send('Page.getNavigationHistory')) ?? {};
    const entry = entries[currentIndex + by];
    if (entry) target?.session.tell('Page.navigateToHistoryEntry', { entryId: entry.id });
  }

  function arrived(at: Target, url: string) {
    address = url;
    going = undefined;
    tellHistory(at).catch(() => {});
  }

  function endLoad(error?: Error) {
    if (error) load?.reject(error);
    else load?.resolve();
    load = undefined;
  }

  function listen(at: Target) {
    const { session, id } = at;
    session.on('Runtime.executionContextCreated', ({ context: { id: next, origin, auxData } }) => {
      if (auxData.frameId !== id || !auxData.isDefault || origin !== PAGE_ORIGIN) return;
      context = next;
      tell({ kind: 'combos', combos: host.combos() });
      // A page that nobody has touched yet would close without being asked.
      session.tell('Runtime.evaluate', { contextId: next, expression: '0', userGesture: true });
    });
    session.on('Runtime.executionContextsCleared', () => {
      context = undefined;
    });
    session.on('Runtime.bindingCalled', ({ executionContextId, payload }) => {
      if (executionContextId === context) hear(JSON.parse(payload));
    });

    session.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
      if (frameId === id && disposition === 'currentTab') going = url;
    });
    session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
      if (frameId === id) going = url;
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      if (frame.unreachableUrl) endLoad(new Error(`${frame.unreachableUrl} can't be loaded`));
      else arrived(at, frame.url + (frame.urlFragment ?? ''));
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === id) arrived(at, url);
    });
    session.on('Page.loadEventFired', () => endLoad());
    session.on('Fetch.requestPaused', ({ requestId, frameId, request }) => {
      if (frameId !== id || mayGo(request.url))
        session.tell('Fetch.continueRequest', { requestId });
      else session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    });
    session.on('Page.windowOpen', ({ url }) => signals.wanted.emit({ url, newWindow: true }));
    session.on('Page.javascriptDialogOpening', ({ type, hasBrowserHandler }) => {
      if (type !== 'beforeunload') {
        // The person answers it, where there is a window to answer in.
        if (!hasBrowserHandler) session.tell('Page.handleJavaScriptDialog', { accept: true });
        return;
      }
      const isClosing = going === undefined;
      const accept = going !== undefined && mayGo(going);
      session.tell('Page.handleJavaScriptDialog', { accept });
      if (isClosing) window.close();
    });
    session.on('Inspector.targetCrashed', () => {
      context = undefined;
      signals.gone.emit({ reason: 'crashed' });
    });
    at.onGone(end);
  }

  function applyLook(session: Session) {
    const value = host.colorScheme() ?? '';
    const features = [{ name: 'prefers-color-scheme', value }];
    session.tell('Emulation.setEmulatedMedia', { features });
    if (background) {
      session.tell('Emulation.setDefaultBackgroundColorOverride', { color: colorOf(background) });
    }
  }

  function end() {
    if (closed) return;
    closed = true;
    context = undefined;
    endLoad(new LoadAborted(address));
    signals.closed.emit(undefined);
  }

  /** All of this stands before the window gets its first page. */
  const prepared = opening.then(async (at) => {
    target = at;
    if (closed) return at.browser.tell('Target.closeTarget', { targetId: at.id });
    const { session } = at;
    listen(at);
    session.tell('Page.enable');
    session.tell('Runtime.enable');
    session.tell('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
    applyLook(session);
    session.tell('Runtime.runIfWaitingForDebugger');
    place(at).catch(() => {});
    await Promise.all([
      session.send('Runtime.addBinding', { name: PAGE_NAMES.send }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: host.pageScript() }),
    ]);
  });
  // Whoever loads a page hears of it.
  prepared.catch(() => {});

  const window = {
    async load(url: string) {
      await prepared;
      if (closed || !target) throw new LoadAborted(url);
      endLoad(new LoadAborted(address));
      const loaded = new Promise<void>((resolve, reject) => {
        load = { resolve, reject };
      });
      const { errorText, loaderId } = await target.session.send('Page.navigate', { url });
      if (errorText === 'net::ERR_ABORTED') endLoad(new LoadAborted(url));
      else if (errorText) endLoad(new Error(`${url} can't be loaded: ${errorText}`));
      // The same page at another place within itself.
      else if (!loaderId) endLoad();
      return loaded;
    },
    reload: () => target?.session.tell('Page.reload'),
    address: () => address,
    goBack: () => void step(-1).catch(() => {}),
    goForward: () => void step(1).catch(() => {}),

    show() {
      if (closed) return;
      const before = state;
      if (before === 'minimized') order({ windowState: restored });
      target?.session.tell('Page.bringToFront');
      focused = true;
      if (hidden) {
        hidden = false;
        signals.show.emit(undefined);
      } else if (before === 'minimized') signals.restore.emit(undefined);
    },
    /** A window can't be taken off the screen altogether. */
    hide() {
      if (closed || hidden) return;
      hidden = true;
      focused = false;
      order({ windowState: 'minimized' });
      signals.hide.emit(undefined);
    },
    maximize() {
      restored = 'maximized';
      order({ windowState: 'maximized' });
    },
    async close() {
      // The shell keeps the bounds of a window that closes, so they have to be the latest.
      await look().catch(() => {});
      if (!closed && !isHeld(signals.close.emit)) window.destroy();
    },
    destroy() {
      target?.browser.tell('Target.closeTarget', { targetId: target.id });
      end();
    },

    closed: () => closed,
    visible: () => !closed && !hidden,
    minimized: () => state === 'minimized' && !hidden,
    maximized: () => (state === 'minimized' ? restored : state) === 'maximized',
    focused: () => !closed && focused,
    fullscreen: () => state === 'fullscreen',
    normalBounds: () => bounds,

    setBackground(color: string) {
      background = color;
      if (target) applyLook(target.session);
    },
    /** The system draws the title bar. */
    setTitleBarOverlay() {},

    push: (channel: string, ...values: unknown[]) => tell({ kind: 'push', channel, values }),
    on: <Name extends keyof WindowEvents>(
      event: Name,
      listener: (value: WindowEvents[Name]) => void,
    ) => signals[event].listen(listener),

    // What the layer itself does with it.

    tellCombos: () => tell({ kind: 'combos', combos: host.combos() }),
    applyColorScheme: () => target && applyLook(target.session),
    session: () => target?.session,
  } satisfies PlatformWindow & Record<string, unknown>;
  return window;
}
