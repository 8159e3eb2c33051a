import { type ComposingPress, isComposing } from '#weftkit/core/foundation/kernel/events.ts';
import type { StepMove } from '#weftkit/core/foundation/number/steps.ts';

/** To one end of the range, or a step. */
type KeyMove = { readonly bound: 'min' | 'max' } | StepMove;

type StepModifiers = { readonly shiftKey?: boolean; readonly altKey?: boolean };
export type KeyPress = ComposingPress & StepModifiers & { readonly key: string };

type KeyOptions = {
  readonly orientation?: 'horizontal' | 'vertical';
  readonly dir?: 'ltr' | 'rtl';
  /** Which arrows step; text fields need the horizontal ones for the caret. */
  readonly arrows?: 'all' | 'horizontal' | 'vertical';
};

/** What a key asks of a number; nothing for keys that ask nothing. */
export function stepFromKey(press: KeyPress, options: KeyOptions = {}): KeyMove | undefined {
  const { key } = press;
  if (isComposing(press)) return undefined;
  if (key === 'Home') return { bound: 'min' };
  if (key === 'End') return { bound: 'max' };
  if (key === 'PageUp') return { direction: 1, size: 'large' };
  if (key === 'PageDown') return { direction: -1, size: 'large' };
  const direction = arrowDirection(key, options);
  return direction && { direction, size: stepSize(press) };
}

/** How far one step goes with the keys that are held meanwhile. */
export function stepSize({ shiftKey, altKey }: StepModifiers): StepMove['size'] {
  if (shiftKey) return 'large';
  return altKey ? 'small' : 'step';
}

function arrowDirection(
  key: string,
  { orientation = 'horizontal', dir = 'ltr', arrows = 'all' }: KeyOptions,
): 1 | -1 | undefined {
  if (arrows !== 'horizontal') {
    if (key === 'ArrowUp') return 1;
    if (key === 'ArrowDown') return -1;
  }
  if (arrows !== 'vertical') {
    const mirrored = dir === 'rtl' && orientation === 'horizontal';
    if (key === 'ArrowRight') return mirrored ? -1 : 1;
    if (key === 'ArrowLeft') return mirrored ? 1 : -1;
  }
  return undefined;
}
