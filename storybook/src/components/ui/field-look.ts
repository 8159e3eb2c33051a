/** What takes a person's input looks alike everywhere: its edge is firm, and lights up with the focus. */

export const FIELD_SIZES = {
  default: 'h-8 rounded-md px-2.5 text-body',
  xs: 'h-6 rounded-sm px-2 text-caption',
  sm: 'h-7 rounded-row px-2.25 text-note',
  lg: 'h-9 rounded-md px-3 text-body',
} as const;

export type FieldSize = keyof typeof FIELD_SIZES;

export const FIELD_EDGE = 'bg-card inset-ring inset-ring-input transition-[box-shadow]';

export const FIELD_FOCUS =
  'focus-visible:inset-ring-[1.5px] focus-visible:inset-ring-ring focus-visible:ring-3 focus-visible:ring-primary-soft focus-visible:outline-hidden';

/** To the browser, a field for dates hasn't the focus while its calendar button has it. */
export const DATE_FOCUS =
  'focus-within:inset-ring-[1.5px] focus-within:inset-ring-ring focus-within:ring-3 focus-within:ring-primary-soft';

export const FIELD_INVALID =
  'aria-invalid:inset-ring-[1.5px] aria-invalid:inset-ring-destructive aria-invalid:focus-visible:ring-destructive-soft';

export const TEXT_FIELD = `w-full min-w-0 font-normal text-foreground placeholder:text-muted-foreground disabled:opacity-55 ${FIELD_EDGE} ${FIELD_FOCUS} ${FIELD_INVALID}`;
