/** The frame in which a message is written, with all that stands in its row. */
import { ArrowUp } from 'lucide-react';
import { type ComponentProps, useEffect, useState } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { styledElement, withClasses } from '#storybook/src/lib/styled.tsx';

type ComposerProps = ComponentProps<'form'> & {
  /** A bar stands right on top of it. */
  attached?: boolean;
};

export const Composer = ({ attached = false, className, ...props }: ComposerProps) => (
  <form
    data-slot="composer"
    {...props}
    className={cn(
      'inset-ring inset-ring-input rounded-composer bg-card transition-[box-shadow] has-[:is([contenteditable=true],textarea):focus]:inset-ring-ring',
      attached && WITH_BAR,
      className,
    )}
  />
);

/** One edge goes round both the composer and the bar on top of it. */
const WITH_BAR =
  'inset-ring-0! before:inset-ring before:inset-ring-input has-[:is([contenteditable=true],textarea):focus]:before:inset-ring-ring relative rounded-t-none before:pointer-events-none before:absolute before:inset-x-0 before:-top-9 before:bottom-0 before:rounded-composer before:transition-[box-shadow]';

/** Its buttons stay level with the last line as the text grows. */
export const ComposerRow = styledElement(
  'div',
  'composer-row',
  'relative flex min-h-12 items-end gap-0.5 py-1.5 ps-0.5 pe-1.5',
);

/** Where names are written as plain text. */
export const ComposerField = ({ className, ...props }: ComponentProps<typeof Textarea>) => (
  <Textarea
    rows={1}
    {...props}
    className={withClasses(
      'max-h-[50dvh] min-h-9 flex-1 inset-ring-0! rounded-none bg-transparent px-0 py-1.75 text-read ring-0!',
      className,
    )}
  />
);

export const ComposerButton = ({ className, ...props }: ButtonProps) => (
  <Button
    variant="ghost"
    size="icon-lg"
    {...props}
    className={withClasses('[&_.lucide]:size-4.5', className)}
  />
);

export const ComposerSend = ({ children, className, ...props }: ButtonProps) => (
  <Button
    type="submit"
    size="icon-lg"
    aria-label="Send"
    data-agent-confirm="Sends this message as you"
    {...props}
    className={withClasses(
      '[&_.lucide]:size-4.5 data-disabled:bg-transparent data-disabled:text-muted-foreground',
      className,
    )}
  >
    {children ?? <ArrowUp />}
  </Button>
);

/** Most sends are over before anybody could read it. */
const SLOW_MS = 1_200;

export function ComposerSending() {
  const [slow, setSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <span role="status" className="self-center px-1 text-caption text-muted-foreground">
      {slow && <span className="transition-opacity duration-200 starting:opacity-0">Sending…</span>}
    </span>
  );
}

type ComposerCountProps = {
  length: number;
  max: number;
  /** How near to the end it shows. */
  near?: number;
};

export const ComposerCount = ({ length, max, near = 500 }: ComposerCountProps) =>
  length > max - near && (
    <span
      className={cn(
        // A text that long is high: it keeps its width below the count, and so its lines and its caret.
        'absolute end-2 bottom-13 px-1 text-muted-foreground text-tiny tabular-nums',
        length > max && 'text-destructive',
      )}
    >
      {length}/{max}
    </span>
  );
