/**
 * Props from several sources on one element: looks and refs add up, handlers run one after the other,
 * and otherwise the later source wins.
 */

import type { CSSProperties, Ref, RefCallback, SyntheticEvent } from 'react';
import { declarations } from '#weftkit/core/foundation/kernel/css.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';

export type Props = Record<string, unknown>;
type Handler = (event: unknown, ...given: unknown[]) => unknown;

const STYLES_KEPT = 500;
const styles = new Map<string, CSSProperties>();
const mergedRefs = new WeakMap<object, WeakMap<object, RefCallback<unknown>>>();

export function mergeProps(...sources: (Props | undefined)[]): Props {
  const merged: Props = {};
  for (const source of sources) {
    for (const name in source) addProp(merged, name, source[name]);
  }
  return merged;
}

/** Merges one more prop into those that were merged before. */
export function addProp(merged: Props, name: string, value: unknown) {
  if (value === undefined) return;
  const earlier = merged[name];
  merged[name] = earlier === undefined ? value : mergeProp(name, earlier, value);
}

/** One ref that feeds both; the same one for the same two, so that elements stay bound. */
export function mergeRefs<Element>(
  first: Ref<Element> | undefined,
  second: Ref<Element> | undefined,
): Ref<Element> | undefined {
  if (!first || !second) return first ?? second;
  const seconds = mergedRefs.get(first) ?? new WeakMap<object, RefCallback<unknown>>();
  mergedRefs.set(first, seconds);
  let merged: RefCallback<Element> | undefined = seconds.get(second);
  if (!merged) {
    merged = (element) => {
      return joinReleases([setRef(first, element), setRef(second, element)]);
    };
    seconds.set(second, merged as RefCallback<unknown>);
  }
  return merged;
}

/** A style attribute's text as the framework takes it. */
export function styleObject(text: string): CSSProperties {
  const known = styles.get(text);
  if (known) return known;
  const style = Object.fromEntries(
    declarations(text).map(([name, value]) => [
      name.startsWith('--') ? name : name.replace(/-(.)/g, (_, letter) => letter.toUpperCase()),
      value,
    ]),
  );
  if (styles.size === STYLES_KEPT) styles.clear();
  styles.set(text, style);
  return style;
}

function mergeProp(name: string, earlier: unknown, later: unknown) {
  if (name === 'className') return mergeLooks(earlier, later, (a, b) => `${a} ${b}`);
  if (name === 'style') return mergeLooks(earlier, later, (a, b) => Object.assign({}, a, b));
  if (name === 'ref') return mergeRefs(earlier as Ref<unknown>, later as Ref<unknown>);
  const handlers = typeof earlier === 'function' && typeof later === 'function';
  return handlers && /^on[A-Z]/.test(name) ? chain(earlier as Handler, later as Handler) : later;
}

/** Looks may be functions of the part's state; then so is what they make together. */
function mergeLooks(earlier: unknown, later: unknown, join: (a: unknown, b: unknown) => unknown) {
  const both = (a: unknown, b: unknown) => (a && b ? join(a, b) : a || b);
  if (typeof earlier !== 'function' && typeof later !== 'function') return both(earlier, later);
  return (state: unknown) => both(resolve(earlier, state), resolve(later, state));
}

/** What was given itself, or what it makes of the part's state. */
export const resolve = (given: unknown, state: unknown) =>
  typeof given === 'function' ? given(state) : given;

/** The later handler runs first and may stop the earlier one by preventing the default. */
function chain(earlier: Handler, later: Handler): Handler {
  return (event, ...given) => {
    const result = later(event, ...given);
    if (!isPrevented(event)) earlier(event, ...given);
    return result;
  };
}

function isPrevented(event: unknown) {
  if (typeof event !== 'object' || event === null) return false;
  const { defaultPrevented, nativeEvent } = event as Partial<SyntheticEvent>;
  return defaultPrevented || nativeEvent?.defaultPrevented;
}

function setRef<Element>(ref: Ref<Element>, element: Element | null) {
  if (typeof ref === 'function') {
    const release = ref(element);
    return typeof release === 'function' ? release : () => ref(null);
  }
  if (ref) ref.current = element;
  return () => {
    if (ref) ref.current = null;
  };
}
