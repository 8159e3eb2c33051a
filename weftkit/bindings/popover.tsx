/*
 * Makes the React parts of the popover out of its core primitive. The root creates the handle and
 * puts it in scope, where the parts look it up. Trigger and content are wrapped, one to find its
 * popover and the other to find its container.
 */
import { createParts, type PartProps } from '#weftkit/bindings/create-parts.tsx';
import {
  PlainTrigger,
  popupRender,
  sheetViewport,
  useConnected,
} from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { useHandle } from '#weftkit/bindings/scope.tsx';
import { popover } from '#weftkit/core/components/popover/popover.ts';

type Slots = typeof popover.slots;

const parts = createParts(popover, {
  trigger: 'button',
  content: 'div',
  title: 'h2',
  description: 'p',
  close: 'button',
  arrow: 'div',
});

const { Root, useContainer } = createPopupRoot(popover);

export const Popover = Root;
export const {
  Title: PopoverTitle,
  Description: PopoverDescription,
  Close: PopoverClose,
  Arrow: PopoverArrow,
} = parts;

/** Opens the popover around it, or the one behind its controller; without any it's a plain button. */
export function PopoverTrigger({
  controller,
  ...props
}: PartProps<Slots, 'trigger', 'button'> & { readonly controller?: unknown }) {
  // These two mean something only to a connected trigger. Left in, they would be passed on to the
  // plain button's element.
  const { shortcut: _shortcut, payload: _payload, ...plain } = props;
  return useConnected(popover, controller, <parts.Trigger {...props} />, () => (
    <PlainTrigger {...plain} />
  ));
}

export function PopoverContent({ render, ...props }: PartProps<Slots, 'content', 'div'>) {
  const handle = useHandle(popover);
  const container = useContainer(props.container);
  // Works from the inside out: the viewport goes around the caller's element first, and the whole
  // is then put into the container, unless it's `inline`.
  const shown = sheetViewport(handle, render);
  return <parts.Content {...props} render={popupRender(shown, container, props.inline)} />;
}
