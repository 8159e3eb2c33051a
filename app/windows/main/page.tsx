/** The window's chrome around the client, which is drawn once the person's settings are known. */
import { type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { Router } from 'wouter';
import { rpc, storeSource, tell, useMainEvent, useStore } from '#app/runtime/client.ts';
import type { Commands } from '#app/windows/main/commands.ts';
import { NoExtensions } from '#app/windows/main/no-extensions.tsx';
import type { SettingsSource } from '#app/windows/main/settings-source.ts';
import { useAddress } from '#src/address.ts';
import { App } from '#src/app.tsx';
import { useSignedOut } from '#src/lib/backend/use-signed-out.ts';
import { openSettings } from '#src/settings-state.ts';
import { AppError } from '#storybook/src/components/app/frame/app-error.tsx';
import { AppFrame } from '#storybook/src/components/app/frame/app-frame.tsx';
import { ConnectingState } from '#storybook/src/components/app/frame/connecting-state.tsx';
import { TitleBar as TitleBarView } from '#storybook/src/components/app/frame/title-bar.tsx';
import {
  type WindowChrome,
  WindowChromeContext,
} from '#storybook/src/components/app/frame/window-chrome.ts';

const LOCKED =
  'Unlock your key store to sign in. Close its question to go on without your account.';

const goBack = () => history.back();
const goForward = () => history.forward();

/**
 * Drawn where the system is not macOS. Until the shell's store has arrived, both arrows count as
 * unavailable.
 */
function TitleBar() {
  const [shell] = useStore('shell');
  // Compared strictly with `false` below: as long as it isn't certain that somebody is signed in,
  // the settings button has no handler.
  const signedOut = useSignedOut();
  return (
    <TitleBarView
      mac={false}
      canGoBack={shell?.canGoBack ?? false}
      canGoForward={shell?.canGoForward ?? false}
      unread={shell?.unread}
      voice={shell?.voice}
      onBack={goBack}
      onForward={goForward}
      onToggleMute={() => tell(rpc.shell.voice('toggle-mute'))}
      onToggleDeafen={() => tell(rpc.shell.voice('toggle-deafen'))}
      onSettings={signedOut === false ? () => openSettings() : undefined}
    />
  );
}

function MacChrome({ mac, children }: { mac: boolean; children: ReactNode }) {
  // Read on each system, since a hook may not depend on a condition; whether the result is used is
  // decided at the end.
  const [shell] = useStore('shell');
  const chrome: WindowChrome = {
    canGoBack: shell?.canGoBack ?? false,
    canGoForward: shell?.canGoForward ?? false,
    onBack: goBack,
    onForward: goForward,
    // Wrapped so that a click's event is not passed on as an argument of `openSettings`.
    onSettings: () => openSettings(),
    update: shell?.update ?? null,
    onUpdate: () => tell(rpc.shell.installUpdate()),
    trafficLights: !shell?.fullscreen,
  };
  // Off macOS the context holds `undefined`, so the frame's parts find no chrome to draw there;
  // `TitleBar` does that work.
  return <WindowChromeContext value={mac ? chrome : undefined}>{children}</WindowChromeContext>;
}

/** Hands the shell's kept link over when the page begins, and whenever there is another one. */
function MainWindowSession({ commands }: { commands: Commands }) {
  const [shell] = useStore('shell');
  const link = shell?.link ?? null;
  // Runs again when the link's text changes, not at every change of the store. A `null` is passed
  // on too, which drops a link that nobody has heard yet. A link set twice in a row without a
  // `null` between is handed over once.
  useEffect(() => commands.setLink(link), [commands, link]);
  return null;
}

/** What the person has to do before the client can stand. */
function hurdle() {
  // Gives a plain string or `undefined`, so the subscription compares by value: other changes in
  // the store, such as the unread count, do not redraw the client. Being barred comes before being
  // locked when both hold.
  const shell = storeSource('shell').value;
  if (shell?.barred) return 'extensions';
  return shell?.locked ? 'key store' : undefined;
}

function Client({ settings }: { settings: SettingsSource }) {
  const load = useSyncExternalStore(settings.load.subscribe, settings.load.get);
  const before = useSyncExternalStore(storeSource('shell').subscribe, hurdle);
  // Hurdles are looked at before the settings, so they show even while these are loading or have
  // failed. When one goes away, the client is drawn according to the loading state of that moment.
  if (before === 'extensions') return <NoExtensions />;
  if (before === 'key store') return <ConnectingState message={LOCKED} />;
  // `App` is mounted in the ready state alone, so nothing in it has to cope with missing settings.
  switch (load) {
    case 'ready':
      return <App />;
    case 'failed':
      return <AppError onReload={() => location.reload()} />;
    case 'loading':
      return <ConnectingState />;
  }
}

type PageProps = { mac: boolean; settings: SettingsSource; commands: Commands };

export function Page({ mac, settings, commands }: PageProps) {
  // Listens here and not inside the client, which may be waiting for settings or a hurdle. What
  // comes in meanwhile is kept by `commands` until the client listens.
  useMainEvent('command', commands.send);
  return (
    <>
      <MainWindowSession commands={commands} />
      {!mac && <TitleBar />}
      <MacChrome mac={mac}>
        <AppFrame flush={mac}>
          <Router hook={useAddress}>
            <Client settings={settings} />
          </Router>
        </AppFrame>
      </MacChrome>
    </>
  );
}
