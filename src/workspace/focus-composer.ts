/** Whoever opened a channel to write there finds the caret in its composer once that is drawn. */
const WAIT_MS = 2_000;

const FIELD = '[data-slot="composer"] :is([contenteditable="true"], textarea)';

let turns = 0;

export function focusComposer(channelId?: string) {
  const turn = ++turns;
  const until = performance.now() + WAIT_MS;
  // The place changes first, and a dialog that closes gives its focus back.
  requestAnimationFrame(function look() {
    if (turn !== turns || performance.now() > until) return;
    const field = document.querySelector<HTMLElement>(`main[data-channel] ${FIELD}`);
    const pane = field?.closest<HTMLElement>('main[data-channel]');
    const ready = field && (channelId === undefined || pane?.dataset.channel === channelId);
    if (!ready || document.querySelector('dialog[open], [role="dialog"]')) {
      requestAnimationFrame(look);
      return;
    }
    field.focus();
    getSelection()?.selectAllChildren(field);
    getSelection()?.collapseToEnd();
  });
}
