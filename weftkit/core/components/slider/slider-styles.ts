/** Where the parts of a slider stand. What moves them is in their `style`, and the rest in rules for all. */
import { type SliderState, valuesOf } from '#weftkit/core/components/slider/slider-state.ts';
import { percentOf } from '#weftkit/core/components/slider/slider-values.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { firmRule, styleScopeOf, writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';

const PLACE = 'var(--slider-thumb-position)';
const START = 'var(--slider-indicator-start)';
const SIZE = 'var(--slider-indicator-size)';

const part = (name: string, rest = '') => `[data-slot="slider-${name}"]${rest}`;
const UPRIGHT = '[data-orientation="vertical"]';
const LEVEL = '[data-orientation="horizontal"]';

const RULES = [
  firmRule(part('control'), { 'touch-action': 'none' }),
  firmRule(part('track'), { position: 'relative' }),
  firmRule(part('indicator'), { position: 'absolute' }),
  firmRule(part('indicator', LEVEL), {
    'inset-inline-start': START,
    width: SIZE,
    top: 0,
    bottom: 0,
  }),
  firmRule(part('indicator', UPRIGHT), { bottom: START, height: SIZE, left: 0, right: 0 }),
  firmRule(part('thumb'), { position: 'absolute' }),
  firmRule(part('thumb', LEVEL), {
    // Centred on its place in either writing direction.
    'inset-inline': `calc(${PLACE} - 50%) calc(50% - ${PLACE})`,
    'margin-inline': 'auto',
    'justify-self': 'center',
    top: '50%',
    translate: '0 -50%',
  }),
  firmRule(part('thumb', UPRIGHT), { bottom: PLACE, left: '50%', translate: '-50% 50%' }),
  // It lies over its whole thumb, where a screen reader finds it, yet neither seen nor pressed.
  firmRule(part('thumb-input'), {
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
  }),
  // Of a native input, browsers tell the direction in which it's written.
  firmRule(part('thumb-input', '[aria-orientation="vertical"]'), { 'writing-mode': 'vertical-lr' }),
].join(' ');

const styled = new WeakSet<object>();

export function styleSliders(element: Element) {
  const scope = styleScopeOf(element);
  if (styled.has(scope)) return;
  styled.add(scope);
  writeStyle(scope, 'weftkit-slider', RULES);
}

export function thumbStyle(state: SliderState, index: number) {
  const value = valuesOf(state.value)[index] ?? state.min;
  const above = state.last === index ? 1 : undefined;
  return css({
    '--slider-thumb-position': `${percentOf(value, state) || 0}%`,
    'z-index': state.active === index ? 2 : above,
  });
}

export function indicatorStyle(state: SliderState) {
  const values = valuesOf(state.value);
  const start = values.length > 1 ? percentOf(values[0] ?? state.min, state) : 0;
  const size = roundTo(percentOf(values.at(-1) ?? state.min, state) - start, 4);
  return css({ '--slider-indicator-start': `${start}%`, '--slider-indicator-size': `${size}%` });
}
