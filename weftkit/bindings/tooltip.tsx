/*
 * Binds the tooltip's core to React. The root and its container hook come from the shared popup
 * code, the trigger and content from the parts. A trigger finds its tooltip around it or through a
 * controller, and falls back to a plain button.
 */
import { createParts, type PartProps } from '#weftkit/bindings/create-parts.tsx';
import { PlainTrigger, renderPopup, useConnected } from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { tooltip } from '#weftkit/core/components/tooltip/tooltip.ts';

type Slots = typeof tooltip.slots;

const parts = createParts(tooltip, { trigger: 'button', content: 'div', arrow: 'div' });

const { Root, useContainer } = createPopupRoot(tooltip);

export const Tooltip = Root;
export const TooltipArrow = parts.Arrow;

/** What the tooltip around it is about, or the one behind its controller; else a plain button. */
export function TooltipTrigger({
  controller,
  ...props
}: PartProps<Slots, 'trigger', 'button'> & { readonly controller?: unknown }) {
  // Only a connected trigger has a use for the payload, so it's taken out before the rest goes to
  // the plain button.
  const { payload: _payload, ...plain } = props;
  return useConnected(tooltip, controller, <parts.Trigger {...props} />, () => (
    <PlainTrigger {...plain} />
  ));
}

export function TooltipContent(props: PartProps<Slots, 'content', 'div'>) {
  // The prop goes through the root's hook, and the result decides where the popup is rendered.
  const container = useContainer(props.container);
  return renderPopup(<parts.Content {...props} />, container);
}
