/** Popups that stand at an anchor. */
import { position, preparePosition } from '#weftkit/core/foundation/platform/position.ts';
import type { Placement } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/**
 * A string is a selector, tried in the content's own shadow root before the document. If it finds
 * nothing, the result is undefined; the fallback serves only a setting that is null or undefined.
 */
export const contentAnchor: Placement['anchor'] = (content, setting, fallback) => {
  if (typeof setting !== 'string') return setting ?? fallback();
  const root = content.getRootNode();
  const nearby = root instanceof ShadowRoot ? root.querySelector(setting) : undefined;
  return nearby ?? content.ownerDocument.querySelector(setting) ?? undefined;
};

/**
 * A prop wins over the component's default, and an offset of 0 counts as given, since only null
 * and undefined fall through.
 */
export const placementOptions: Placement['options'] = (props, defaults, arrow) => ({
  side: props.side ?? defaults.side ?? 'bottom',
  align: props.align ?? defaults.align,
  sideOffset: props.sideOffset ?? defaults.sideOffset ?? 4,
  alignOffset: props.alignOffset ?? defaults.alignOffset ?? 0,
  collisionPadding: props.collisionPadding,
  arrowPadding: props.arrowPadding,
  arrow,
});

export const placement: Placement = {
  position,
  prepare: preparePosition,
  anchor: contentAnchor,
  options: placementOptions,
};
