/*
 * Dresses the kit's popover and offers a hook that closes whichever popup is around the caller.
 */
import type { ComponentProps } from 'react';
import { FLOAT, popupClasses, SLIDE } from '#storybook/src/components/ui/popup-look.ts';
import { holdFocus } from '#storybook/src/lib/hold-focus.ts';
import { styled, styledElement } from '#storybook/src/lib/styled.tsx';
import {
  PopoverContent as KitContent,
  PopoverDescription as KitDescription,
  PopoverTitle as KitTitle,
} from '#weftkit/bindings/popover.tsx';
import { useNearest } from '#weftkit/bindings/scope.tsx';
import { hoverCard } from '#weftkit/core/components/hover-card/hover-card.ts';
import { popover } from '#weftkit/core/components/popover/popover.ts';

export { Popover, PopoverClose, PopoverTrigger } from '#weftkit/bindings/popover.tsx';

const CONTENT = `flex w-72 max-w-(--available-width) max-h-(--available-height) flex-col gap-2 overflow-y-auto px-3.5 py-3 text-note ${FLOAT} ${SLIDE}`;

/**
 * What stands before the spread is a default. That includes `ref`: a caller who passes one
 * replaces `holdFocus`. The second class string takes the place of `CONTENT` when the popover is
 * shown as a sheet.
 */
export const PopoverContent = ({ className, ...props }: ComponentProps<typeof KitContent>) => (
  <KitContent
    ref={holdFocus}
    align="center"
    sideOffset={4}
    {...props}
    className={popupClasses(CONTENT, 'flex flex-col gap-2 px-5 pt-4.5 pb-5', className)}
  />
);

export const PopoverHeader = styledElement('div', 'popover-header', 'flex flex-col');
export const PopoverTitle = styled(KitTitle, 'font-medium');
export const PopoverDescription = styled(KitDescription, 'text-muted-foreground');

/** Closes the popover or the hover card around, for what may also stand elsewhere. */
export function useClosePopover() {
  // Looked up while rendering, since hooks can't run in the click that closes. Either may be
  // missing, and with neither around, closing does nothing.
  const around = [useNearest(popover), useNearest(hoverCard)];
  return () => {
    for (const each of around) each?.api.close();
  };
}
