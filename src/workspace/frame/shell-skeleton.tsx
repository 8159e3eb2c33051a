/*
 * Draws placeholders in the layout of the workspace: navigation, a screen with header, messages
 * and composer, and the members. The two side columns read their widths through usePanelWidth, so
 * they already stand as the person last left them. Bar and FaceRow are the small pieces the larger
 * parts share, and MessagesSkeleton can also be used by itself.
 */
import type { ReactNode } from 'react';
import { usePanelWidth } from '#src/workspace/frame/panel-widths.ts';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';

/** The frame before there is anything to put in it. A load that is quick enough shows none of it. */
export const ShellSkeleton = () => (
  <div
    role="status"
    aria-label="Loading Plenora"
    className="flex h-full gap-1 px-1 pb-1 opacity-100 transition-opacity delay-150 duration-200 starting:opacity-0"
  >
    <Navigation />
    <div className="flex min-w-0 flex-1 flex-col rounded-xl bg-background shadow-sheet">
      <div className="flex h-12 items-center border-b ps-text-edge">
        <Bar className="w-40" />
      </div>
      <div className="flex-1" />
      <MessagesSkeleton />
      <Skeleton className="mx-margin mt-2 mb-margin h-12 rounded-composer" />
    </div>
    <Members />
  </div>
);

/**
 * Goes below the md breakpoint, while Members goes below lg already, so a narrowing window loses
 * the members first. The class names in the array are also the React keys, so no two of them may
 * be equal; the w-20 above stands outside it.
 */
function Navigation() {
  return (
    <div style={{ width: usePanelWidth('navigation') + 2 }} className="flex flex-col max-md:hidden">
      <div className="flex h-12 items-center gap-2 px-2">
        <Skeleton className="size-6 rounded-row" />
        <Bar className="w-32" />
      </div>
      <div className="flex flex-1 flex-col gap-4.5 px-3 pt-4">
        <Bar className="w-20" />
        {['w-24', 'w-32', 'w-20', 'w-28'].map((width) => (
          <Bar key={width} className={width} />
        ))}
      </div>
      <FaceRow className="h-12 px-2" />
    </div>
  );
}

/**
 * The strings are nothing but keys: one more of them is one more row.
 */
function Members() {
  return (
    <div
      style={{ width: usePanelWidth('members') }}
      className="flex flex-col gap-3 px-3 pt-4 max-lg:hidden"
    >
      <Bar className="w-20" />
      {['one', 'two', 'three'].map((row) => (
        <FaceRow key={row} />
      ))}
    </div>
  );
}

/** Stands for the newest messages of a conversation. */
export const MessagesSkeleton = (): ReactNode => (
  <div className="flex flex-col gap-5 px-margin pb-4">
    {['w-1/2', 'w-2/3', 'w-2/5'].map((width) => (
      <div key={width} className="flex gap-gap">
        <Skeleton className="size-face shrink-0 rounded-full" />
        <div className="flex flex-1 flex-col gap-2 pt-1">
          <Bar className="w-28" />
          <Bar className={width} />
        </div>
      </div>
    ))}
  </div>
);

/**
 * The caller's classes set height and padding, as at the foot of the navigation; Members needs
 * none.
 */
const FaceRow = ({ className = '' }) => (
  <div className={`flex items-center gap-2.5 ${className}`}>
    <Skeleton className="size-8 rounded-full" />
    <div className="flex flex-col gap-1.5">
      <Bar className="w-24" />
      <Bar className="w-16" />
    </div>
  </div>
);

/**
 * Callers pass whole class names such as w-24, because Tailwind finds classes by scanning the
 * source and would miss one put together from a number.
 */
const Bar = ({ className = '' }) => <Skeleton className={`h-2.5 ${className}`} />;
