import type { Platform } from '#app/platform/platform.ts';
import type { Shell } from '#app/shell.ts';
import type { Settings } from '#app/stores/settings.store.ts';

const EVERY = 4 * 60 * 60 * 1000;

const FEEDS: Record<Settings['updateChannel'], string> = {
  release: 'feed.json',
  latest: 'latest.json',
};

export type Updates = ReturnType<typeof createUpdates>;

/** Only packaged builds for macOS update themselves; elsewhere nothing here does anything. */
export function createUpdates({ app, time, updater }: Platform, shell: Shell, backend: string) {
  const active = app.packaged && app.system === 'mac' ? updater : undefined;
  let channel: Settings['updateChannel'] | undefined;
  let beforeInstall = () => {};

  return {
    /** Whether there are any to choose between. */
    offered: active !== undefined,

    /** `before` runs just ahead of the quit that an installation needs. */
    checkForUpdates(before: () => void) {
      beforeInstall = before;
      active?.onDownloaded((version) => shell.update({ update: version || 'the latest version' }));
      const check = () => {
        if (channel) active?.check();
        time.after(EVERY, check);
      };
      if (active) time.after(EVERY, check);
    },

    setUpdateChannel(next: Settings['updateChannel']) {
      if (!active || next === channel) return;
      channel = next;
      active.setFeed(`${backend}/releases/darwin-${process.arch}/${FEEDS[next]}`);
      active.check();
    },

    installUpdate() {
      if (!shell.state.update) return;
      beforeInstall();
      active?.quitAndInstall();
    },
  };
}
