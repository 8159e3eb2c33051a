/** How messages speak of people and times. */
import type { ReactNode } from 'react';

const NAMED = 3;

/** "Ann, Bob, Eve and 2 more" */
export function who(names: readonly string[]): string {
  const named = names.slice(0, NAMED).join(', ');
  return names.length > NAMED ? `${named} and ${names.length - NAMED} more` : named;
}

/** A name among muted words. */
export const bold = (name: ReactNode) => (
  <b dir="auto" className="font-medium text-foreground">
    {name}
  </b>
);

const UNITS = [
  { unit: 'day', minutes: 1_440 },
  { unit: 'hour', minutes: 60 },
  { unit: 'minute', minutes: 1 },
];

/** "1 hour", "1.5 days" */
export function lasting(minutes = 0): string {
  const { unit, minutes: one } = UNITS.find((each) => minutes >= each.minutes) ?? {
    unit: 'minute',
    minutes: 1,
  };
  return `${minutes / one} ${unit}${minutes === one ? '' : 's'}`;
}
