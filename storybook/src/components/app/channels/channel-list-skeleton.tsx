/*
 * Stands in for the channel list while it loads, with real headings and grey bars for the rows.
 */
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';

/**
 * The widths serve as React keys too, so none may repeat within a group. They are whole class
 * names because Tailwind finds classes by scanning the source.
 */
const GROUPS = [
  { label: 'Text channels', widths: ['w-20', 'w-28', 'w-16', 'w-24'] },
  { label: 'Voice channels', widths: ['w-24', 'w-20'] },
];

export const ChannelListSkeleton = () => (
  <div role="status" aria-label="Loading channels" className="flex flex-1 flex-col gap-3.5 p-1">
    {GROUPS.map(({ label, widths }) => (
      <div key={label}>
        <p className="flex h-6.5 items-center ps-8.75 font-medium text-caption text-muted-foreground">
          {label}
        </p>
        {widths.map((width) => (
          <div key={width} className="flex h-8 items-center gap-2.75 px-2">
            <Skeleton className="size-4" />
            <Skeleton className={`h-2.5 ${width}`} />
          </div>
        ))}
      </div>
    ))}
  </div>
);
