/** A text as the browser's own field takes it: a person can't type any other, and a script can. */
import type { Found } from '#weftkit/core/page/agent/describe.ts';
import { StepError } from '#weftkit/core/page/agent/lookup.ts';

/** What fields of these kinds take, which silently empty themselves for all else. */
const FORMS = new Map([
  ['date', '2027-03-09'],
  ['datetime-local', '2027-03-09T14:30'],
  ['time', '14:30'],
  ['month', '2027-03'],
  ['week', '2027-W10'],
  ['number', '12.5'],
  ['color', '#3366cc'],
]);

/**
 * The place in this list, plus one, is the month's number.
 */
const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const DAY_FIRST = /^(\d{1,2}) ([a-z]{3,9}) (\d{4})(?: (.+))?$/;
const MONTH_FIRST = /^([a-z]{3,9}) (\d{1,2}) (\d{4})(?: (.+))?$/;
const TIME = /^(\d{1,2}):(\d{2})(?: ?([ap])m)?$/;

/**
 * Returns the text to put into the field, rewritten only where the field's type needs it, and
 * throws a `StepError` that says what would fit.
 */
export function fieldText({ entry, parts }: Found, given: string): string {
  const field = parts.map(({ el }) => el).find((el) => el.matches('input, textarea'));
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return given;
  const name = `${entry.label ?? entry.component} (${entry.ref})`;
  // Without a limit `maxLength` is -1, so 0 is a real limit.
  if (field.maxLength >= 0 && given.length > field.maxLength) {
    throw new StepError(
      `${name} takes at most ${field.maxLength} characters, and this has ${given.length}.`,
    );
  }
  const form = FORMS.get(field.type);
  // An empty text passes for every type, as it clears the field.
  if (!form || !given) return given;
  // The text as given is tried before its rewritten form.
  const known = [given.trim(), isoOf(given)].find((text) => text && takes(field.type, text));
  if (!known) throw new StepError(`${name} takes a ${field.type} like ${form}.`);
  return known;
}

function takes(type: string, text: string) {
  const probe = document.createElement('input');
  probe.type = type;
  probe.value = text;
  // The browser empties a probe whose text doesn't fit its type. A colour input falls back to a
  // colour instead, so there the text must come back unchanged.
  return probe.value !== '' && (type !== 'color' || probe.value === text.toLowerCase());
}

/** "9 March 2027", with or without a time, as dates are written in fields. */
function isoOf(text: string): string | undefined {
  // "March 9th, 2027 at 2:30 PM" becomes "march 9 2027 2:30 pm" here, and 2027-03-09T14:30 in the
  // end.
  const words = text
    .toLowerCase()
    .replace(/(\d)(st|nd|rd|th)\b/g, '$1')
    .replace(/,|\bat\b/g, ' ')
    .trim()
    .replace(/\s+/g, ' ');
  const [, day, month, year, time] = DAY_FIRST.exec(words) ?? [];
  const [, otherMonth, otherDay, otherYear, otherTime] = MONTH_FIRST.exec(words) ?? [];
  const index = MONTHS.indexOf((month ?? otherMonth ?? '').slice(0, 3));
  if (index < 0) return undefined;
  const date = [year ?? otherYear, twoDigits(index + 1), twoDigits(day ?? otherDay)].join('-');
  const clock = time ?? otherTime;
  return clock === undefined ? date : `${date}T${timeOf(clock)}`;
}

function timeOf(text: string) {
  const [, hours, minutes, half] = TIME.exec(text) ?? [];
  // The remainder handles twelve: 12 am gives 0, 12 pm gives 12, 2 pm gives 14. A time that
  // doesn't match yields "NaN:undefined", which `takes` then refuses.
  const hour = half ? (Number(hours) % 12) + (half === 'p' ? 12 : 0) : Number(hours);
  return `${twoDigits(hour)}:${minutes}`;
}

const twoDigits = (value: unknown) => String(value).padStart(2, '0');
