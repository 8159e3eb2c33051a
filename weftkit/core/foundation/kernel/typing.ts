const NOT_TYPED_IN = 'button checkbox radio submit reset range color file image'.split(' ');

/** Whether a key press there is meant for the text. */
export function isTypingIn(target: EventTarget | null | undefined) {
  if (!(target instanceof HTMLElement)) return false;
  if (target instanceof HTMLInputElement) return !NOT_TYPED_IN.includes(target.type);
  return target.isContentEditable || target.matches('textarea, select');
}
