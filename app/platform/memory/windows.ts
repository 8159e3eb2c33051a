/*
 * Keeps windows and their pages as plain state, with no screen and no browser. Each window holds
 * its own history and flags and emits signals as they change, while the list of open windows and
 * the function that answers page calls are shared by all of them. A page's call goes through its
 * window to the listener given to `onCall`, and pushes from the shell are collected in the window
 * for a test to read.
 */
import {
  type Bounds,
  LoadAborted,
  type PlatformPages,
  type PlatformWindow,
  type PlatformWindows,
  type ScreenSource,
  type WindowEvents,
  type WindowOptions,
} from '#app/platform/platform.ts';
import { createWindowSignals } from '#app/platform/window-signals.ts';
import { isHeld } from '#common/signal.ts';

export type MemoryWindow = ReturnType<typeof createWindow>;

/** What crosses between page and shell is copied, as it is on a real desktop. */
const copy = (value: unknown): unknown =>
  value === undefined ? undefined : JSON.parse(JSON.stringify(value));

type PageHost = {
  answer(window: PlatformWindow, path: string, input: unknown): Promise<unknown>;
  forget(window: MemoryWindow): void;
};

function createWindow(options: WindowOptions, host: PageHost) {
  const { signals, on } = createWindowSignals();
  const state = {
    closed: false,
    visible: true,
    minimized: false,
    maximized: false,
    focused: true,
  };
  let bounds: Bounds = { x: 0, y: 0, ...options };
  let history: string[] = [];
  // An index into `history`; -1 means that nothing was loaded yet, and the first load makes it 0.
  let place = -1;

  function arrive() {
    // With two addresses and `place` at 1, going back is possible and going forward is not.
    signals.navigated.emit({ canGoBack: place > 0, canGoForward: place < history.length - 1 });
  }

  function go(steps: number) {
    // A step past either end finds no address and changes nothing, so no signal is sent.
    if (!history[place + steps]) return;
    place += steps;
    arrive();
  }

  const window = {
    options,
    /** What reached the page since it was loaded: the channel, then the values. */
    pushes: [] as [channel: string, ...values: unknown[]][],
    alive: false,
    loads: 0,
    background: options.backgroundColor,
    overlay: options.titleBarOverlay,

    async load(url: string) {
      if (state.closed) throw new LoadAborted(url);
      // A new address drops whatever lay ahead: from a, b, c with `place` at 0, loading d leaves
      // a, d and `place` at 1.
      history = [...history.slice(0, place + 1), url];
      place++;
      // The page is alive and its old pushes are gone before `navigated` is emitted, so what a
      // listener pushes in answer is kept.
      window.reload();
      arrive();
    },
    reload() {
      if (state.closed) return;
      window.loads++;
      window.pushes = [];
      window.alive = true;
    },
    address: () => history[place] ?? '',
    goBack: () => go(-1),
    goForward: () => go(1),

    show() {
      if (state.closed) return;
      // A minimized window that is also hidden emits `restore` first and `show` after it.
      window.restore();
      state.focused = true;
      if (state.visible) return;
      state.visible = true;
      signals.show.emit(undefined);
    },
    hide() {
      if (state.closed || !state.visible) return;
      state.visible = false;
      state.focused = false;
      signals.hide.emit(undefined);
    },
    maximize() {
      state.maximized = true;
    },
    close() {
      // A listener can hold the closing and keep the window open; `destroy` asks nobody.
      if (!state.closed && !isHeld(signals.close.emit)) window.destroy();
    },
    destroy() {
      // Must run only once per window: a second `forget` would find no index, and `splice(-1, 1)`
      // would take the newest window out of the list.
      if (state.closed) return;
      Object.assign(state, { closed: true, visible: false, focused: false });
      window.alive = false;
      // The window leaves the list before `closed` is emitted, so a listener that counts the open
      // windows no longer finds this one.
      host.forget(window);
      signals.closed.emit(undefined);
    },

    closed: () => state.closed,
    visible: () => state.visible,
    minimized: () => state.minimized,
    maximized: () => state.maximized,
    focused: () => state.focused,
    fullscreen: () => false,
    normalBounds: () => bounds,

    setBackground(color: string) {
      window.background = color;
    },
    setTitleBarOverlay(overlay: NonNullable<WindowOptions['titleBarOverlay']>) {
      window.overlay = overlay;
    },
    push(channel: string, ...values: unknown[]) {
      // Whatever is sent before the first load, after a crash or after the end is lost.
      if (window.alive) window.pushes.push([channel, ...values.map(copy)]);
    },
    on,

    // What a person or the page does.

    /** Calls the shell as the page would. */
    call: async (path: string, input?: unknown) =>
      copy(await host.answer(window, path, copy(input))),
    /** The page moves within itself. */
    navigate(url: string) {
      // Changes the history as `load` does, but the page lives on: its pushes stay and `loads`
      // doesn't grow.
      history = [...history.slice(0, place + 1), url];
      place++;
      arrive();
    },
    want(url: string, newWindow: boolean) {
      signals.wanted.emit({ url, newWindow });
    },
    crash(reason: WindowEvents['gone']['reason'] = 'crashed') {
      // The window itself stays open, and `reload` brings the page back.
      window.alive = false;
      signals.gone.emit({ reason });
    },
    move(to: Partial<Bounds>) {
      bounds = { ...bounds, ...to };
    },
    minimize() {
      if (state.minimized) return;
      state.minimized = true;
      state.focused = false;
      signals.minimize.emit(undefined);
    },
    restore() {
      if (!state.minimized) return;
      Object.assign(state, { minimized: false, focused: true });
      signals.restore.emit(undefined);
    },
    /** Another program's window comes to the front, or ours does. */
    focus(on: boolean) {
      state.focused = on;
      signals.focus.emit(on);
    },
  } satisfies PlatformWindow & Record<string, unknown>;
  return window;
}

/** Windows without a screen, and pages without scripts: a test does what they would. */
export function createWindows() {
  const open: MemoryWindow[] = [];
  // Until `onCall` sets a listener, each call from a page rejects.
  let answer: PageHost['answer'] = async () => {
    throw new Error('Nobody answers the pages yet');
  };

  const windows = {
    /** The windows that are open, oldest first. */
    open,
    areas: [{ x: 0, y: 0, width: 1920, height: 1080 }] as Bounds[],
    workAreas: (): Bounds[] => windows.areas,
    create(options: WindowOptions) {
      const window = createWindow(options, {
        // Looks up `answer` at the time of the call, so windows created before `onCall` reach the
        // new listener too.
        answer: (...call) => answer(...call),
        forget: (gone) => open.splice(open.indexOf(gone), 1),
      });
      open.push(window);
      return window;
    },
  } satisfies PlatformWindows & Record<string, unknown>;

  const pages = {
    origin: 'http://plenora.localhost',
    served: undefined as { folder: string; headers: Record<string, string> } | undefined,
    /** The bearer token of each address that has one. */
    bearers: new Map<string, string>(),
    // Everything is refused until the shell sets its own rule through `onPermission`.
    allows: (_permission: string, _origin: string): boolean => false,
    pickScreen: async (_origin: string): Promise<ScreenSource | undefined> => undefined,

    async serve(folder: string, headers: Record<string, string>) {
      pages.served = { folder, headers };
    },
    /** A test calls the shell itself, and reads what was pushed. */
    expose() {},
    onCall(listener: PageHost['answer']) {
      answer = listener;
    },
    onPermission(allow: (permission: string, origin: string) => boolean) {
      pages.allows = allow;
    },
    onScreenCapture(pick: (origin: string) => Promise<ScreenSource | undefined>) {
      pages.pickScreen = pick;
    },
    async setBearer(to: string, token: string | undefined) {
      if (token) pages.bearers.set(to, token);
      else pages.bearers.delete(to);
    },
    // Nothing is ever barred here, so the listener is not kept and the release has nothing to do.
    onBarred: () => () => {},
  } satisfies PlatformPages & Record<string, unknown>;

  return { windows, pages };
}
