/** A field over commands, and lists of commands without one. */
import { Check, Search } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  CommandGroupLabel,
  Command as KitCommand,
  CommandEmpty as KitEmpty,
  CommandGroup as KitGroup,
  CommandInput as KitInput,
  CommandItem as KitItem,
  CommandList as KitList,
  CommandSeparator as KitSeparator,
} from '#weftkit/bindings/command.tsx';

export { CommandItems } from '#weftkit/bindings/command.tsx';

/**
 * A flex column that may shrink (`min-h-0`) is what lets the list inside it scroll. The search
 * dialog has a maximum height and clips its overflow, so without this the last rows would be cut
 * off there.
 */
export const Command = styled(KitCommand, 'flex min-h-0 flex-col', { loop: true });

/**
 * Takes whatever `Command` takes; only the four props named here go to the dialog around it.
 */
type CommandDialogProps = ComponentProps<typeof Command> & {
  /** Both are read out only. */
  readonly title: string;
  readonly description?: string;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
};

/**
 * The caller holds the open state: closing only reports through `onOpenChange`, and the dialog
 * goes once `open` comes back false. An empty description renders no element, just as a left-out
 * one does.
 */
export const CommandDialog = ({
  title,
  description,
  open,
  onOpenChange,
  ...props
}: CommandDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent size="search" initialFocus="input">
      <DialogTitle className="sr-only">{title}</DialogTitle>
      {description && <DialogDescription className="sr-only">{description}</DialogDescription>}
      <Command {...props} />
    </DialogContent>
  </Dialog>
);

/**
 * The wide end padding keeps typed text from running under the close button, which the search
 * dialog places in this same row. `dir` stands before the spread, so a caller can replace it,
 * while `className` is taken out and merged, so the base classes stay.
 */
export const CommandInput = ({ className, ...props }: ComponentProps<typeof KitInput>) => (
  <div className="flex h-13.5 shrink-0 items-center gap-3 border-b ps-4.5 pe-14">
    <Search className="size-4.5 text-muted-foreground" />
    <KitInput
      dir="auto"
      {...props}
      className={withClasses(
        'min-w-0 flex-1 bg-transparent text-title outline-hidden placeholder:text-muted-foreground',
        className,
      )}
    />
  </div>
);

/** Rows that are given as data have no component of ours, so the list dresses all of them. */
export const CommandList = styled(
  KitList,
  [
    'fade-below min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 pt-1 pb-2',
    '**:[[role=option]]:flex **:[[role=option]]:h-9 **:[[role=option]]:min-w-0 **:[[role=option]]:cursor-default **:[[role=option]]:select-none **:[[role=option]]:items-center **:[[role=option]]:gap-2.75 **:[[role=option]]:rounded-md **:[[role=option]]:px-2.5',
    '**:[[role=option][hidden]]:hidden **:[[data-highlighted]]:bg-accent-strong **:data-disabled:opacity-50',
    '**:data-[slot=command-group-label]:px-2.5 **:data-[slot=command-group-label]:pt-2.5 **:data-[slot=command-group-label]:pb-1.25 **:data-[slot=command-group-label]:font-medium **:data-[slot=command-group-label]:text-caption **:data-[slot=command-group-label]:leading-body **:data-[slot=command-group-label]:text-muted-foreground',
  ].join(' '),
);

/**
 * The kit's own type for children is replaced by plain nodes, because they are rendered here as
 * siblings after the heading.
 */
type GroupProps = Omit<ComponentProps<typeof KitGroup>, 'children'> & {
  readonly heading: ReactNode;
  readonly children?: ReactNode;
};

/**
 * The label has to be rendered inside the kit's group, ahead of the rows, for the list's label
 * styles and the grouping to apply to it.
 */
export const CommandGroup = ({ heading, children, ...props }: GroupProps) => (
  <KitGroup {...props}>
    <CommandGroupLabel>{heading}</CommandGroupLabel>
    {children}
  </KitGroup>
);

export type CommandItemProps = Omit<ComponentProps<typeof KitItem>, 'children'> & {
  /** Only where rows are picked rather than run. */
  readonly checked?: boolean | undefined;
  readonly children?: ReactNode;
};

/**
 * Undefined and false differ. With undefined there is no `aria-checked` and no tick; with false
 * the row is announced as unchecked and the tick is there but invisible, so it keeps its width and
 * rows don't shift when picked. An `aria-checked` passed by the caller wins over the derived one,
 * but doesn't change the tick.
 */
export const CommandItem = ({ checked, children, ...props }: CommandItemProps) => (
  <KitItem aria-checked={checked} {...props}>
    {children}
    {checked !== undefined && (
      <Check className={cn('ms-auto text-primary', !checked && 'invisible')} />
    )}
  </KitItem>
);

/**
 * With no content it is hidden altogether, or its padding would leave a blank gap.
 */
export const CommandEmpty = styled(
  KitEmpty,
  'px-4 py-8 text-center text-muted-foreground empty:hidden',
);

/**
 * `ms-auto` works because the list makes its rows flex containers: it pushes the keys to the row's
 * end.
 */
export const CommandShortcut = ({ className, ...props }: ComponentProps<'span'>) => (
  <span {...props} className={cn('ms-auto text-caption text-muted-foreground', className)} />
);

export const CommandSeparator = styled(KitSeparator, 'mx-2.5 my-1 h-px bg-border');
