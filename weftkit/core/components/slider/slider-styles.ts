/** Where the moving parts of a slider stand, as the text of their `style`. */
import { type SliderState, valuesOf } from '#weftkit/core/components/slider/slider-state.ts';
import { percentOf } from '#weftkit/core/components/slider/slider-values.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';

const inputStyle = (writingMode: string | undefined) =>
  css({
    position: 'absolute',
    inset: 0,
    width: '100%',
    height: '100%',
    margin: 0,
    padding: 0,
    border: 0,
    opacity: 0,
    'pointer-events': 'none',
    // Of a native input, browsers tell the direction in which it's written.
    'writing-mode': writingMode,
  });
const ACROSS = inputStyle(undefined);
const UPRIGHT = inputStyle('vertical-lr');

/** Over its whole thumb, where a screen reader finds it, yet neither seen nor pressed. */
export const thumbInputStyle = ({ orientation }: SliderState) =>
  orientation === 'vertical' ? UPRIGHT : ACROSS;

export function thumbStyle(state: SliderState, index: number) {
  const value = valuesOf(state.value)[index] ?? state.min;
  const percent = percentOf(value, state) || 0;
  const place =
    state.orientation === 'vertical'
      ? { bottom: `${percent}%`, left: '50%', translate: '-50% 50%' }
      : {
          // Centred on its place in either writing direction.
          'inset-inline': `calc(${percent}% - 50%) calc(50% - ${percent}%)`,
          'margin-inline': 'auto',
          'justify-self': 'center',
          top: '50%',
          translate: '0 -50%',
        };
  const above = state.last === index ? 1 : undefined;
  return css({
    position: 'absolute',
    ...place,
    'z-index': state.active === index ? 2 : above,
    '--slider-thumb-position': `${percent}%`,
  });
}

export function indicatorStyle(state: SliderState) {
  const values = valuesOf(state.value);
  const start = values.length > 1 ? percentOf(values[0] ?? state.min, state) : 0;
  const size = roundTo(percentOf(values.at(-1) ?? state.min, state) - start, 4);
  const place =
    state.orientation === 'vertical'
      ? { bottom: `${start}%`, height: `${size}%`, left: 0, right: 0 }
      : { 'inset-inline-start': `${start}%`, width: `${size}%`, top: 0, bottom: 0 };
  return css({
    position: 'absolute',
    ...place,
    '--slider-indicator-start': `${start}%`,
    '--slider-indicator-size': `${size}%`,
  });
}
