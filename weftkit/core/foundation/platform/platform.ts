/** What the kit needs to know of the system and the web view it runs in. */

const inBrowser = typeof document !== 'undefined';

let apple: boolean | undefined;

/** Whether the person's keyboard has a command key. */
export function isApple(): boolean {
  apple ??= inBrowser && /Mac|iPhone|iPad|iPod/.test(navigator.platform || navigator.userAgent);
  return apple;
}

/**
 * What a component's state begins with, so that the first render is the same everywhere. `isApple`
 * takes its place once the component is bound.
 */
export const initialApple = () => false;

export function isIOS(): boolean {
  if (!inBrowser) return false;
  const { platform, maxTouchPoints } = navigator;
  // An iPad says that it is a Mac, which never has a touch screen.
  return /iPhone|iPad|iPod/.test(platform) || (platform === 'MacIntel' && maxTouchPoints > 1);
}

export function isRTL(element: Element | null | undefined): boolean {
  return !!element && inBrowser && getComputedStyle(element).direction === 'rtl';
}

/** Whether elements can be shown above everything else, wherever they stand. */
export const supportsTopLayer = () => inBrowser && 'popover' in HTMLElement.prototype;

/** Where a popup is mounted; nothing where it can stay in place. */
export function portalTarget(container?: Element | null): Element | undefined {
  if (container) return container;
  return inBrowser && !supportsTopLayer() ? document.body : undefined;
}
