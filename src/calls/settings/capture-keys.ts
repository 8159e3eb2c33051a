/** Reads a shortcut from the keys that are pressed while a row of the settings records. */
import { modifiersAccelerator, toAccelerator } from '#app/keys/binding.ts';

type KeyPress = Parameters<typeof toAccelerator>[0];

export type KeyCapture = {
  /** The largest combination of modifiers so far, which counts if no other key comes. */
  modifiers?: string | undefined;
  /** What was chosen; empty for none. */
  chosen?: string | undefined;
  /** Nothing more is read. */
  done?: boolean;
};

type CaptureOptions = {
  /** For keys that count while they are held: modifiers alone will do, and so will a bare key. */
  held: boolean;
  mac: boolean;
};

const partsOf = (accelerator: string) => accelerator.split('+').length;

export function captureDown(
  { modifiers }: KeyCapture,
  press: KeyPress,
  { held, mac }: CaptureOptions,
): KeyCapture {
  if (press.code === 'Backspace' || press.code === 'Delete') return { chosen: '' };
  if (press.code === 'Escape') return { done: true };
  const chosen = toAccelerator(press, mac);
  if (chosen === undefined) {
    const now = held ? modifiersAccelerator(press, mac) : undefined;
    const isLarger = now !== undefined && (!modifiers || partsOf(now) >= partsOf(modifiers));
    return { modifiers: isLarger ? now : modifiers };
  }
  // In every program, a bare key would be taken away from whoever types it.
  if (!held && partsOf(chosen) === 1) return {};
  return { chosen, done: true };
}

export const captureUp = ({ modifiers }: KeyCapture): KeyCapture =>
  modifiers === undefined ? {} : { chosen: modifiers, done: true };
