import type { LucideIcon } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#storybook/src/components/ui/popover.tsx';
import { withClasses } from '#storybook/src/lib/styled.tsx';

type ChannelPanelPopoverProps = {
  icon: LucideIcon;
  label: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Lies over the icon. */
  indicator?: ReactNode;
} & Omit<ComponentProps<typeof PopoverContent>, 'open' | 'label'>;

type PanelHeaderProps = { icon: LucideIcon; children: ReactNode; controls?: ReactNode };

/** Names a panel, above what it lists. */
export const PanelHeader = ({ icon: Icon, children, controls }: PanelHeaderProps) => (
  <header className="flex h-12 shrink-0 items-center gap-2.5 border-b ps-3.5 pe-2">
    <Icon className="text-muted-foreground" />
    <h2 className="me-auto truncate font-semibold text-body">{children}</h2>
    {controls}
  </header>
);

/** What a panel lists, one below the other. */
export const PanelList = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-0 flex-1 flex-col gap-1.5 overflow-y-auto overscroll-contain p-2">
    {children}
  </div>
);

/** A button in a channel's header with a panel that hangs from it. What is in it lives while it's open. */
export function ChannelPanelPopover({
  icon: Icon,
  label,
  open,
  onOpenChange,
  indicator,
  className,
  ...content
}: ChannelPanelPopoverProps) {
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      <PopoverTrigger
        render={<Button variant="ghost" size="icon" label={label} />}
        className="relative"
      >
        <Icon />
        {indicator}
      </PopoverTrigger>
      <PopoverContent
        aria-label={label}
        align="end"
        {...content}
        className={withClasses(
          'max-h-[min(35rem,80vh,var(--available-height))] w-105 max-w-[calc(100vw-2rem)] gap-0 overflow-hidden p-0',
          className,
        )}
      />
    </Popover>
  );
}
