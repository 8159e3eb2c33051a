import { createParts, type PartProps } from '#weftkit/bindings/create-parts.tsx';
import { Connected, PlainTrigger, renderPopup } from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { useNearest } from '#weftkit/bindings/scope.tsx';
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
  const isInside = useNearest(tooltip) !== undefined;
  // The short way, since pages hold hundreds of them.
  if (isInside && !controller) return <parts.Trigger {...props} />;
  const { payload: _payload, ...plain } = props;
  return (
    <Connected
      primitive={tooltip}
      controller={controller}
      fallback={() => <PlainTrigger {...plain} />}
    >
      <parts.Trigger {...props} />
    </Connected>
  );
}

export function TooltipContent(props: PartProps<Slots, 'content', 'div'>) {
  const container = useContainer(props.container);
  return renderPopup(<parts.Content {...props} />, container);
}
