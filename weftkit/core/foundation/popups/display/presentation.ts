/** Decides whether a popup shows as usual or as a bottom sheet, as fingers like it on small screens. */

import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { registerPopupElement } from '#weftkit/core/foundation/popups/display/popup-elements.ts';
import { loadSheet, loadSheetAhead } from '#weftkit/core/foundation/popups/display/sheet-code.ts';
import type { ModalSetting } from '#weftkit/core/foundation/popups/popup/behavior.ts';
import type {
  Dismissal,
  PopupCore,
  PresentationFeature,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type { Presentation } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

const SMALL_TOUCH = '(max-width: 640px) and (pointer: coarse)';
const TOUCH = '(pointer: coarse)';

const matches = (query: string) => typeof matchMedia === 'function' && matchMedia(query).matches;

/** Half and all of the screen, for sheets that show a list. */
export const sheetSnapPoints: readonly number[] = [0.5, 1];

/** A sheet covers the page, so it's modal unless its owner says otherwise. */
export const sheetModal = (
  presentation: Presentation | undefined,
  setting: ModalSetting | undefined,
  fallback: ModalSetting,
) => setting ?? (presentation === 'sheet' ? true : fallback);

export function sheetPresentation(core: PopupCore, dismissal?: Dismissal): PresentationFeature {
  const { store, preset, rules } = core;
  const usual = preset.behavior === 'dialog' ? 'dialog' : 'popover';
  const setting = () => (rules.presentation ? rules.presentation() : core.options().presentation);
  const resolve = () => {
    const isSheet = setting() === 'sheet' || (setting() === 'auto' && matches(SMALL_TOUCH));
    return isSheet ? 'sheet' : usual;
  };
  const open = () => store.set({ presentation: resolve() });

  store.set({ presentation: setting() === 'sheet' ? 'sheet' : usual });
  if (setting() === 'sheet' || (setting() === 'auto' && matches(TOUCH))) loadSheetAhead();

  return {
    resolve,
    open,
    bind(element, binding) {
      const { popup } = core;
      if (setting() === 'auto' && popup.opener() === 'initial') queueMicrotask(open);
      if (store.get().presentation !== 'sheet') return popup.bind(element, binding);

      const releases: (() => void)[] = [
        keepHidden(element, () => store.get().mounted),
        registerPopupElement(element),
      ];
      const release = joinReleases(releases);
      let bound = true;
      const show = (bind: () => (() => void) | undefined) => {
        if (!bound) return;
        release();
        const unbind = bind();
        if (unbind) releases.push(unbind);
      };
      loadSheet().then(
        ({ presentSheet }) =>
          show(() => presentSheet(element, popup, { ...dismissal?.sheet, ...binding })),
        () => {
          // What renders the content has to know, since a sheet stands and looks otherwise.
          store.set({ presentation: usual });
          show(() => popup.bind(element, binding));
        },
      );
      return () => {
        bound = false;
        release();
      };
    },
  };
}

/** Hides an element until the release, whoever shows it meanwhile; then it's as its popup is. */
function keepHidden(element: HTMLElement, isShown: () => boolean) {
  const hide = () => {
    if (!element.hidden) element.hidden = true;
  };
  const observer = new MutationObserver(hide);
  observer.observe(element, { attributeFilter: ['hidden'] });
  hide();
  return () => {
    observer.disconnect();
    element.hidden = !isShown();
  };
}
