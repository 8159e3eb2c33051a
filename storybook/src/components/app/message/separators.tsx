import { useToday } from '#storybook/src/hooks/use-today.ts';
import { dayName } from '#storybook/src/lib/format-time.ts';

const LINE =
  'me-margin ms-text-edge flex items-center gap-gap pt-4 font-medium text-caption after:h-px after:flex-1';

/** Above the first message that is new to the person. */
export const NewMessagesLine = () => (
  // biome-ignore lint/a11y/useSemanticElements: a rule can't hold its word
  <div
    role="separator"
    aria-label="New messages"
    className={`${LINE} text-destructive after:bg-destructive/42`}
  >
    New
  </div>
);

/** A day's name changes at midnight, also of one that was drawn before. */
export function DayDivider({ at }: { at: number }) {
  const today = useToday();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't hold its words
    <div role="separator" className={`${LINE} text-muted-foreground after:bg-border`}>
      {dayName(at, today)}
    </div>
  );
}
