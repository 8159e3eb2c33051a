import { JOBS } from '#backend/local/bots/jobs/jobs.ts';
import { dailyTime, withoutTime } from '#backend/local/orders/daily-time.ts';

const GREETS = /\b(?:greet|welcom)/i;
/** "Stop", "Stop that": no work in particular. */
const ALL =
  /^(?:(?:doing )?(?:that|it|this|all|everything|all of (?:that|it|this)|work(?:ing)?|please|now)?\b\s*)+$/i;

/** What is left of a job once a bot no longer does by itself what it was told to stop. */
export function withoutWork(job: string, ended: string): string {
  const isAll = ALL.test(ended);
  const isGreeting = GREETS.test(ended);
  const untimed = (isAll || !isGreeting) && dailyTime(job) ? withoutTime(job) : job;
  if (!(isAll || isGreeting) || !JOBS.welcome.fits(untimed)) return untimed;
  const others = untimed.split(/(?<=[.!?])\s+/).filter((sentence) => !JOBS.welcome.fits(sentence));
  return others.join(' ') || 'Answer whoever asks.';
}
