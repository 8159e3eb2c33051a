const EACH_DAY =
  /\b(?:every|each)\s+(?:single\s+)?(?:day|morning|noon|midday|afternoon|evening|night|midnight)\b|\b(?:daily|nightly|(?:once a|a|per) day)\b|\beveryday(?=\s+(?:at|by|around|in)\b|[\s.!]*$)/i;

const HOURS = 'zero one two three four five six seven eight nine ten eleven twelve'.split(' ');

const HOUR = String.raw`(\d{1,2}(?!\d)|${HOURS.join('|')})\b`;
/** An "a" or "p" alone may begin the next word. */
const HALF = String.raw`(?:\s*([ap])\.?\s?m\b)`;
const MINUTES = '[:.]([0-5]\\d)\\b';
/** Without an "at", only what can be nothing else. */
const TIMES = [
  String.raw`(?:\bat|\bby|\baround|@)\s*(?:about\s+)?(half past\s+|quarter past\s+|quarter to\s+)?${HOUR}(?:${MINUTES})?${HALF}?`,
  String.raw`\b()(\d{1,2}):([0-5]\d)\b${HALF}?`,
  String.raw`\b()(\d{1,2})()${HALF}`,
].map((time) => new RegExp(time, 'i'));

/** "Good night" tells no time: what counts is "every night", "in the evening" and "at noon". */
const PARTS: [RegExp, ...RegExp[]] = [
  /\b(?:in the|at|by|around|before)\s+(midnight|noon|midday|morning|afternoon|evening|night)/i,
  /\b(?:every|each)\s+(?:single\s+)?(midnight|noon|midday|morning|afternoon|evening|night)/i,
  /\b(night)ly\b/i,
];

const PART_TIMES: Record<string, string> = {
  midnight: '00:00',
  morning: '08:00',
  noon: '12:00',
  midday: '12:00',
  afternoon: '15:00',
  evening: '19:00',
  night: '21:00',
};

/** When something is to be done each day, by its words; nothing for what isn't daily. */
export function dailyTime(text: string): string | undefined {
  if (!EACH_DAY.test(text)) return;
  const [, part = ''] = firstOf(PARTS, text) ?? [];
  const [, past, hour = '', minute = '00', half = ''] = firstOf(TIMES, text) ?? [];
  const named = HOURS.indexOf(hour.toLowerCase());
  const told = named < 0 ? Number(hour || Number.NaN) : named;
  const hours = onTheDay(told, half.toLowerCase() || part.toLowerCase());
  const minutes = Number(minute || 0) + offset(past);
  const time = (hours * 60 + minutes + 24 * 60) % (24 * 60);
  if (!(hours < 24)) return PART_TIMES[part.toLowerCase()] ?? '09:00';
  return [Math.floor(time / 60), time % 60].map((n) => String(n).padStart(2, '0')).join(':');
}

const MARK = '\u0000';

const TIME_WORDS =
  /\b(?:and|but|please|rather|instead|actually|no|yes|ok|then|make it|do it|it should be|change (?:it|the time)(?: to)?|(?:can|could) (?:it|you)|(?:post|say|ask|do)(?: (?:it|them|that|one))?|at|by|around|in|the|o'clock|sharp)\b/gi;

/** "Make it 9 instead of 8" */
const asTime = (text: string) =>
  text
    .replace(/\binstead of (?:at )?\d[\d:.]*(?: ?[ap]m\b)?/i, '')
    .replace(/\b(?:make it|to) (?=\d)/i, 'at ');

/** Whether somebody says when, and nothing else: "At 9 instead". */
export function isTimeAlone(text: string): boolean {
  const timed = asTime(text);
  const rest = withoutTime(timed);
  return rest !== timed.trim() && !/[\p{L}\p{N}]/u.test(rest.replace(TIME_WORDS, ''));
}

/** The same daily work at another time: "Post a joke every evening" and "at 9" are "every evening at 9". */
export function retimed(job: string, words: string): string {
  const said = asTime(words);
  const [hour] = firstOf(TIMES, said) ?? [];
  // "In the morning" is no time of "every evening".
  const [day = 'every day'] = EACH_DAY.exec(said) ?? (hour && EACH_DAY.exec(job)) ?? [];
  const at = hour ?? PARTS[0].exec(said.replace(day, ''))?.[0];
  const marked = EACH_DAY.test(job)
    ? job.replace(EACH_DAY, MARK)
    : job.replace(/[.!\s]*$/, ` ${MARK}.`);
  return withoutTime(marked).replace(
    MARK,
    [day.toLowerCase(), at?.toLowerCase()].filter(Boolean).join(' '),
  );
}

/** A text without what it says of the time of a day. */
export const withoutTime = (text: string): string =>
  [EACH_DAY, ...TIMES, ...PARTS]
    .reduce((rest, pattern) => rest.replace(pattern, ''), text)
    .replace(/ +(?=[ .,!?]|$)/g, '')
    .trim();

function firstOf(patterns: RegExp[], text: string) {
  for (const pattern of patterns) {
    const found = pattern.exec(text);
    if (found) return found;
  }
}

function offset(past = ''): number {
  if (/^half/i.test(past)) return 30;
  if (/^quarter past/i.test(past)) return 15;
  return /^quarter to/i.test(past) ? -15 : 0;
}

/** The hour of 24 that somebody means, who says "8" of an evening. */
function onTheDay(hour: number, part: string): number {
  if (hour > 12) return hour;
  // After midnight, it still is the same night.
  const isLate = part === 'night' ? hour > 5 && hour < 12 : /^(?:p|afternoon|evening)$/.test(part);
  if (part === 'evening' && hour === 12) return 0;
  if (isLate) return (hour % 12) + 12;
  return hour === 12 && (part === 'a' || part === 'night') ? 0 : hour;
}
