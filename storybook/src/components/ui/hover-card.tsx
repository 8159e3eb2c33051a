/*
 * Gives the kit's hover card the shared floating look, with a width that yields to the room
 * available, and passes its root and trigger through unchanged.
 */
import { FLOAT } from '#storybook/src/components/ui/popup-look.ts';
import { styled } from '#storybook/src/lib/styled.tsx';
import { HoverCardContent as KitContent } from '#weftkit/bindings/hover-card.tsx';

export { HoverCard, HoverCardTrigger } from '#weftkit/bindings/hover-card.tsx';

export const HoverCardContent = styled(
  KitContent,
  `w-72 max-w-(--available-width) px-3.5 py-3 text-note ${FLOAT} duration-150 data-ending-style:duration-150 motion-reduce:transition-none motion-safe:data-ending-style:scale-96`,
  { sideOffset: 6 },
);
