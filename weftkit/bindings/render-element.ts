import { cloneElement, type ReactNode } from 'react';
import { jsx } from 'react/jsx-runtime';
import type { RenderProp } from '#weftkit/bindings/handle.ts';
import { mergeProps, type Props, resolve } from '#weftkit/bindings/merge-props.ts';

const LOOKS = ['className', 'style', 'children'];

/** Whether what is rendered depends on the part's state. */
export const readsState = (render: unknown, props: Props) =>
  typeof render === 'function' || LOOKS.some((name) => typeof props[name] === 'function');

/**
 * Renders the props of a part in the way its caller wants: as a `tag`, as an element of theirs, or by
 * a function.
 */
export function renderElement(
  tag: string,
  props: Props,
  render?: RenderProp<never>,
  state: object = {},
): ReactNode {
  let resolved = props;
  for (const name of LOOKS) {
    if (typeof props[name] !== 'function') continue;
    resolved = { ...resolved, [name]: resolve(props[name], state) };
  }
  if (typeof render === 'function') return render(resolved, state as never);
  // Triggers are buttons by themselves, but nobody could write into a field that became one.
  const host = render ? render.type : tag;
  if (resolved.type === 'button' && typeof host === 'string' && host !== 'button') {
    resolved = { ...resolved, type: undefined };
  }
  if (!render) return jsx(tag as 'div', resolved);
  // What the element says itself stands nearest to the person who wrote it, so it comes last.
  return cloneElement(render, mergeProps(resolved, render.props as Props));
}
