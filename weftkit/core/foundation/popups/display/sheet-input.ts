/**
 * Keeps the on-screen keyboard away from a field whose list opens as a bottom sheet, until the person
 * presses the field inside the sheet.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { restoreFocus, sourceOf } from '#weftkit/core/foundation/kernel/modality.ts';
import type {
  PopupCore,
  PresentationFeature,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/** Components whose field had the focus when it was last there. */
const focused = new WeakSet<PopupCore['store']>();

export function bindSheetInput(
  input: HTMLElement,
  {
    store,
    presentation,
    open,
  }: {
    readonly store: PopupCore['store'];
    readonly presentation: Pick<PresentationFeature, 'resolve'>;
    readonly open: (event: TouchEvent) => void;
  },
) {
  // The field is rendered anew inside the sheet.
  if (focused.has(store) && store.get().presentation === 'sheet' && sourceOf() !== 'touch') {
    queueMicrotask(() => restoreFocus(input));
  }
  focused.delete(store);

  const ends = [
    on(input, 'touchend', (event) => {
      if (store.get().open || !event.cancelable || presentation.resolve() !== 'sheet') return;
      event.preventDefault();
      open(event);
    }),
    on(input, 'focus', () => focused.add(store)),
    on(input, 'blur', ({ relatedTarget }) => {
      if (relatedTarget) focused.delete(store);
    }),
    () => {
      if (input.ownerDocument.activeElement === input) focused.add(store);
    },
  ];
  return joinReleases(ends);
}
