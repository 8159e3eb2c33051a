/** What the words of a job themselves give a bot to say each day: "Remind us to water the plants". */
import { dailyTime, withoutTime } from '#backend/local/orders/daily-time.ts';

const PEOPLE =
  '(?:(?:us|me|them|him|her|everyone|everybody|people|all|(?:the|my|our) [\\p{L}-]+|\\p{Lu}[\\p{L}-]+) )?';

const QUOTED = /["“]([^"”]+)["”]/u;
const REMINDER = new RegExp(`\\breminds? ${PEOPLE}(?:(?:to|of|about|that) )?(.+)$`, 'isu');
const WISH = new RegExp(
  `\\b(?:say|says|wish|wishes|tell|tells|post|posts) ${PEOPLE}(?:an? )?((?:good (?:morning|day|afternoon|evening|night)|hello|hi)\\b.*)$`,
  'isu',
);
const ASK = new RegExp(
  `\\basks? ${PEOPLE}((?:what|how|who|where|when|which|why|if|whether)\\b.+)$`,
  'isu',
);

/** The sentence that tells what is to be done each day. */
export const dailySentence = (job: string): string | undefined =>
  job.split(/(?<=[.!?])\s+/).find((sentence) => dailyTime(sentence));

export function ownLine(job: string): string | undefined {
  const daily = dailySentence(job);
  if (!daily) return;
  const [, quoted] = QUOTED.exec(daily) ?? [];
  if (quoted) return quoted;
  const words = withoutTime(daily).replace(/[\s.!?,]+$/, '');
  const [, reminder] = REMINDER.exec(words) ?? [];
  if (reminder) return `Reminder: ${reminder}.`;
  const [, wish] = WISH.exec(words) ?? [];
  if (wish) return `${wish.charAt(0).toUpperCase()}${wish.slice(1)}!`;
  const [, question] = ASK.exec(words) ?? [];
  return question && `Tell us: ${question}.`;
}
