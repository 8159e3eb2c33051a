/*
 * Records what the shell asks of an updater and lets a test announce a finished download; nothing
 * is fetched or installed.
 */
import type { PlatformUpdater } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';

export function createUpdater() {
  const downloaded = createSignal<string>();
  const updater = {
    feed: '',
    /** The feed of each check, in order. */
    checks: [] as string[],
    installed: false,
    setFeed(url: string) {
      updater.feed = url;
    },
    check() {
      // Keeps the feed as it is now, so a later `setFeed` leaves earlier entries as they were.
      updater.checks.push(updater.feed);
    },
    onDownloaded: downloaded.listen,
    quitAndInstall() {
      updater.installed = true;
    },
    download: (version: string) => downloaded.emit(version),
  } satisfies PlatformUpdater & Record<string, unknown>;
  return updater;
}
