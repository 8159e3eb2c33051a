import { createWatchers } from '#common/watchers.ts';

const MINUTE_MS = 60_000;

const watchers = createWatchers();
const tell = () => watchers.notify();
let timer: ReturnType<typeof setInterval> | undefined;

/** Calls each minute, and when the window shows again: its timers rest meanwhile. */
export function everyMinute(notify: () => void) {
  const leave = watchers.add(notify);
  if (watchers.size() === 1) {
    timer = setInterval(tell, MINUTE_MS);
    document.addEventListener('visibilitychange', tell);
  }
  return () => {
    leave();
    if (watchers.size()) return;
    clearInterval(timer);
    document.removeEventListener('visibilitychange', tell);
  };
}
