/*
 * Builds the parts of a hover card from its primitive and lets a trigger work in three places:
 * inside a card, apart from it through a controller, or with neither. The content is rendered
 * through the container that the root's `useContainer` gives.
 */
import { createParts, type PartProps } from '#weftkit/bindings/create-parts.tsx';
import { popupRender, useConnected } from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { hoverCard } from '#weftkit/core/components/hover-card/hover-card.ts';

type Slots = typeof hoverCard.slots;

const parts = createParts(hoverCard, { trigger: 'a', content: 'div', arrow: 'div' });

const { Root, useContainer } = createPopupRoot(hoverCard);

export const HoverCard = Root;
export const HoverCardArrow = parts.Arrow;

/** Shows the card around it, or the one behind its controller; without any it's a plain link. */
export function HoverCardTrigger({
  controller,
  ...props
}: PartProps<Slots, 'trigger', 'a'> & { readonly controller?: unknown }) {
  // `payload` is no attribute of a link, so the plain one goes without it. `render` is taken out
  // because `renderElement` expects it separately, with a state that is always closed.
  const { payload: _payload, render, ...plain } = props;
  return useConnected(hoverCard, controller, <parts.Trigger {...props} />, () =>
    renderElement('a', plain, render, { open: false }),
  );
}

export function HoverCardContent({ render, ...props }: PartProps<Slots, 'content', 'div'>) {
  const container = useContainer(props.container);
  return <parts.Content {...props} render={popupRender(render, container)} />;
}
