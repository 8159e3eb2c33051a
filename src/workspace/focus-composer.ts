/** Whoever opened a channel to write there finds the caret in its composer once that is drawn. */
const WAIT_MS = 2_000;

const FIELD = '[data-slot="composer"] :is([contenteditable="true"], textarea)';

let turns = 0;

/** @param paneId a channel or a thread; without it, the channel that is open */
export function focusComposer(paneId?: string) {
  const pane = paneId === undefined ? 'main' : `[data-channel="${CSS.escape(paneId)}"]`;
  const turn = ++turns;
  const until = performance.now() + WAIT_MS;
  // The place changes first, and a dialog that closes gives its focus back.
  requestAnimationFrame(function look() {
    if (turn !== turns || performance.now() > until) return;
    const field = document.querySelector<HTMLElement>(`${pane} ${FIELD}`);
    if (!field || document.querySelector('dialog[open], [role="dialog"]')) {
      requestAnimationFrame(look);
      return;
    }
    field.focus();
    getSelection()?.selectAllChildren(field);
    getSelection()?.collapseToEnd();
  });
}
