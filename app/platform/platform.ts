/**
 * What the shell asks of the desktop it runs on, and nothing more.
 *
 * The shell knows this interface alone. `app/platform/chromium` answers it with the Chromium of
 * this machine, `app/platform/memory` in memory, for tests that hold time, windows, menus and keys
 * in their hands. What a system lacks is reported as absent, never faked.
 */
import type { Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';

export type System = 'mac' | 'windows' | 'linux';

export type Platform = {
  time: Clock;
  app: PlatformApp;
  windows: PlatformWindows;
  pages: PlatformPages;
  desktop: PlatformDesktop;
  keys: PlatformKeys;
  secrets: PlatformSecrets;
  /** Absent where the app isn't updated by itself. */
  updater?: PlatformUpdater;
};

// ── The process ──────────────────────────────────────────────────────────────

export type PlatformApp = {
  name: string;
  version: string;
  packaged: boolean;
  system: System;
  /** The words after the program's own name. */
  commandLine: readonly string[];
  /** True when the command line names the user-data folder. */
  ownUserData: boolean;
  folder(name: 'userData' | 'resources' | 'downloads'): string;
  /** Only before `ready`. */
  moveUserData(folder: string): void;

  /**
   * False when another instance holds this user-data folder; that one has then been told our
   * command line.
   */
  takeLock(secondStart: (commandLine: readonly string[]) => void): Promise<boolean>;
  /** Starts what stands under the windows; they can be opened once it resolves. */
  ready(): Promise<void>;

  /**
   * Asks everything that listens on "quit", then closes every window as its close button does, then
   * ends. Whoever holds keeps the program running.
   */
  quit(): void;
  /** Ends at once. */
  exit(code: number): void;
  /** `hold` keeps the program running; the listener asks again by `quit` when it is ready. */
  onQuit(listener: (request: { hold(): void }) => void): Release;
  /** The dock icon was clicked. */
  onActivate(listener: () => void): Release;
  /** The system opened an address of our scheme with the running app. */
  onOpenUrl(listener: (url: string) => void): Release;

  registerScheme(scheme: string): void;
  setLoginItem(open: boolean): void;
};

// ── Windows and their pages ──────────────────────────────────────────────────

export type Bounds = { x: number; y: number; width: number; height: number };
export type Size = Pick<Bounds, 'width' | 'height'>;

export type WindowOptions = Size &
  Partial<Pick<Bounds, 'x' | 'y'>> & {
    minWidth?: number;
    minHeight?: number;
    title?: string;
    titleBarStyle?: 'default' | 'hidden';
    titleBarOverlay?: { height: number; color?: string; symbolColor?: string };
    trafficLightPosition?: { x: number; y: number };
    vibrancy?: 'under-window';
    backgroundColor?: string;
  };

export type PlatformWindows = {
  create(options: WindowOptions): PlatformWindow;
  /** The work area of every display. */
  workAreas(): Bounds[];
};

type CloseRequest = { hold(): void };

export type WindowEvents = {
  /** `hold` keeps the window open; what it does then is the listener's business. */
  close: CloseRequest;
  closed: undefined;
  show: undefined;
  hide: undefined;
  minimize: undefined;
  restore: undefined;
  /** Got the focus, or lost it to another program. */
  focus: boolean;
  /** Entered or left full screen. */
  fullscreen: boolean;
  /** The page moved within itself, or to another page of the app. */
  navigated: { canGoBack: boolean; canGoForward: boolean };
  /** The page asked for a new window, or was about to leave the app; neither has happened. */
  wanted: { url: string; newWindow: boolean };
  /** The page's process ended. */
  gone: { reason: 'crashed' | 'oom' | 'killed' | 'clean-exit' };
};

/** Calls on a window that is closed do nothing. */
export type PlatformWindow = {
  /** Rejects when the page can't be loaded; an aborted load rejects with `LoadAborted`. */
  load(url: string): Promise<void>;
  reload(): void;
  address(): string;
  goBack(): void;
  goForward(): void;

  /** Shows the window in front and gives it focus, out of its minimised state if need be. */
  show(): void;
  hide(): void;
  maximize(): void;
  /** Asks for the close, as the person's click on the close button does. */
  close(): void;
  /** Closes without asking. */
  destroy(): void;

  closed(): boolean;
  visible(): boolean;
  minimized(): boolean;
  maximized(): boolean;
  focused(): boolean;
  fullscreen(): boolean;
  /** Where the window lies when it is not maximised. */
  normalBounds(): Bounds;

  setBackground(color: string): void;
  /** Nothing where the system draws the title bar. */
  setTitleBarOverlay(overlay: NonNullable<WindowOptions['titleBarOverlay']>): void;

  /** Pushes to the page's listeners of that channel; lost while the page loads or is gone. */
  push(channel: string, ...values: unknown[]): void;
  on<Name extends keyof WindowEvents>(
    event: Name,
    listener: (value: WindowEvents[Name]) => void,
  ): Release;
};

export class LoadAborted extends Error {
  override name = 'LoadAborted';
}

export type ScreenSource = { id: string; name: string };

/** How the page's side of the bridge reaches the shell. What it carries travels as JSON. */
export type PageTransport = {
  /** Answered by `onCall`; what rejects there rejects here, with the error's message. */
  call(path: string, input: unknown): Promise<unknown>;
  /** Hears what `push` sends on that channel. */
  listen(channel: string, listener: (...values: unknown[]) => void): Release;
};

export type PlatformPages = {
  /** The one origin under which the app's pages are served, for as long as the user data lives. */
  origin: string;
  /** Serves the files of that folder, each with these headers. Nothing outside it is reachable. */
  serve(folder: string, headers: Record<string, string>): Promise<void>;

  /**
   * Puts what `build` gives under this global name into every page of the app, before the page's
   * own scripts run; to be said before `ready`. The function travels as text: it may use its
   * argument and the page's globals, nothing from the module around it.
   */
  expose(name: string, build: (transport: PageTransport) => object): void;
  /**
   * Answers the calls of the pages. Only the top frame of a window's own page is heard; what rejects
   * here rejects there, with the error's message.
   */
  onCall(answer: (window: PlatformWindow, path: string, input: unknown) => Promise<unknown>): void;

  /** Whether a page of that origin gets the permission. */
  onPermission(allow: (permission: string, origin: string) => boolean): void;
  /** Gives the source of a page's screen capture, or nothing to refuse. */
  onScreenCapture(pick: (origin: string) => Promise<ScreenSource | undefined>): void;

  /**
   * From now on requests and sockets to `to` carry this bearer token, when the app's own page makes
   * them and no other. Resolves once the next request carries it. The page never sees the token.
   */
  setBearer(to: string, token: string | undefined): Promise<void>;
  /** Hears `true` where no request can carry a token, so that nobody can be signed in; also if it has. */
  onBarred(listener: (barred: boolean) => void): Release;
};

// ── The desktop around the windows ───────────────────────────────────────────

export type MenuEntry =
  | { kind: 'separator' }
  /** An entry that the system knows by itself, with its own words and keys. */
  | { kind: 'standard'; role: MenuRole }
  | {
      kind: 'item';
      label: string;
      accelerator?: string;
      /** False: the keys are shown, but the page hears them itself. */
      registerAccelerator?: boolean;
      enabled?: boolean;
      visible?: boolean;
      run?: () => void;
    }
  | { kind: 'menu'; label: string; entries: MenuEntry[] };

export type MenuRole =
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'editMenu'
  | 'windowMenu'
  | 'reload'
  | 'forceReload'
  | 'toggleDevTools'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen';

export type Tray = {
  update(state: { tooltip: string; title: string; entries: MenuEntry[] }): void;
  /** Whether people can see it: not every desktop has a place for it. */
  shown(): boolean;
  destroy(): void;
};

export type PlatformDesktop = {
  setMenu(entries: MenuEntry[]): void;
  /**
   * Shows a menu at the pointer; `closed` runs when it goes, also after a choice, and at once where
   * the system has no such menus.
   */
  popUp(entries: MenuEntry[], closed: () => void): void;
  /** Nothing where the system has no tray. */
  createTray(icon: string, click: () => void): Tray | undefined;
  /** The text on the dock icon; used on macOS alone. */
  setDockBadge(text: string): void;
  setDockIcon(path: string): void;
  setBadgeCount(count: number): void;

  /** False where the system shows no notifications. */
  canNotify(): boolean;
  notify(notification: { title: string; body?: string; click: () => void }): void;
  /** A message box with one button. */
  warn(message: string, detail: string): void;

  openExternal(url: string): void;
  idleMs(): Promise<number>;
  /** The system's own word, such as "granted", "denied" or "restricted". */
  screenAccess(): string;
  /** What `pickScreen` would offer; empty where only the system's own picker knows it. */
  screenSources(): Promise<ScreenSource[]>;
  /**
   * The system's own picker of screens and windows; gives nothing when the person closes it.
   * Absent where the shell shows a menu of `screenSources` instead.
   */
  pickScreen?(): Promise<ScreenSource | undefined>;

  setTheme(theme: 'system' | 'light' | 'dark'): void;
  dark(): boolean;
  onTheme(listener: () => void): Release;
};

// ── Keys of the whole system ─────────────────────────────────────────────────

/** Reports every key of the system by code, whichever program has the focus. */
export type KeyHook = {
  /** Key name (`A`, `1`, `F5`, `CtrlRight`) to the code it is reported under. */
  codes: Readonly<Record<string, number>>;
  start(listeners: { down(code: number): void; up(code: number): void }): void;
  stop(): void;
};

export type PlatformKeys = {
  /** What stands in messages about a missing hook. */
  hookPackage: string;
  /** Nothing where it can't be loaded. */
  loadHook(): Promise<KeyHook | undefined>;
  /** True where no permission is needed. */
  trusted(prompt: boolean): boolean;
  /** False: taken by another app. Throws for what is no accelerator. */
  registerShortcut(accelerator: string, run: () => void): boolean;
  releaseShortcuts(): void;
  /**
   * Shortcuts are heard only while this is on. Some systems have no registry of shortcuts, and
   * there hearing them means hearing every key.
   */
  hearShortcuts(on: boolean): void;
};

// ── Secrets and updates ──────────────────────────────────────────────────────

export type PlatformSecrets = {
  /** Encrypts with a key of the given user-data folder, where the system's store isn't to be used. */
  switchToStandIn(): void;
  /**
   * Resolves once it is known whether anything can be encrypted. That can take long: the person may
   * have to unlock the system's store first.
   */
  opened(): Promise<void>;
  /** Hears `true` when the system begins to ask the person to unlock its store, also if it has. */
  onAsking(listener: (asking: boolean) => void): Release;
  available(): boolean;
  encrypt(text: string): Uint8Array;
  /** Throws when these bytes weren't encrypted here. */
  decrypt(bytes: Uint8Array): string;
};

export type PlatformUpdater = {
  setFeed(url: string): void;
  check(): void;
  onDownloaded(listener: (version: string) => void): Release;
  quitAndInstall(): void;
};
