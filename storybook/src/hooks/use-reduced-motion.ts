import { useSyncExternalStore } from 'react';
import { useMediaQuery } from '#storybook/src/hooks/use-media-query.ts';

/** Whether nothing may move or grow: the system says so, or the person's own setting. */
export function useReducedMotion(): boolean {
  const bySystem = useMediaQuery('(prefers-reduced-motion: reduce)');
  return useSyncExternalStore(watchSetting, readSetting) || bySystem;
}

const readSetting = () => document.documentElement.classList.contains('reduce-motion');

const watchers = new Set<{ notify: () => void }>();
let observer: MutationObserver | undefined;

function watchSetting(notify: () => void) {
  const watcher = { notify };
  watchers.add(watcher);
  observer ??= observeSetting();
  return () => {
    watchers.delete(watcher);
    if (watchers.size) return;
    observer?.disconnect();
    observer = undefined;
  };
}

/** One for all: a list may have hundreds of widgets that ask. */
function observeSetting() {
  const changes = new MutationObserver(() => {
    for (const { notify } of [...watchers]) notify();
  });
  changes.observe(document.documentElement, { attributeFilter: ['class'] });
  return changes;
}
