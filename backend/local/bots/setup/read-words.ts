/**
 * What somebody says to Setup, read from plain words and from what the buttons there say. What is certain
 * is taken first, such as "Call it …"; all that isn't is the bot's job.
 */
import { nameSaid, WITH_NAME } from '#backend/local/bots/setup/name-said.ts';
import { toneSaid } from '#backend/local/bots/setup/tone-said.ts';
import { isTimeAlone } from '#backend/local/orders/daily-time.ts';
import { type Manner, mannerOf } from '#backend/local/orders/manner.ts';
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
  change?: Partial<Draft> & { more?: string; time?: string };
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
const MAKE = new RegExp(
  `^(?:(?:yes|yep|yeah|ok|okay|sure|great|perfect|fine|good|nice|thanks|now|and|then|please|go ahead|do it|(?:make|create|add|build|start) ${THE_BOT})\\b[\\s,.!]*)+$`,
  'i',
);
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
const HELP = /^(?:(?:can|could) you )?help(?: me| us)?(?: please)?[\s.!?]*$/i;

/** What comes before a first job: "Hi! Can you make me a bot that …" */
const GREETING =
  /^(?:hi|hello|hey)(?: there| setup)?(?:\s*[,.!]+\s*|\s+(?=(?:can|could|i|we|please|make)\b))/i;
const POLITE = /^(?:please|(?:can|could|would|will) you(?: please)?)\s+/i;
const WANTED =
  /^(?:(?:i|we)(?:['’]?d| would)?(?: really)? (?:want|need|like|love)(?: to (?:have|make|create|get|build))?|(?:can|could|may) (?:i|we) (?:please )?(?:have|get)|make|create|build|set up|get|give|add)(?: me| us)?\s+(?=(?:an?|another) (?:[\p{L}-]+ ){0,3}bot\b)/iu;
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
  const ends = hasJob && said === 'stop' ? readStop(words) : undefined;
  if (ends !== undefined) return { ends };
  const isAsked = said === 'question' && !(hasJob ? ALSO : WANTED).test(words);
  if (isAsked) return { said };

  const change = readSentences(words, hasJob);
  return Object.keys(change).length ? { change } : { said: 'talk' };
}

function readSentences(words: string, hadJob: boolean): NonNullable<Wish['change']> {
  const change: NonNullable<Wish['change']> = {};
  let more = '';
  for (const { before, text: whole } of sentencesOf(words)) {
    const hasJob = hadJob || more !== '';
    const isBeside = !more && ['hello', 'thanks', 'yes', 'no'].includes(mannerOf(whole));
    if (isBeside) continue;
    const { name, rest: text } = nameSaid(whole);
    if (name) change.name = name;
    if (!/[\p{L}\p{N}]/u.test(text)) continue;
    const [, face, faceThen = face] = FACE.exec(text) ?? [];
    const tone = toneSaid(text, hasJob);
    const [, job] = JOB.exec(text) ?? [];
    const [, first, other = first] = REPLACES.exec(text) ?? [];
    if (faceThen) change.face = faceThen.toLowerCase();
    else if (tone) change.tone = sentence(tone);
    else if (hadJob && !more && isTimeAlone(text)) change.time = text;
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
  const job = asked.replace(A_BOT, '');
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
