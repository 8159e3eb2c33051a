/**
 * What somebody says to Setup, read from plain words and from what the buttons there say. What is certain
 * is taken first, such as "Call it …"; all that isn't is the bot's job.
 */
import { nameSaid, WITH_NAME } from '#backend/local/bots/setup/name-said.ts';
import { toneSaid } from '#backend/local/bots/setup/tone-said.ts';
import { isTimeAlone } from '#backend/local/orders/daily-time.ts';
import { type Manner, mannerOf } from '#backend/local/orders/manner.ts';
import { readOrder } from '#backend/local/orders/order.ts';
import { saidTo } from '#backend/local/orders/said-to.ts';
import { readStop } from '#backend/local/orders/stop.ts';
import { BOT_FACES } from '#common/bot-faces.ts';
import { plainNames } from '#common/texts/references.ts';

/** A bot as it is talked about. */
export type Draft = { name: string; job: string; tone: string; face: string };

export type Wish = {
  /** What the draft beside the chat said when they wrote. */
  draft?: Draft;
  /** What is to be different. `time` is when it does its daily work. */
  change?: Partial<Draft> & { more?: string; time?: string; swap?: { from: string; to: string } };
  /** What it is to do no longer: "posting every day". */
  ends?: string;
  /** What to do with it then. */
  act?: 'make' | 'try';
  /** What was said, where that changes nothing. */
  said?: Manner;
};

const SAVED =
  /^Save what I changed in the draft:\nName: ([^\n]*)\nJob: (.*)\nTone: ([^\n]*)\nFace:(?: ([^\n]*))?(?:\n\n(.*))?$/s;

const THE_BOT = '(?:it|him|her|them|(?:the|this|that) bot)';
const MAKE_IT = `(?:make|create|add|build|start) ${THE_BOT}`;
const MAKE = new RegExp(
  `^(?:(?:yes|yep|yeah|ok|okay|sure|great|cool|perfect|fine|good|nice|thanks|now|and|then|please|pls|plz|go ahead|do it|${MAKE_IT})\\b[\\s,.!]*)+$`,
  'i',
);
const SAYS_MAKE = new RegExp(`\\b${MAKE_IT}\\b`, 'i');
const TRY =
  /^(?:let me |can i |i'?d like to )?(?:try|test)\b(?: it| him| her| them)?(?: out| first)?[\s.!?]*$/i;

const FACES = BOT_FACES.join('|');
const FACE = new RegExp(
  `\\b(?:the|an?) ["“]?(${FACES})["”]? (?:face|look)[\\s.!]*$|\\b(?:face|look)(?: is| should be| to|:| =)? (?:the )?["“]?(${FACES})["”]?[\\s.!]*$`,
  'i',
);
const JOB = /^(?:change )?(?:(?:the|its|his|her) )?job(?: is(?: to)?| should be| to|:)\s+(.+)$/is;
const REPLACES =
  /^(?:no,? |actually,? )?(?:instead,? (?!of\b)|it should (?:instead|rather) |rather )(.+)|^(?:no, |actually,? )?(.+?),? instead[\s.!]*$/is;
const ALSO = /^(?:can|could|should|would|will) (?:it|he|she|they)\b.*\b(?:also|too|please)\b/i;
const IT_SHOULD = /^(?:it|he|she|they|the bot) (?:should|must|can)\s+/i;
/** "Books instead of films", "no, not films but books" */
const SWAPS =
  /^(?:(?:no|actually|oh|sorry|please|make it|do|with)[\s,]+)*(?:(.+?) instead of (.+?)|not (.+?)(?:,| but)+ (.+?))(?: please)?[\s.!]*$/i;
/** What nobody can do who only knows the draft, and what is no work for the bot either. */
const UNCLEAR =
  /^(?:(?:please|(?:can|could) you|no|oh|ok|sorry|actually)[\s,]+)*(?:(?:undo|revert|delete|remove|rename|change|discard|reset|restart|start (?:over|again)|go back)(?:\s+(?:to|it|this|that|all|everything|again|the|its|old|last|bot|draft|name|face|tone|job|change))*|(?:that|this|it)(?:'s| is) (?:wrong|not (?:it|right|what .+))|not what .+|i (?:don't|do not) like .+|(?:use |give it )?(?:an?)?other (?:name|face|tone)|(?:use |give it )an? (?:new|different) (?:name|face|tone))(?:,? (?:please|pls))?[\s.!?]*$/i;
const HELP = /^(?:(?:can|could) you )?help(?: me| us)?(?: please)?[\s.!?]*$/i;

/** What comes before a first job: "Hi! Can you make me a bot that …" */
const GREETING =
  /^(?:hi|hello|hey)(?: there| setup)?(?:\s*[,.!]+\s*|\s+(?=(?:can|could|i|we|please|make)\b))/i;
const POLITE = /^(?:please|pls|plz|(?:can|could|would|will) (?:you|u)(?: please| pls| maybe)?)\s+/i;
const WANTED =
  /^(?:(?:i|we)(?:['’]?d| would)?(?: really)? (?:want|need|like|love)(?: to (?:have|make|create|get|build))?|(?:can|could|may) (?:i|we) (?:please )?(?:have|get)|(?:is it possible|how) to (?:have|make|get)|(?:what|how) about|make|create|build|set up|get|give|add)(?: me| us)?\s+(?=(?:an?|another) (?:[\p{L}-]+ ){0,3}bot\b|(?:one|something|someone|somebody) (?:that|which|who|to)\b)/iu;
/** "Can a bot keep our list?" */
const A_BOT_CAN = /^(?:can|could|would|will) (?:an?|the) bot (?=\p{L}+ )/iu;
const A_BOT = new RegExp(
  `^(?:an?|another) (?:(?:new|little|small|simple|nice|good) )?bot(?:,? ${WITH_NAME})?(?:$|,? (?:that|which|who|to)(?: can| will| should| could)? )`,
  'iu',
);
const THANKS = /(?:,?\s+(?:please|pls|plz|thx)|[,.!?]\s*(?:thanks|thank you)(?: a lot)?)[\s.!?]*$/i;

/** `hasJob` where it is known already what the bot is to do. */
export function readWish(written: string, hasJob = false): Wish {
  const text = plainNames(written);
  const [saved, name = '', job = '', tone = '', face = '', rest = ''] =
    SAVED.exec(text.trim()) ?? [];
  if (saved === undefined) return readWords(text.trim(), hasJob);
  const trimmed = { name: name.trim(), job: job.trim(), tone: tone.trim(), face: face.trim() };
  return { draft: trimmed, ...readWords(rest.trim(), trimmed.job !== '') };
}

function readWords(words: string, hasJob: boolean): Wish {
  if (!words) return {};
  const called = saidTo('Setup', words) ?? words;
  const said = mannerOf(called);
  if (said === 'hello' || said === 'thanks' || said === 'no') return { said };
  if (said === 'yes' || MAKE.test(words)) return { act: 'make' };
  if (TRY.test(words)) return { act: 'try' };
  if (HELP.test(called) || !/[\p{L}\p{N}]/u.test(called)) return { said: 'question' };
  if (hasJob && UNCLEAR.test(called)) return { said: 'talk' };
  const ends = hasJob ? readStop(words.replace(IT_SHOULD, '')) : undefined;
  if (ends !== undefined) return { ends };
  const isWish = hasJob ? ALSO.test(words) || isTimeAlone(words) : isWanted(words);
  if (said === 'question' && !isWish) return { said };

  const sentences = sentencesOf(words);
  const change = readSentences(sentences, hasJob);
  const isMade = sentences.some(({ text }) => isToMake(nameSaid(text).rest));
  const wish = {
    ...(Object.keys(change).length && { change }),
    ...(isMade && { act: 'make' as const }),
  };
  return Object.keys(wish).length ? wish : { said: 'talk' };
}

/** "Keep our films. Make it!" */
const isToMake = (text: string) => MAKE.test(text.trim()) && SAYS_MAKE.test(text);

const isWanted = (words: string) => {
  const asked = words.replace(GREETING, '');
  return [asked, asked.replace(POLITE, '')].some((one) => WANTED.test(one) || A_BOT_CAN.test(one));
};

function readSentences(
  sentences: ReturnType<typeof sentencesOf>,
  hadJob: boolean,
): NonNullable<Wish['change']> {
  const change: NonNullable<Wish['change']> = {};
  let more = '';
  for (const { before, text: whole } of sentences) {
    const hasJob = hadJob || more !== '';
    const isBeside = !more && ['hello', 'thanks', 'yes', 'no'].includes(mannerOf(whole));
    if (isBeside) continue;
    const { name, rest: text } = nameSaid(whole);
    if (name) change.name = name;
    if (!/[\p{L}\p{N}]/u.test(text) || isToMake(text)) continue;
    const [, face, faceThen = face] = FACE.exec(text) ?? [];
    const tone = toneSaid(text, hasJob);
    const [, job] = JOB.exec(text) ?? [];
    const [, first, other = first] = REPLACES.exec(text) ?? [];
    const [, to, from, past = from, now = to] = SWAPS.exec(text) ?? [];
    if (faceThen) change.face = faceThen.toLowerCase();
    else if (tone) change.tone = sentence(tone);
    else if (hadJob && !more && isTimeAlone(text)) change.time = text;
    else if (hadJob && !more && past && now)
      change.swap = { from: past, to: readOrder(now)?.what || now };
    else if (job ?? other) change.job = sentence(job ?? other ?? '');
    else {
      const asked = hasJob ? { job: text } : firstJob(text);
      if (asked.name) change.name = asked.name;
      if (/[\p{L}\p{N}]/u.test(asked.job)) more += (more && before) + sentence(asked.job);
    }
  }
  const last = more.replace(THANKS, '');
  return { ...change, ...(last && { more: sentence(last) }) };
}

/** What is to be done, without what people say around it. */
function firstJob(words: string): { job: string; name?: string | undefined } {
  const bare = words.replace(GREETING, '');
  const asked = bare.replace(WANTED, '').replace(POLITE, '').replace(WANTED, '');
  const [, quoted, name = quoted] = A_BOT.exec(asked) ?? [];
  const job = asked.replace(A_BOT, '').replace(A_BOT_CAN, '');
  // Who is asked politely is told all the same.
  return { job: job === words ? job : job.replace(/\?$/, '.'), name };
}

const GAP = /\s*\n\s*|(?<=[.!?…])\s+(?=["“(]?\p{L})/gu;

/** The sentences of a text, each with the gap before it. What is quoted stays in one. */
function sentencesOf(words: string): { before: string; text: string }[] {
  const blurred = words.replace(/["“][^"“”]*["”]/g, (quoted) => 'x'.repeat(quoted.length));
  const found: { before: string; text: string }[] = [];
  let from = 0;
  let before = '';
  for (const gap of blurred.matchAll(GAP)) {
    found.push({ before, text: words.slice(from, gap.index) });
    before = gap[0];
    from = gap.index + before.length;
  }
  return [...found, { before, text: words.slice(from) }];
}

function sentence(words: string): string {
  const text = words.trim();
  const ended = /[\p{L}\p{N}]$/u.test(text) ? `${text}.` : text;
  return ended.charAt(0).toUpperCase() + ended.slice(1);
}
