import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { ToolbarButton } from '#storybook/src/components/ui/toolbar.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#storybook/src/components/ui/tooltip.tsx';

type ActionButtonProps = ComponentProps<typeof ToolbarButton> & {
  readonly icon: LucideIcon;
  readonly label: string;
};

/**
 * A button in a message's toolbar, also one that opens something. Each says what it is in the same way: the
 * words of the one beside it would stay otherwise, as the pointer may still be on its way to them.
 */
export const ActionButton = ({ icon: Icon, label, ...props }: ActionButtonProps) => (
  <Tooltip>
    <TooltipTrigger render={<ToolbarButton aria-label={label} {...props} />}>
      <Icon />
    </TooltipTrigger>
    <TooltipContent>{label}</TooltipContent>
  </Tooltip>
);
