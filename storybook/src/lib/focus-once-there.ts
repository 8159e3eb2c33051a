/** What one writes in. */
export const EDITOR = ':is([contenteditable="true"], textarea)';

/**
 * Gives the focus to a field that comes later than the dialog around it, that of a chat if nothing else is
 * said, unless the person has done something in the meantime.
 */
export function focusOnceThere(area: HTMLElement | null, wanted = EDITOR) {
  // The dialog itself sees to one that is there.
  if (!area || area.querySelector(wanted)) return () => {};
  const { ownerDocument: page } = area;
  const coming = new MutationObserver(() => {
    const field = area.querySelector<HTMLElement>(wanted);
    if (!field) return;
    stop();
    field.focus();
  });
  const stop = () => {
    coming.disconnect();
    for (const type of ['pointerdown', 'keydown']) page.removeEventListener(type, stop, true);
  };
  coming.observe(area, {
    childList: true,
    subtree: true,
    attributes: true,
    attributeFilter: ['contenteditable'],
  });
  for (const type of ['pointerdown', 'keydown']) page.addEventListener(type, stop, true);
  return stop;
}
