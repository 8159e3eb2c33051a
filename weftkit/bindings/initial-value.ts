import type { RenderProp } from '#weftkit/bindings/handle.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';

/** Renders an input that its component writes itself: React, given a value, would hold on to it. */
export const withInitialValue =
  <PartState extends object>(render?: RenderProp<PartState>): RenderProp<PartState> =>
  ({ value, ...props }, state) =>
    renderElement('input', { ...props, defaultValue: value }, render, state);
