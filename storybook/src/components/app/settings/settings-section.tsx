/** A titled card of rows. */
import { createContext, type ReactNode, use, useId } from 'react';
import { LANDED } from '#storybook/src/components/app/settings/setting-row.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type SettingsSectionProps = {
  readonly title?: string | undefined;
  readonly description?: ReactNode;
  /** Where the search leads, if it is to the section as a whole. */
  readonly anchor?: string | undefined;
  /** It holds a table, whose rows have hairlines of their own. */
  readonly table?: boolean | undefined;
  readonly children: ReactNode;
};

/** What a section's title is among those around it. */
export const SectionHeadingContext = createContext<'h3' | 'h4'>('h4');

/** A hairline parts its rows from each other. Mere text is there in place of rows, and steps back. */
const ROWS =
  '[&>p]:text-muted-foreground *:relative *:px-4 *:py-2.75 *:not-first:before:absolute *:not-first:before:inset-x-4 *:not-first:before:top-0 *:not-first:before:h-px *:not-first:before:bg-border';

export function SettingsSection({
  title,
  description,
  anchor,
  table = false,
  children,
}: SettingsSectionProps) {
  const heading = useId();
  const Heading = use(SectionHeadingContext);
  return (
    <section
      aria-labelledby={title === undefined ? undefined : heading}
      data-setting={anchor}
      className={cn('flex min-w-0 flex-col rounded-xl', LANDED)}
    >
      {title !== undefined && (
        <Heading
          id={heading}
          className="wrap-anywhere font-semibold text-muted-foreground text-note"
        >
          {title}
        </Heading>
      )}
      {description && (
        <p className="wrap-anywhere mt-0.5 text-pretty text-muted-foreground text-note">
          {description}
        </p>
      )}
      <div
        className={cn(
          'flex flex-col overflow-clip rounded-xl bg-card inset-ring inset-ring-border',
          (title !== undefined || description) && 'mt-2.5',
          !table && ROWS,
        )}
      >
        {children}
      </div>
    </section>
  );
}
