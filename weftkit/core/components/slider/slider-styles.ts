/** Where the moving parts of a slider stand, as the text of their `style`. */
import { type SliderState, valuesOf } from '#weftkit/core/components/slider/slider-state.ts';
import { percentOf } from '#weftkit/core/components/slider/slider-values.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';

const THUMB_INPUT = css({
  position: 'absolute',
  inset: 0,
  width: '100%',
  height: '100%',
  margin: 0,
  padding: 0,
  border: 0,
  opacity: 0,
  'pointer-events': 'none',
  // Nobody sees the track and the knob that the browser puts into it.
  'content-visibility': 'hidden',
});
// Of a native input, browsers tell the direction in which it's written.
const UPRIGHT = css({ 'writing-mode': 'vertical-lr' });

const covered = new WeakSet<Document>();

/**
 * Lays a thumb's input over its whole thumb, where a screen reader finds it, yet neither seen nor pressed.
 * One rule for all of them costs a long form much less than a style for each.
 */
export function coverThumb(input: HTMLElement) {
  const { ownerDocument: doc } = input;
  if (input.getRootNode() instanceof ShadowRoot) {
    // The page's rules end there.
    const upright = input.ariaOrientation === 'vertical' ? UPRIGHT : '';
    input.style.cssText = `${THUMB_INPUT};${upright}`;
  } else if (!covered.has(doc)) {
    covered.add(doc);
    const rule = (selector: string, style: string) =>
      `[data-slot="slider-thumb-input"]${selector} { ${style.replaceAll(';', ' !important;')} !important }`;
    writeStyle(
      doc,
      'weftkit-slider',
      rule('', THUMB_INPUT) + rule('[aria-orientation="vertical"]', UPRIGHT),
    );
  }
}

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
