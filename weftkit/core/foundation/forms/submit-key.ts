import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

/** Whether a key press submits a text of several lines: "enter" is Enter alone, all else with the command key. */
export function isSubmitKey(event: KeyboardEvent, shortcut: string) {
  const { key, shiftKey, altKey, metaKey, ctrlKey } = event;
  if (key !== 'Enter' || shiftKey) return false;
  const command = isApple() ? metaKey : ctrlKey;
  return shortcut === 'enter' ? !command && !altKey : command;
}
