import { BanIcon } from 'lucide-react';
import { type ReactElement, useRef } from 'react';
import { ColorRow } from '#storybook/src/components/app/mark-picker/color-row.tsx';
import { IconGrid } from '#storybook/src/components/app/mark-picker/icon-grid.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Popover,
  PopoverClose,
  PopoverContent,
  PopoverTrigger,
} from '#storybook/src/components/ui/popover.tsx';
import { Separator } from '#storybook/src/components/ui/separator.tsx';
import type { Mark } from '#storybook/src/lib/marks.ts';
import type { Align, Side } from '#weftkit/core/foundation/platform/sides.ts';

type MarkPickerProps = {
  mark: Mark | null;
  /** Hears of null once neither icon nor colour is left. What it gives is waited for. */
  onChange: (mark: Mark | null) => unknown;
  label?: string | undefined;
  side?: Side | undefined;
  align?: Align | undefined;
  open?: boolean | undefined;
  onOpenChange?: ((open: boolean) => void) | undefined;
  /** What opens it. */
  children: ReactElement;
};

/** Where the icon and the colour of a place are picked. It stays open, so that both can be tried. */
export function MarkPicker({
  mark,
  onChange,
  label = 'Icon and color',
  side = 'bottom',
  align = 'start',
  open,
  onOpenChange,
  children,
}: MarkPickerProps) {
  const { icon, color } = mark ?? {};
  // An icon may still be on its way to the backend while its colour is picked.
  const picked = useRef<{ next: Mark; stored: boolean }>(undefined);
  const pick = (change: Mark) => {
    const next = { icon, color, ...picked.current?.next, ...change };
    const latest = { next, stored: false };
    picked.current = latest;
    const kept = {
      ...(next.icon && { icon: next.icon }),
      ...(next.color && { color: next.color }),
    };
    // Not given back: the picker would wait for it, too.
    void Promise.resolve(onChange(Object.keys(kept).length ? kept : null)).then(() => {
      latest.stored = true;
    });
  };

  return (
    <Popover
      open={open}
      onOpenChange={(isOpen) => {
        if (picked.current?.stored) picked.current = undefined;
        onOpenChange?.(isOpen);
      }}
    >
      <PopoverTrigger render={children} />
      <PopoverContent
        side={side}
        align={align}
        aria-label={label}
        data-agent-confirm="Changes this icon for everybody"
        className="w-80 gap-0 overflow-hidden p-0"
      >
        {({ open: isOpen }) => (
          <>
            <IconGrid
              open={isOpen}
              icon={icon}
              color={color}
              onPick={(next) => pick({ icon: next })}
            />
            <Separator />
            <ColorRow color={color} onPick={(next) => pick({ color: next })} />
            <Separator />
            <PopoverClose
              disabled={!icon && !color}
              onClick={() => pick({ icon: null, color: null })}
              render={
                <Button variant="ghost" className="m-1.25 justify-start font-normal">
                  <BanIcon />
                  Reset icon and color
                </Button>
              }
            />
          </>
        )}
      </PopoverContent>
    </Popover>
  );
}
