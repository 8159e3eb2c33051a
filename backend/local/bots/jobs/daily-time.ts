/**
 * Turns the words of a job into a time of day such as 19:00, or undefined if nothing in them says
 * daily. An hour after “at” comes first, then the part of the day, then 09:00.
 */
const EACH_DAY = /\b(?:every|each)\s+(?:single\s+)?(?:day|morning|noon|evening|night)\b|\bdaily\b/i;
const AT = /\bat\s+(\d{1,2})(?::([0-5]\d))?\s*([ap])?\.?(?:m\b)?/i;

const TIMES: [RegExp, string][] = [
  [/\bmorning/i, '08:00'],
  [/\bnoon/i, '12:00'],
  [/\bevening/i, '19:00'],
  [/\bnight/i, '21:00'],
];

/** When something is to be done each day, by its words; nothing for what isn't daily. */
export function dailyTime(text: string): string | undefined {
  if (!EACH_DAY.test(text)) return;
  const [, hours, minutes = '00', half] = AT.exec(text) ?? [];
  if (hours !== undefined) {
    // “Every evening at 7” has no half, but the evening makes it late: 7 % 12 + 12 gives 19:00.
    // “At 12 am” gives 0, so 00:00.
    const isLate = half ? half.toLowerCase() === 'p' : /\b(?:evening|night)/i.test(text);
    const hour = half || isLate ? (Number(hours) % 12) + (isLate ? 12 : 0) : Number(hours);
    // An hour of 24 or more is dropped, and the words below decide.
    if (hour < 24) return `${String(hour).padStart(2, '0')}:${minutes}`;
  }
  return TIMES.find(([word]) => word.test(text))?.[1] ?? '09:00';
}
