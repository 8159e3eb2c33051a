import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { Ago } from '#storybook/src/components/app/ago.tsx';
import { iconOf } from '#storybook/src/components/app/project/files/file-kind.ts';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

export type MadeFile = {
  id: string;
  name: string;
  type: string;
  at: number;
  /** The thread it comes from. */
  from?: string | undefined;
  /** The address of a small picture of it. */
  thumb?: string | undefined;
};

type ProjectMadeProps = {
  readonly items: readonly MadeFile[];
  readonly onOpen: (item: MadeFile) => void;
  /** The one that is being opened. */
  readonly pending?: string | undefined;
  /** Shows a picture that has no small one. */
  readonly thumb?: ((item: MadeFile) => ReactNode) | undefined;
};

/** What bots have made, as cards in a strip. */
export function ProjectMade({ items, onOpen, pending, thumb }: ProjectMadeProps) {
  const strip = useRef<HTMLUListElement>(null);
  const isAtStart = !strip.current?.scrollLeft;
  const newest = items[0]?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the browser goes on with the card that was first
  useLayoutEffect(() => {
    if (isAtStart) strip.current?.scrollTo({ left: 0, behavior: 'instant' });
  }, [newest]);
  if (!newest) return null;
  return (
    <ProjectSection label="Made in this project" count={items.length}>
      {/* It runs on to the panel's edge. Its scrollbar shows to those who could use it. */}
      <ul
        ref={strip}
        className="-my-0.5 -me-2 flex snap-x snap-proximity scroll-px-2.5 gap-2.5 overflow-x-auto px-2.5 pt-0.5 not-focus-within:not-hover:[&::-webkit-scrollbar-thumb]:bg-transparent"
      >
        {items.map((item) => (
          <li key={item.id} className="w-37 shrink-0 snap-start last:snap-end">
            <Card item={item} busy={item.id === pending} onOpen={onOpen} thumb={thumb} />
          </li>
        ))}
      </ul>
    </ProjectSection>
  );
}

type CardProps = Pick<ProjectMadeProps, 'onOpen' | 'thumb'> & { item: MadeFile; busy: boolean };

function Card({ item, busy, onOpen, thumb }: CardProps) {
  const { name, type, at, from } = item;
  const Icon = iconOf(item);
  const picture = item.thumb ? (
    <Picture src={item.thumb} alt="" loading="lazy" className="size-full object-cover" />
  ) : (
    type.startsWith('image/') && thumb?.(item)
  );
  return (
    <button
      type="button"
      aria-label={`Open ${name}${from ? ` from ${from}` : ''}`}
      aria-busy={busy}
      onClick={() => onOpen(item)}
      // The browser leaves it where it is as long as a part of it shows.
      onFocus={({ currentTarget }) =>
        currentTarget.scrollIntoView({ block: 'nearest', inline: 'nearest' })
      }
      className="group/made block w-full rounded-lg text-start focus-visible:-outline-offset-2"
    >
      <span
        className={cn(
          'mb-1.75 grid aspect-4/3 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground ring-1 ring-border transition-opacity group-hover/made:ring-edge',
          busy && 'opacity-50',
        )}
      >
        {picture || <Icon aria-hidden="true" className="size-5.5" />}
      </span>
      <span dir="auto" className="block truncate font-medium text-note leading-4.25">
        {name}
      </span>
      <span title={from} className="block truncate text-caption text-muted-foreground leading-4">
        <Ago at={at} />
        {from && ` · ${from}`}
      </span>
    </button>
  );
}
