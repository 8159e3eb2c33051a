import { collapseSpaces } from '#common/texts/spaces.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';

/**
 * Speaks an error that shows up or changes, each text once. One that begins `quiet` is known already:
 * the focus went to the control that it describes.
 */
export function announceError(error: HTMLElement, quiet: boolean) {
  let silent = quiet;
  let said = '';
  const say = () => {
    const text = collapseSpaces(error.textContent);
    if (!text || text === said) return;
    said = text;
    if (!silent && error.isConnected) announce(text, { doc: error.ownerDocument });
  };
  const timer = setTimeout(() => {
    say();
    silent = false;
  });
  const changes = new MutationObserver(say);
  changes.observe(error, { subtree: true, childList: true, characterData: true });
  return () => {
    clearTimeout(timer);
    changes.disconnect();
  };
}
