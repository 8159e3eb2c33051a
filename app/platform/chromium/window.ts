/** One window of Chromium with its page. */
import { setTimeout as wait } from 'node:timers/promises';
import { leavePage } from '#app/leaving-page.ts';
import type { Target } from '#app/platform/chromium/browser.ts';
import { createPageLink } from '#app/platform/chromium/page-link.ts';
import { PAGE_ORIGIN } from '#app/platform/chromium/page-server.ts';
import type { Combos, PageWord } from '#app/platform/chromium/page-side.ts';
import { createWindowFrame } from '#app/platform/chromium/window-frame.ts';
import { LoadAborted, type PlatformWindow, type WindowOptions } from '#app/platform/platform.ts';
import { createWindowSignals } from '#app/platform/window-signals.ts';
import { isHeld } from '#common/signal.ts';

/** What every window shares with the others. */
export type WindowHost = {
  /** A page of the app has begun to load. */
  begun(): void;
  /** Chromium ended by itself while the person had the window before them. */
  lost(): void;
  answer(window: PlatformWindow, path: string, input: unknown): Promise<unknown>;
  /**
   * Resolves once the pages' requests carry the token they should. A page that gets its answers
   * later than that can't ask the backend too early.
   */
  settled(): Promise<unknown>;
  combos(): Combos;
  pressed(combo: string): void;
  /** For how long nobody has touched the computer; 0 when they are back. */
  away(ms: number): void;
  /** Nothing: as the system has it. */
  colorScheme(): string | undefined;
};

export type ChromiumWindow = ReturnType<typeof createWindow>;

/** A page that says nothing for this long is closed without its last words. */
const LAST_WORDS_MS = 5_000;
/** The same for a backend that doesn't answer those that the page still sends. */
const LAST_REQUESTS_MS = 2_000;

const isOwn = (url: string) => URL.canParse(url) && new URL(url).origin === PAGE_ORIGIN;
const pageOf = (url: string) => url.split(/[?#]/)[0];

function colorOf(hex: string) {
  const [r = 0, g = 0, b = 0, a = 255] = (hex.match(/[0-9a-f]{2}/gi) ?? []).map((pair) =>
    Number.parseInt(pair, 16),
  );
  return { r, g, b, a: a / 255 };
}

/** A window of Chromium that has no page yet. */
export type Opening = Target & {
  /** Once it resolves, the next page begins with the layer's own script. */
  prepared: Promise<void>;
  /** Sends it on to its first page; false when it has to be told in the usual way. */
  lead(url: string): boolean;
};

export function createWindow(options: WindowOptions, opening: Promise<Opening>, host: WindowHost) {
  const { signals, on } = createWindowSignals();
  const frame = createWindowFrame(options, {
    show: () => signals.show.emit(undefined),
    hide: () => signals.hide.emit(undefined),
    minimize: () => signals.minimize.emit(undefined),
    restore: () => signals.restore.emit(undefined),
    fullscreen: signals.fullscreen.emit,
  });
  const link = createPageLink({
    begun() {
      window.tellCombos();
      host.begun();
    },
    heard: hear,
  });

  let target: Opening | undefined;
  let closed = false;
  let focused = true;
  let background = options.backgroundColor;
  let address = '';
  /** The page that the shell wants in it. */
  let home: string | undefined;
  /** Where the page is going, until it is there or stays. */
  let going: string | undefined;
  let load: { resolve(): void; reject(error: Error): void } | undefined;

  function setFocus(on: boolean) {
    if (focused === on) return;
    focused = on;
    signals.focus.emit(on);
  }

  function hear(word: PageWord) {
    if (word.kind === 'call') answer(word);
    else if (word.kind === 'keys') host.pressed(word.combo);
    else if (word.kind === 'away') host.away(word.ms);
    else {
      setFocus(word.focused);
      frame.look().catch(() => {});
    }
  }

  async function answer({ id, path, input }: PageWord & { kind: 'call' }) {
    const page = link.page();
    const said = await host.answer(window, path, input).then(
      (value) => ({ value }),
      (error) => ({ error: error instanceof Error ? error.message : `${error}` }),
    );
    await host.settled();
    // A page that was loaded meanwhile never asked.
    if (page === link.page()) link.tell({ kind: 'answer', id, ...said });
  }

  /** Whether the page may go there; elsewhere than in the app, only the shell is told. */
  function mayGo(url: string) {
    going = undefined;
    if (pageOf(url) === home) return true;
    // Any other address of its host leads to nothing, and would leave the person there.
    if (!isOwn(url)) signals.wanted.emit({ url, newWindow: false });
    return false;
  }

  async function arrive({ session }: Target, url: string) {
    address = url;
    going = undefined;
    const { currentIndex, entries } = await session.send('Page.getNavigationHistory');
    signals.navigated.emit({
      canGoBack: currentIndex > 0,
      canGoForward: currentIndex < entries.length - 1,
    });
  }

  async function step(by: 1 | -1) {
    const history = await target?.session.send('Page.getNavigationHistory');
    const entry = history?.entries[history.currentIndex + by];
    if (entry) target?.session.tell('Page.navigateToHistoryEntry', { entryId: entry.id });
  }

  function endLoad(error?: Error) {
    if (error) load?.reject(error);
    else load?.resolve();
    load = undefined;
  }

  function listen(at: Target) {
    const { session, id } = at;
    session.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
      if (frameId === id && disposition === 'currentTab') going = url;
    });
    session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
      if (frameId === id) going = url;
    });
    session.on(
      'Page.frameNavigated',
      ({ frame: { parentId, unreachableUrl, url, urlFragment } }) => {
        if (parentId) return;
        // Calls ring and messages sound before anybody has pressed anything.
        session.tell('Runtime.evaluate', { expression: '0', userGesture: true });
        if (unreachableUrl) endLoad(new Error(`${unreachableUrl} can't be loaded`));
        else arrive(at, url + (urlFragment ?? '')).catch(() => {});
      },
    );
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === id) arrive(at, url).catch(() => {});
    });
    session.on('Page.loadEventFired', () => endLoad());

    session.on('Fetch.requestPaused', ({ requestId, frameId, request: { url, urlFragment } }) => {
      const stays = frameId === id && !mayGo(url + (urlFragment ?? ''));
      if (stays) session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      else session.tell('Fetch.continueRequest', { requestId });
    });
    const wantWindow = (url: string) => {
      // There is one window for the app's own places, which all stand in this page. Any other address
      // of its host leads to nothing, and would leave the person there.
      if (pageOf(url) === pageOf(address)) session.tell('Page.navigate', { url });
      else signals.wanted.emit({ url, newWindow: true });
    };
    session.on('Page.windowOpen', ({ url }) => wantWindow(url));
    at.onAsideWants(wantWindow);
    session.on('Page.javascriptDialogOpening', ({ type, hasBrowserHandler }) => {
      if (type === 'beforeunload') {
        // Pages are asked before they close, and also before they go somewhere. Whether they may is
        // decided once the next page is asked for, as all pages of the web are.
        const isClosing = going === undefined;
        const accept = going !== undefined && /^https?:/.test(going);
        if (!accept) going = undefined;
        // Answered while the window is minimised, the question never goes away, and whoever opens the
        // window again can press nothing in it.
        if (isClosing) frame.show();
        session.tell('Page.handleJavaScriptDialog', { accept });
        if (isClosing) window.close();
      } else if (!hasBrowserHandler) {
        // Without a window there is nobody to answer it.
        session.tell('Page.handleJavaScriptDialog', { accept: true });
      }
    });
    session.on('Inspector.targetCrashed', () => signals.gone.emit({ reason: 'crashed' }));
    at.onGone((all) => {
      const wasThere = window.visible();
      end();
      if (all && wasThere) host.lost();
    });
  }

  function end() {
    if (closed) return;
    closed = true;
    endLoad(new LoadAborted(address));
    signals.closed.emit(undefined);
  }

  /** Chromium closes a busy page before it has heard of its end, and so before it keeps what was typed. */
  function hearLastWords() {
    const expression = `(${leavePage})(${LAST_REQUESTS_MS})`;
    const said = target?.session
      .send('Runtime.evaluate', { expression, awaitPromise: true })
      .catch(() => {});
    return Promise.race([said, wait(LAST_WORDS_MS, undefined, { ref: false })]);
  }

  const opened = opening.then((at) => {
    target = at;
    if (closed) return at.browser.tell('Target.closeTarget', { targetId: at.id });
    link.attach(at);
    listen(at);
    window.applyLook();
    frame.attach(at).catch(() => {});
    return at.prepared;
  });
  // Whoever loads a page hears of it.
  opened.catch(() => {});

  const window = {
    async load(url: string) {
      await opened;
      if (closed || !target) throw new LoadAborted(url);
      endLoad(new LoadAborted(address));
      home = pageOf(url);
      const loaded = new Promise<void>((resolve, reject) => {
        load = { resolve, reject };
      });
      // It may break off before Chromium has answered below.
      loaded.catch(() => {});
      if (target.lead(url)) return loaded;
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
      frame.show();
      target?.session.tell('Page.bringToFront');
      setFocus(true);
    },
    hide() {
      if (closed) return;
      setFocus(false);
      frame.hide();
    },
    maximize: frame.maximize,
    async close() {
      // The shell keeps the bounds of a window that closes, so they have to be the latest.
      await frame.look().catch(() => {});
      if (closed || isHeld(signals.close.emit)) return;
      await hearLastWords();
      window.destroy();
    },
    destroy() {
      target?.browser.tell('Target.closeTarget', { targetId: target.id });
      end();
    },

    closed: () => closed,
    visible: () => !closed && frame.visible(),
    minimized: frame.minimized,
    maximized: frame.maximized,
    focused: () => !closed && focused,
    fullscreen: frame.fullscreen,
    normalBounds: frame.normalBounds,

    setBackground(color: string) {
      background = color;
      window.applyLook();
    },
    /** The system draws the title bar. */
    setTitleBarOverlay() {},

    push: (channel: string, ...values: unknown[]) => link.tell({ kind: 'push', channel, values }),
    on,

    // What the layer itself does with it.

    tellCombos: () => link.tell({ kind: 'combos', ...host.combos() }),
    applyLook() {
      const features = [{ name: 'prefers-color-scheme', value: host.colorScheme() ?? '' }];
      target?.session.tell('Emulation.setEmulatedMedia', { features });
      if (!background) return;
      const color = colorOf(background);
      target?.session.tell('Emulation.setDefaultBackgroundColorOverride', { color });
    },
    /** Shows a text in the page, for the person to put away. */
    alert(text: string) {
      const expression = `alert(${JSON.stringify(text)})`;
      target?.session.tell('Runtime.evaluate', { expression });
    },
  } satisfies PlatformWindow & Record<string, unknown>;
  return window;
}
