import { FLOAT, SLIDE } from '#storybook/src/components/ui/popup-look.ts';
import { styled, styledElement } from '#storybook/src/lib/styled.tsx';
import {
  PopoverContent as KitContent,
  PopoverDescription as KitDescription,
  PopoverTitle as KitTitle,
} from '#weftkit/bindings/popover.tsx';

export { Popover, PopoverClose, PopoverTrigger } from '#weftkit/bindings/popover.tsx';

export const PopoverContent = styled(
  KitContent,
  `flex w-72 max-w-(--available-width) max-h-(--available-height) flex-col gap-2 overflow-y-auto px-3.5 py-3 text-note ${FLOAT} ${SLIDE}`,
  { align: 'center', sideOffset: 4 },
);

export const PopoverHeader = styledElement('div', 'popover-header', 'flex flex-col');
export const PopoverTitle = styled(KitTitle, 'font-medium');
export const PopoverDescription = styled(KitDescription, 'text-muted-foreground');
