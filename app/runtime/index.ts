/**
 * What the shell is declared with: stores, windows, hooks, menus and bridge procedures.
 *
 * None of these functions does any work. A declaration is data, which `start` brings to life.
 */
import type { z } from 'zod';
import type { DesktopCommand } from '#app/desktop-command.ts';
import type { HeldKeys } from '#app/keys/held-keys.ts';
import type { PlatformApp, PlatformWindow, WindowOptions } from '#app/platform/platform.ts';
import type { StoreName, StoreValues } from '#app/stores/index.ts';
import type { Release } from '#common/releases.ts';

// ── Stores and windows ───────────────────────────────────────────────────────

export type StoreDefinition<Value> = {
  /** Checks the whole record. */
  schema: z.ZodType<Value>;
  /** Stands while nothing valid is stored. */
  initial: Value;
  /** What still counts of a stored record that fails its check. */
  rescue?: (stored: unknown) => Value | undefined;
  /** False: kept in memory only. */
  persist?: boolean;
};

export const defineStore = <Value>(definition: StoreDefinition<Value>) => definition;

export type WindowDefinition = Partial<WindowOptions> & {
  /** The window opens again where it was closed. */
  rememberBounds?: boolean;
};

export const defineWindow = (definition: WindowDefinition = {}) => definition;

/** The windows that the bridge may open, each named like its folder. */
export const WINDOWS = ['main'] as const;
export type WindowName = (typeof WINDOWS)[number];

// ── What the app's own code is given ─────────────────────────────────────────

export type StoreAccess = {
  get<Name extends StoreName>(name: Name): StoreValues[Name];
  update<Name extends StoreName>(
    name: Name,
    change: (value: StoreValues[Name]) => StoreValues[Name],
  ): void;
  subscribe<Name extends StoreName>(
    name: Name,
    listener: (value: StoreValues[Name]) => void,
  ): Release;
};

/** What the shell tells a single window, by channel. */
export type ShellEvents = { command: DesktopCommand };

export type AppContext = {
  app: PlatformApp;
  /** A count, or "dot" for something that has no number. */
  badge(value?: number | 'dot'): void;
  menu: {
    /** Rebuilds the application menu and the tray. */
    refresh(): void;
  };
  /** Whether people can see the tray. */
  trayShown(): boolean;
  windows: {
    /** Opens the window or brings it forward. */
    open(name: WindowName, options?: { query?: Record<string, string> }): Promise<void>;
    readonly main: { window: PlatformWindow } | undefined;
  };
  stores: StoreAccess;
  events: {
    emit<Channel extends keyof ShellEvents>(
      channel: Channel,
      data: ShellEvents[Channel],
      to: PlatformWindow | undefined,
    ): void;
  };
  keys: HeldKeys;
};

export type MainDefinition = {
  /** First of all. The user-data folder can still be moved. */
  beforeReady?(start: { app: PlatformApp; mode: 'production' | 'development' }): void;
  /** No other start uses the user-data folder now. */
  locked?(): void;
  /** The stores stand, and what the desktop learns now holds from its first picture on. */
  beforeDesktop?(context: AppContext): void;
  /** Stores and menu stand, the tray and the first window don't. */
  ready?(context: AppContext): void;
  /** A deep link, once the main window is open. */
  link?(link: { url: URL }): void;
  /** Before the window's page loads. What `onDispose` gets runs when the window is closed. */
  windowCreated?(created: {
    name: WindowName;
    window: PlatformWindow;
    onDispose(release: Release): void;
  }): void;
  activate?(): void;
  /** Once, on the first request to quit. */
  dispose?(): void;
};

export const defineMain = (definition: MainDefinition) => definition;

// ── Menus ────────────────────────────────────────────────────────────────────

/** A function is asked again each time the menus are rebuilt. */
type FromContext<Value> = Value | ((context: AppContext) => Value);

export type ShellMenuItem =
  | { menu?: string; separator: true }
  | {
      /** The application menu that holds the item; of no account in the tray. */
      menu?: string;
      separator?: never;
      label: FromContext<string>;
      accelerator?: FromContext<string | undefined>;
      /** False: the keys are shown, but the page hears them itself. */
      registerAccelerator?: boolean;
      enabled?: FromContext<boolean>;
      visible?: FromContext<boolean>;
      /** Choosing the item opens that window. */
      window?: WindowName;
      run?(context: AppContext): void;
    };

export const defineMenu = (definition: { items: ShellMenuItem[] }) => definition;

export type TrayDefinition = {
  icon: string;
  tooltip?: FromContext<string>;
  /** Stands beside the icon, on macOS only. */
  title?: FromContext<string>;
  /** Opened by a click on the icon, outside macOS. */
  window?: WindowName;
  items: ShellMenuItem[];
};

export const defineTray = (definition: TrayDefinition) => definition;

// ── Bridge procedures ────────────────────────────────────────────────────────

/** The failures a procedure may answer, by code, with the shape of their data. */
export type Failures = Record<string, object>;

/** What a page gets: the value, or an expected failure. Any other error rejects its call. */
export type BridgeResult<Value, Codes extends Failures> =
  | { ok: true; value: Value extends void ? null : Value }
  | {
      ok: false;
      failure: { [Code in keyof Codes]: { code: Code; data: Codes[Code] } }[keyof Codes];
    };

/** An expected failure: answered to the page rather than thrown there. */
export class Failure extends Error {
  readonly failure = true;
  code: string;
  data: object;

  constructor(code: string, data: object = {}) {
    super(code);
    this.code = code;
    this.data = data;
  }
}

type Fail<Codes extends Failures> = <Code extends keyof Codes & string>(
  code: Code,
  data: Codes[Code],
) => never;

export type Procedure<Input, Value, Codes extends Failures> = {
  /** The windows that may call it. */
  trust: readonly WindowName[];
  input?: z.ZodType<Input>;
  run(call: { input: Input; fail: Fail<Codes>; stores: StoreAccess }): Value | Promise<Value>;
};

// biome-ignore lint/suspicious/noExplicitAny: any procedure, whatever it takes and gives
type AnyProcedure = Procedure<any, any, any>;
export type Router = Record<string, AnyProcedure>;

export const defineRouter = <Routes extends Router>(router: Routes) => router;

const trustedWindows: Partial<Record<string, WindowName>> = { 'window:main': 'main' };

type Builder<Input, Codes extends Failures> = {
  /** Replaces who may call it; a label that isn't known trusts nobody. */
  trust(...labels: string[]): Builder<Input, Codes>;
  input<Checked>(schema: z.ZodType<Checked>): Builder<Checked, Codes>;
  /** For the compiler alone. */
  errors<Declared extends Failures>(codes: Declared): Builder<Input, Declared>;
  handler<Value>(run: Procedure<Input, Value, Codes>['run']): Procedure<Input, Value, Codes>;
};

function build<Input, Codes extends Failures>(
  trust: readonly WindowName[],
  input?: z.ZodType<Input>,
): Builder<Input, Codes> {
  return {
    trust: (...labels) =>
      build(
        labels.map((label) => trustedWindows[label]).filter((name) => name !== undefined),
        input,
      ),
    input: (schema) => build(trust, schema),
    errors: () => build(trust, input),
    handler: (run) => ({ trust, input, run }),
  };
}

/** `procedure.trust('window:main').input(schema).handler(({ input }) => …)` */
export const procedure = build<undefined, Record<never, never>>([]);

// ── The whole ────────────────────────────────────────────────────────────────

export type AppDefinition = {
  main: MainDefinition;
  windows: Record<WindowName, WindowDefinition>;
  routers: Record<string, Router>;
  menu: { items: ShellMenuItem[] };
  tray: TrayDefinition;
  /** Of the deep links. */
  scheme: string;
  /** The web permissions that the app's pages are granted. */
  permissions: readonly string[];
  /** The Content-Security-Policy of every page file. */
  csp: string;
  /** Where the pages lie. */
  pages: string;
};
