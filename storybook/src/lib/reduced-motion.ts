import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';

const watchers = createWatchers();
let asked: ReturnType<typeof askPage> | undefined;

/** Whether nothing may move or grow: the system says so, or the person's own setting. */
export function isMotionReduced(): boolean {
  asked ??= askPage();
  return asked.system.matches || asked.root.classList.contains('reduce-motion');
}

/** One observer for all: a list may have hundreds of widgets that ask. */
export function watchReducedMotion(notify: () => void): Release {
  asked ??= askPage();
  const { system, root, setting } = asked;
  if (!watchers.size()) {
    system.addEventListener('change', tellAll);
    setting.observe(root, { attributeFilter: ['class'] });
  }
  const leave = watchers.add(notify);
  return () => {
    leave();
    if (watchers.size()) return;
    system.removeEventListener('change', tellAll);
    setting.disconnect();
  };
}

const tellAll = () => watchers.notify();

/** Not before somebody asks: what only reads this module may have no page. */
const askPage = () => ({
  system: matchMedia('(prefers-reduced-motion: reduce)'),
  root: document.documentElement,
  setting: new MutationObserver(tellAll),
});
