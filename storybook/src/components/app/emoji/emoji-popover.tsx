import { type ReactElement, useState } from 'react';
import { EmojiPicker } from '#storybook/src/components/app/emoji/emoji-picker.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#storybook/src/components/ui/popover.tsx';
import { loadEmojiData } from '#storybook/src/lib/emoji/emoji-data.ts';

/** Whoever comes near the button is about to open it, and is to find the emoji there. */
const loadAhead = () => {
  loadEmojiData().catch(() => {
    // The picker tries again.
  });
};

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
      <PopoverTrigger render={trigger} onPointerEnter={loadAhead} onFocus={loadAhead} />
      <PopoverContent
        align={align}
        aria-label="Pick an emoji"
        data-agent-confirm={confirm}
        finalFocus={returnFocus ? undefined : 'none'}
        className="h-86 w-82 overflow-hidden p-0"
      >
        <EmojiPicker
          quick={quick}
          onPick={(emoji) => {
            // The pick may move the focus, which then doesn't return.
            onPick(emoji);
            setOpen(false);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
