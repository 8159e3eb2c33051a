/**
 * The Chromium under the windows: started with the first of them, kept when the last one closes,
 * started again with the next window when it has ended by itself.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import type { Companion } from '#app/platform/chromium/companion.ts';
import { createPipe, type Session } from '#app/platform/chromium/pipe.ts';
import { crashFolder, prepareProfile } from '#app/platform/chromium/profile.ts';
import { environment } from '#app/platform/chromium/program.ts';
import { closeStray } from '#app/platform/chromium/stray-windows.ts';
import { createSignal } from '#common/signal.ts';

type BrowserOptions = {
  program: string;
  profile: string;
  /** Without a display. */
  invisible: boolean;
  flags: readonly string[];
  /** What the first pictures of a window are drawn in, before its page has any; nothing for the system's. */
  startTheme(): 'light' | 'dark' | undefined;
};

/** A page of Chromium, paused or waiting for its first answer. */
export type Target = {
  id: string;
  session: Session;
  browser: Session;
  /** Also told is whether all of Chromium has ended. */
  onGone(listener: (all: boolean) => void): void;
  /** A frame in the page, or a click beside the usual one, wants that address in a new window. */
  onAsideWants(listener: (url: string) => void): void;
};

const FEATURES = [
  // Apps of bots could fill the disk. What people enter there is small, and lies elsewhere.
  'StorageQuotaSettings:PoolSizeBytes/200000000',
  // Frames may be forbidden to take the keys by themselves.
  'BlockingFocusWithoutUserActivation',
  // One process less, which took 27 MB. Elsewhere it runs in a sandbox of its own, and is left there.
  ...(process.platform === 'linux' ? ['NetworkServiceInProcess2'] : []),
];

const BEHAVIOUR = [
  '--remote-debugging-pipe',
  // Lets the companion be loaded, which is an extension.
  '--enable-unsafe-extension-debugging',
  // The next window comes at once when Chromium outlives the last one.
  '--keep-alive-for-test',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  // Apps of bots are silent until somebody presses them. Our own pages count as pressed from the start.
  '--autoplay-policy=document-user-activation-required',
  // The local backend passes calls on, which they reach without any network too.
  '--allow-loopback-in-peer-connection',
  // The profile holds no secrets, and the system's key store might ask for a password.
  '--password-store=basic',
  '--use-mock-keychain',
  // With the first, the page's code would be compiled again at each start: it doesn't look for the
  // compiled code that is kept. The second holds a process ready for foreign sites, which hardly ever
  // open here. With the third, each thread keeps memory that it no longer needs: 17 MB in all.
  '--disable-features=BackgroundResourceFetch,SpareRendererForSitePerProcess,PartitionAllocLargeThreadCacheSize',
  `--enable-features=${FEATURES.join()}`,
  '--class=Plenora',
];

type Running = { process: ChildProcess; root: Session; ended: Promise<void> };

/** Why Chromium may have ended before it had a window. */
const reason = (program: string, invisible: boolean) =>
  invisible || process.platform !== 'linux'
    ? `${program} ended by itself.`
    : `${program} ended by itself. Does the display "${process.env.WAYLAND_DISPLAY || process.env.DISPLAY}" exist?`;

/** By itself, Chromium looks for Wayland only where the login says so, and some logins don't. */
const wayland = ({ DISPLAY, WAYLAND_DISPLAY } = process.env) =>
  WAYLAND_DISPLAY && !DISPLAY ? ['--ozone-platform=wayland'] : [];

/** Chromium asks the desktop's toolkit for its theme, and its own switch comes too late. */
const toolkitTheme = (theme: ReturnType<BrowserOptions['startTheme']>) =>
  theme && { GTK_THEME: theme === 'dark' ? 'Adwaita:dark' : 'Adwaita' };

/** What a second start needs too, so that it finds the first. */
const common = ({ profile }: BrowserOptions) => [
  `--user-data-dir=${profile}`,
  // No bar at a window's top that warns of our switches. Each start decides that for its own window.
  '--test-type',
  // Chromium refuses to run in its sandbox as root, and only then.
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
];

export type Browser = ReturnType<typeof createBrowser>;

export function createBrowser(
  companion: Companion,
  getOptions: () => BrowserOptions,
  started: () => void,
) {
  const expected = new Map<string, { arrive(target: Target): void; fail(error: Error): void }>();
  let running: Running | undefined;

  function start(address: string): Running {
    const options = getOptions();
    const { program, profile, invisible, flags, startTheme } = options;
    prepareProfile(profile);
    const child = spawn(
      program,
      [
        ...common(options),
        ...BEHAVIOUR,
        ...(invisible ? ['--headless=new'] : []),
        ...wayland(),
        ...flags,
        `--app=${address}`,
      ],
      {
        stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
        env: {
          ...environment(),
          ...toolkitTheme(startTheme()),
          BREAKPAD_DUMP_LOCATION: crashFolder(profile),
        },
        // Ctrl+C in the terminal is for the shell, which ends Chromium in its own time.
        detached: process.platform !== 'win32',
      },
    );
    const [, , , input, output] = child.stdio;
    const pipe = createPipe(input as Writable, output as Readable);
    const root = pipe.session();
    const gone = createSignal<string | undefined>();
    const wanted = createSignal<{ opener?: string; url: string }>();

    root.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const session = pipe.session(sessionId);
      const onGone: Target['onGone'] = (listener) => {
        const release = gone.listen((id) => {
          if (id !== undefined && id !== sessionId) return;
          release();
          listener(id === undefined);
        });
      };
      const opening = expected.get(targetInfo.url);
      if (opening) {
        expected.delete(targetInfo.url);
        const { targetId: id } = targetInfo;
        const onAsideWants = (listener: (url: string) => void) =>
          onGone(
            wanted.listen(({ opener, url }) => {
              if (!opener || opener === id) listener(url);
            }),
          );
        opening.arrive({ id, session, browser: root, onGone, onAsideWants });
      } else if (targetInfo.type === 'service_worker') {
        companion.attach(session, onGone);
      } else if (targetInfo.url.startsWith('devtools://')) {
        session.tell('Runtime.runIfWaitingForDebugger');
      } else {
        closeStray(root, session, targetInfo, (url, opener) => wanted.emit({ url, opener }));
      }
    });
    root.on('Target.detachedFromTarget', ({ sessionId }) => gone.emit(sessionId));
    root.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }, { type: 'service_worker' }],
    });
    companion.reset();

    const ended = new Promise<void>((resolve) => {
      const end = () => {
        if (running?.process === child) running = undefined;
        companion.reset(new Error('Chromium has ended'));
        const awaited = [...expected.values()];
        expected.clear();
        for (const { fail } of awaited) fail(new Error(reason(program, invisible)));
        resolve();
        // Last, since whoever hears it may want a window again, and start the next one.
        gone.emit(undefined);
      };
      child.once('exit', end);
      child.once('error', (error) => {
        console.error(`[Plenora] ${program} can't be started`, error);
        end();
      });
    });
    return { process: child, root, ended };
  }

  return {
    /** Opens a window of that address, which has to be nobody else's. */
    open(address: string): Promise<Target> {
      const target = new Promise<Target>((arrive, fail) => {
        expected.set(address, { arrive, fail });
      });
      const options = getOptions();
      if (!running) {
        running = start(address);
        started();
      } else if (options.invisible) {
        running.root.tell('Target.createTarget', { url: address, newWindow: true });
      } else {
        // Finds the first one by its profile, hands the address over and ends.
        const words = [...common(options), `--app=${address}`];
        const messenger = spawn(options.program, words, { stdio: 'ignore' });
        messenger.on('error', (error) => expected.get(address)?.fail(error));
        // Otherwise it would find nobody, and stay as a Chromium that nobody leads.
        running.ended.then(() => messenger.kill());
      }
      return target;
    },

    /** Resolves once it is there: whatever a page asks for meanwhile is broken off by Chromium. */
    bringCompanion: async ({ session, onGone }: Target) =>
      running && companion.join(running.root, session, onGone),

    /** Nothing while no Chromium runs. */
    root: () => running?.root,

    async close() {
      const closing = running;
      if (!closing) return;
      companion.leave();
      closing.root.tell('Browser.close');
      await closing.ended;
    },
    /** For a Chromium that no longer answers. */
    kill: () => running?.process.kill('SIGKILL'),
  };
}
