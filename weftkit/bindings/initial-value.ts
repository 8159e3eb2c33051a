import type { Props } from '#weftkit/bindings/merge-props.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';

/** Renders an input that its component writes itself: React, given a value, would hold on to it. */
export const renderInitialValue = ({ value, ...props }: Props) =>
  renderElement('input', { ...props, defaultValue: value });
