import { withoutPoliteness } from '#backend/local/orders/order.ts';
import { spoken } from '#backend/local/orders/spoken.ts';

const STOP =
  /^(?:stop|quit|cease|no more|enough(?: of)?|that's enough|that is enough|cancel|end|pause)(?![\p{L}\p{N}'])[\s,:]*(.*)$/isu;
const NOT =
  /^(?:don't|do not|never|no longer|you (?:needn't|need not|don't need to|do not need to|don't have to))\s+(.+?)\s*(?:any ?more|any longer|ever again|again)\b/is;

/** Whatever somebody else does: "Stop people from swearing" is work to do. */
const OWN_WORK =
  /^(?:(?:that|it|this|now|please|doing|all|everything|work|there|here|already|today|for now|(?:with )?(?:the|your|any|those|these) (?:daily|posts?|questions?|lines?|greetings?|polls?|messages?|reminders?|routines?|work))\b|\p{L}+ing\b|$)/iu;

/**
 * What is to end, where somebody tells a bot to stop: "posting every day", or nothing more than that
 * it should. `undefined` for whatever isn't that.
 */
export function readStop(text: string): string | undefined {
  const words = withoutPoliteness(spoken(text)).replace(/[\s.!?]+$/, '');
  const [, unwanted] = NOT.exec(words) ?? [];
  if (unwanted) return unwanted;
  const [, what] = STOP.exec(words) ?? [];
  if (what === undefined) return;
  return OWN_WORK.test(what) || /^no more/i.test(words) ? what : undefined;
}
