/**
 * Tells macOS by the user agent, and marks the document accordingly.
 */
export const isMac = navigator.userAgent.includes('Mac');

export function markPlatform() {
  document.documentElement.classList.toggle('mac', isMac);
  document.title = 'Plenora';
}
