/*
 * Shows buttons by variant, by state and by size, with inputs and icon buttons next to them for
 * comparing heights. The first example is driven by a table of variants, the second by a list of
 * sizes.
 */
import { Pin, Smile } from 'lucide-react';
import { Button, type ButtonVariant } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * One row of the grid for each pair. The variant is also the React key, so list it once.
 */
const LABELS: readonly (readonly [ButtonVariant, string])[] = [
  ['default', 'Invite'],
  ['secondary', 'Rejoin'],
  ['outline', 'Try again'],
  ['ghost', 'Unmute'],
  ['link', 'See your plan'],
  ['destructive', 'Delete'],
];

/**
 * A promise that never settles: after a click, a button that waits for its handler keeps waiting.
 */
const never = () => new Promise(() => {});

/**
 * In the size example, the icon button needs its own size name: 'default' becomes 'icon', and 'xs'
 * becomes 'icon-xs'.
 */
export const examples: Examples = {
  // Each row's wrapper uses display: contents, so its caption and three buttons become cells of
  // the four-column grid themselves. A fifth child would push later rows out of line.
  Button: () => (
    <div data-wide="" className="grid grid-cols-[5.5rem_repeat(3,minmax(0,7rem))] gap-2.5">
      {LABELS.map(([variant, label]) => (
        <div key={variant} className="contents">
          <span className="self-center text-caption text-muted-foreground">{variant}</span>
          <Button variant={variant}>{label}</Button>
          <Button variant={variant} onClick={never}>
            {label}
          </Button>
          <Button variant={variant} disabled>
            {label}
          </Button>
        </div>
      ))}
    </div>
  ),

  'What stands in one line is equally high': () => (
    <div className="grid grid-cols-1 gap-2.5">
      {(['xs', 'sm', 'default', 'lg'] as const).map((size) => (
        <div key={size} className="flex flex-wrap gap-2">
          <Button size={size}>Save</Button>
          <Button size={size} variant="outline">
            Cancel
          </Button>
          <Button
            size={size === 'default' ? 'icon' : `icon-${size}`}
            variant="outline"
            aria-label="Pin"
          >
            <Pin />
          </Button>
          <Input size={size} placeholder="Name" aria-label="Name" />
        </div>
      ))}
      <div className="flex flex-wrap gap-2">
        <Button variant="ghost" size="icon" aria-label="Add an emoji">
          <Smile />
        </Button>
        <Button variant="ghost" size="icon" aria-label="Members" aria-pressed="true">
          <Smile />
        </Button>
        <Button variant="ghost" size="icon" aria-label="Add an emoji" disabled>
          <Smile />
        </Button>
      </div>
    </div>
  ),
};
