/**
 * Keeps from the page a press whose aim is gone as the button goes down. However shortly before one looks,
 * the page may still draw something else there.
 */
const PRESS = [
  ...['pointerdown', 'touchstart', 'mousedown'],
  ...['pointerup', 'pointercancel', 'touchend', 'touchcancel', 'mouseup'],
  ...['click', 'auxclick', 'dblclick', 'contextmenu'],
];

let isMet: ((event: Event) => boolean) | undefined;
let isMissed = false;

/** Begins as this file is loaded, so that nobody hears of a press earlier. */
for (const type of PRESS) window.addEventListener(type, judge, true);

/** Looks at the next press as it begins. What it gives tells afterwards whether the page got it. */
export function judgePress(meets: (event: Event) => boolean) {
  isMet = meets;
  isMissed = false;
  return () => {
    isMet = undefined;
    return !isMissed;
  };
}

function judge(event: Event) {
  if (!event.isTrusted) return;
  if (isMet) {
    isMissed = !isMet(event);
    isMet = undefined;
  }
  if (!isMissed) return;
  event.stopImmediatePropagation();
  // It would still take the focus along, or follow a link. Without a pointer's own, the others wouldn't come.
  if (!/^(pointer|touch)/.test(event.type)) event.preventDefault();
}
