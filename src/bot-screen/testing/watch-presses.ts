import { onTestFinished } from 'vitest';

/** What may be pressed in vain: it is so already, or nothing of it shows in the page. */
const RIGHTLY = [
  '[role=tab][aria-selected=true]',
  '[aria-current]:not([aria-current=false])',
  ':is([role=radio], [role=menuitemradio])[aria-checked=true]',
  // A submenu stays open, since the pointer that has opened it is still there.
  '[role=menuitem][aria-expanded=true]',
  // The author's card is open already, beside their picture.
  '[data-popup-open] [aria-haspopup=dialog]',
  // The system's own chooser opens.
  'input[type=file]',
  // It opens in the browser. Links of the program's own must lead somewhere here.
  'a[href]:not([href^="#"])',
];

/** Notices when a press does nothing at all: people take it for a fault, and press again. */
export function watchPresses() {
  const { fetch, open } = window;
  let unseen = 0;
  window.fetch = (...request) => {
    unseen++;
    return fetch(...request);
  };
  window.open = (...page) => {
    unseen++;
    return open(...page);
  };
  const follow = ({ target }: Event) => {
    if (target instanceof Element && target.closest(RIGHTLY.join())) unseen++;
  };
  window.addEventListener('click', follow, true);
  onTestFinished(() => {
    Object.assign(window, { fetch, open });
    window.removeEventListener('click', follow, true);
  });

  /** Begins a press, and gives whether nothing has come of it so far. */
  return () => {
    const before = looks() + unseen;
    return () => looks() + unseen === before;
  };
}

/** All by which people may see that something happened. */
function looks() {
  const signs: unknown[] = [location.href, document.body.textContent];
  for (const element of document.querySelectorAll('body *')) {
    const { value, scrollTop, scrollLeft } = element as HTMLInputElement;
    signs.push(value, scrollTop, scrollLeft, element === document.activeElement);
    for (const { name, value: said } of element.attributes) {
      if (/^(aria-.*|open|src)$/.test(name)) signs.push(said);
    }
  }
  return signs.join();
}
