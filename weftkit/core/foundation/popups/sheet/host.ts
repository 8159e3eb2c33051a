/** The box that a sheet stands in: it fills the window, but for an on-screen keyboard. */
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { isVertical, type PhysicalSide } from '#weftkit/core/foundation/platform/sides.ts';
import { setStyles } from '#weftkit/core/foundation/popups/sheet/driver.ts';

/** Gives what takes the styles back. */
export function styleHost(host: HTMLElement, side: PhysicalSide) {
  const isAtEnd = isVertical(side) ? side === 'bottom' : (side === 'right') !== isRTL(host);
  return setStyles(host, {
    position: 'fixed',
    inset: '0 0 var(--keyboard-inset, 0px) 0',
    width: 'auto',
    height: 'auto',
    'max-width': 'none',
    'max-height': 'none',
    margin: '0',
    padding: '0',
    border: '0',
    background: 'transparent',
    color: 'inherit',
    overflow: 'visible',
    display: 'flex',
    'flex-direction': isVertical(side) ? 'column' : 'row',
    'justify-content': isAtEnd ? 'flex-end' : 'flex-start',
    'pointer-events': 'none',
  });
}

/** What moves with every frame is not to be smoothed by the page's styles as well. */
export const styleSheet = (sheet: HTMLElement) =>
  setStyles(sheet, {
    'pointer-events': 'auto',
    'overscroll-behavior': 'contain',
    'will-change': 'translate',
    transition: 'none',
  });

export const styleBackdrop = (backdrop: HTMLElement) =>
  setStyles(backdrop, { 'will-change': 'opacity', transition: 'none' });
