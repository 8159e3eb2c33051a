/*
 * Renders a `button` element driven by the button primitive. The given props are split into
 * options, which feed the primitive, and element props, which go to the root part. A click passes
 * through the primitive first, which decides whether `onClick` runs, and a cancelled native event
 * is then made known to React's event as well.
 */
import type { MouseEvent } from 'react';
import { splitOptions } from '#weftkit/bindings/create-parts.tsx';
import type { ElementProps, SlotState } from '#weftkit/bindings/handle.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { usePartElement } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { button } from '#weftkit/core/components/button/button.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

type Options = {
  readonly disabled?: boolean | undefined;
  readonly focusableWhenDisabled?: boolean | undefined;
  readonly type?: 'button' | 'submit' | 'reset' | undefined;
  /** What a screen reader says while the press takes its time. */
  readonly pendingAnnouncement?: string | undefined;
  readonly debug?: boolean | undefined;
  /** A promise that it gives shows the button as pending, and a failure stays as its error. */
  readonly onClick?:
    | ((event: MouseEvent<HTMLButtonElement>, details: ChangeDetails) => unknown)
    | undefined;
};

export type ButtonProps = Options &
  Omit<ElementProps<'button', SlotState<typeof button.slots, 'root'>>, keyof Options>;

export function Button({ onClick, render, ...given }: ButtonProps) {
  const [options, props] = splitOptions(button, given);
  const handle = usePrimitive(button, options);
  const press = (event: MouseEvent<HTMLButtonElement>) => {
    const { nativeEvent } = event;
    // A click whose default was already prevented natively reaches neither the primitive nor
    // `onClick`.
    if (nativeEvent.defaultPrevented) return;
    // The caller gets React's event although the primitive works on the native one. What `onClick`
    // returns is passed back, because a returned promise is what makes the button pending.
    handle.api.internal.press(nativeEvent, (_event, details) => onClick?.(event, details));
    // React's event keeps its own flag, so a native event cancelled during the press must be
    // cancelled here too, or `isDefaultPrevented()` would still say false to handlers further up.
    if (nativeEvent.defaultPrevented) event.preventDefault();
  };
  return usePartElement(
    handle,
    'root',
    {},
    {
      ...props,
      // `onClick` stands after the spread, so `press` wins over a click handler that comes with
      // the element's props.
      render: (element, state) =>
        renderElement('button', { ...element, onClick: press }, render, state),
    },
  );
}
