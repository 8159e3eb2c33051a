import { type LucideIcon, X } from 'lucide-react';
import type { Ref } from 'react';
import { PaneHeader } from '#storybook/src/components/app/frame/pane-header.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Tabs, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

export type ProjectTabItem<Id extends string> = {
  readonly id: Id;
  readonly label: string;
  readonly icon: LucideIcon;
  /** What the dot on it says. */
  readonly news?: string | undefined;
};

type ProjectTabsProps<Id extends string> = {
  readonly tabs: readonly ProjectTabItem<Id>[];
  readonly value: Id;
  /** Also told of the tab that is open already: it then goes back to its start. */
  readonly onChange: (id: Id) => void;
  /** Nothing that the open view puts into the head is for bots at the person's screen. */
  readonly isPrivate?: boolean;
  /** Where the open view puts its trail, which takes the place of the tabs, and its actions. */
  readonly lead?: Ref<HTMLDivElement>;
  readonly actions?: Ref<HTMLDivElement>;
  readonly onClose?: (() => void) | undefined;
};

/** Where all names don't fit beside the many actions of the open tab, it alone has one. */
const TIGHT = {
  four: {
    icon: '@max-[30.25rem]/head:group-has-[[data-actions]>:nth-child(3)]/tabs:group-not-data-selected/tab:block',
    name: '@max-[30.25rem]/head:group-has-[[data-actions]>:nth-child(3)]/tabs:group-not-data-selected/tab:sr-only',
  },
  fewer: {
    icon: '@max-[25rem]/head:group-has-[[data-actions]>:nth-child(3)]/tabs:group-not-data-selected/tab:block',
    name: '@max-[25rem]/head:group-has-[[data-actions]>:nth-child(3)]/tabs:group-not-data-selected/tab:sr-only',
  },
} as const;

/** The same where somebody has begun to search. */
const SEARCHING = {
  icon: '@max-[37rem]/head:group-has-[[data-actions]>:nth-child(3)]/tabs:group-has-[[type=search]:is(:focus,:not(:placeholder-shown))]/tabs:group-not-data-selected/tab:block',
  name: '@max-[37rem]/head:group-has-[[data-actions]>:nth-child(3)]/tabs:group-has-[[type=search]:is(:focus,:not(:placeholder-shown))]/tabs:group-not-data-selected/tab:sr-only',
} as const;

/** The head of a project's panel. */
export const ProjectTabs = <Id extends string>({
  tabs,
  value,
  onChange,
  isPrivate = false,
  lead,
  actions,
  onClose,
}: ProjectTabsProps<Id>) => (
  <PaneHeader className="group/tabs @container/head">
    {/* Another view finds them empty, whatever the last one still has in its own. */}
    <div
      key={`${value} lead`}
      ref={lead}
      data-agent-hidden={isPrivate ? '' : undefined}
      className="peer flex min-w-0 flex-1 items-center empty:hidden"
    />
    {/* In a narrow panel, who searches needs the room. */}
    <Tabs
      value={value}
      onValueChange={(next) => onChange(next as Id)}
      // Their line lies on that of the header.
      className="-mb-px h-[calc(100%+1px)] flex-1 @min-[28rem]/head:me-1.5 @min-[28rem]/head:min-w-min peer-not-empty:hidden @max-[28rem]/head:group-has-[[type=search]:focus]/tabs:hidden"
    >
      <TabsList
        variant="line"
        aria-label="Project view"
        className="h-full *:h-full *:gap-1.5 *:px-0 *:py-0 *:text-note data-[orientation=horizontal]:*:after:inset-x-0 gap-4.5 @max-[32rem]/head:gap-2.5 before:hidden"
      >
        {tabs.map(({ id, label, icon: Icon, news }) => (
          <TabsTrigger
            key={id}
            value={id}
            title={label}
            onClick={() => id === value && onChange(id)}
            className="group/tab"
          >
            <Icon
              className={cn(
                'size-3.75 @max-[36rem]/head:hidden @max-[44rem]/head:group-has-[[data-actions]>:nth-child(3)]/tabs:hidden',
                TIGHT[tabs.length > 3 ? 'four' : 'fewer'].icon,
                SEARCHING.icon,
              )}
            />
            <span className={cn(TIGHT[tabs.length > 3 ? 'four' : 'fewer'].name, SEARCHING.name)}>
              {label}
            </span>
            {news && <UnreadDot label={news} className="size-1.5" />}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
    <div
      key={`${value} actions`}
      ref={actions}
      data-actions=""
      data-agent-hidden={isPrivate ? '' : undefined}
      className="flex min-w-0 shrink items-center justify-end gap-1 empty:hidden"
    />
    {onClose && (
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label="Close panel"
        title="Close"
        onClick={onClose}
      >
        <X />
      </Button>
    )}
  </PaneHeader>
);
