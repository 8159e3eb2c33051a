/** The elements that show popups, whether they're open or not. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { popupElements } from '#weftkit/core/foundation/kernel/own-layer.ts';
import { composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';
import { keepFromForm } from '#weftkit/core/foundation/popups/layers/form-enter.ts';
import { keepFromLabel } from '#weftkit/core/foundation/popups/layers/label-press.ts';

/** Counts an element as a popup's until the release. */
export const registerPopupElement = createShared(
  (element: Element) => joinReleases([keepFromLabel(element), keepFromForm(element)]),
  popupElements,
);

export const isPopupElement = (element: Element) => popupElements.has(element);

export const inPopupElement = (target: Node) =>
  [...popupElements.keys()].some((element) => composedContains(element, target));
