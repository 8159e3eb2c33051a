import { lazy, type ReactElement, Suspense, useState } from 'react';
import { Popover, PopoverContent, PopoverTrigger } from '#storybook/src/components/ui/popover.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';

// With it come all the emoji there are.
const EmojiPicker = lazy(() => import('#storybook/src/components/app/emoji/emoji-picker.tsx'));

type EmojiPopoverProps = {
  /** What opens it. */
  readonly trigger: ReactElement;
  readonly onPick: (emoji: string) => void;
  /** What a bot that picks one has to ask first. */
  readonly confirm?: string | undefined;
  /** Shows the latest picks in a row of their own. */
  readonly quick?: boolean | undefined;
  /** False leaves the focus where the pick puts it. */
  readonly returnFocus?: boolean | undefined;
  readonly open?: boolean | undefined;
  readonly onOpenChange?: ((open: boolean) => void) | undefined;
  readonly align?: 'start' | 'center' | 'end' | undefined;
};

export function EmojiPopover({
  trigger,
  onPick,
  confirm,
  quick = true,
  returnFocus = true,
  open: given,
  onOpenChange,
  align = 'end',
}: EmojiPopoverProps) {
  const [own, setOwn] = useState(false);
  const setOpen = (next: boolean) => {
    setOwn(next);
    onOpenChange?.(next);
  };
  return (
    <Popover open={given ?? own} onOpenChange={setOpen}>
      <PopoverTrigger render={trigger} />
      <PopoverContent
        align={align}
        aria-label="Pick an emoji"
        data-agent-confirm={confirm}
        finalFocus={returnFocus ? undefined : 'none'}
        className="h-86 w-82 overflow-hidden p-0"
      >
        <Suspense fallback={<Spinner className="m-auto text-muted-foreground" />}>
          <EmojiPicker
            quick={quick}
            onPick={(emoji) => {
              // The pick may move the focus, which then doesn't return.
              onPick(emoji);
              setOpen(false);
            }}
          />
        </Suspense>
      </PopoverContent>
    </Popover>
  );
}
