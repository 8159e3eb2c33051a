/** What somebody says to Setup, read from plain words and from what the buttons there say. */
import { BOT_FACES } from '#common/bot-faces.ts';
import { plainNames } from '#common/texts/references.ts';

/** A bot as it is talked about. */
export type Draft = { name: string; job: string; tone: string; face: string };

export type Wish = {
  /** What the draft beside the chat said when they wrote. */
  draft?: Draft;
  /** What is to be different. */
  change?: Partial<Draft> & { more?: string };
  /** What to do with it then. */
  act?: 'make' | 'try';
};

const SAVED =
  /^Save what I changed in the draft:\nName: ([^\n]*)\nJob: (.*)\nTone: ([^\n]*)\nFace: ([^\n]*)(?:\n\n(.*))?$/s;

const MAKE =
  /^(?:(?:yes|yep|ok|okay|sure|great|perfect|fine|good|go ahead|do it|create it|make (?:it|him|her|them))\b[\s,.!]*)+(?:please)?[\s.!]*$/i;
const TRY =
  /^(?:let me |can i |i'?d like to )?(?:try|test)\b(?: it| him| her| them)?(?: out| first)?[\s.!?]*$/i;

const NAME =
  /\b(?:(?:re)?name (?:it|him|her)(?: to)?|call (?:it|him|her)|(?:its|the) name (?:is|should be))\s+["“']?([^\s"”'.,!?]+(?:\s+[^\s"”'.,!?]+)?)/i;
const FACE = new RegExp(`\\b(${BOT_FACES.join('|')})\\b`, 'i');
const TONE =
  /\b(?:tone(?: is| should be|:)?|(?:should |to )?sound|be (?=more |less |a bit ))\s*(.+)/i;
const REPLACES =
  /^(?:no,? |actually,? )?(?:instead,? |it should (?:instead|rather) |rather )(.+)/is;

export function readWish(written: string): Wish {
  const text = plainNames(written);
  const [saved, name = '', job = '', tone = '', face = '', rest = ''] =
    SAVED.exec(text.trim()) ?? [];
  if (saved === undefined) return readWords(text);
  const trimmed = { name: name.trim(), job: job.trim(), tone: tone.trim(), face: face.trim() };
  return { draft: trimmed, ...readWords(rest) };
}

function readWords(text: string): Wish {
  const words = text.trim();
  if (!words) return {};
  if (MAKE.test(words)) return { act: 'make' };
  if (TRY.test(words)) return { act: 'try' };
  const [, name] = NAME.exec(words) ?? [];
  const [, face] = (/\b(?:face|look)\b/i.test(words) && FACE.exec(words)) || [];
  const [, tone] = TONE.exec(words) ?? [];
  if (name || face || tone) {
    const change = {
      ...(name && { name }),
      ...(face && { face: face.toLowerCase() }),
      ...(tone && { tone: sentence(tone) }),
    };
    return { change };
  }
  const [, other] = REPLACES.exec(words) ?? [];
  return { change: other ? { job: sentence(other) } : { more: sentence(words) } };
}

function sentence(words: string): string {
  const text = words.trim();
  const ended = /[\p{L}\p{N}]$/u.test(text) ? `${text}.` : text;
  return ended.charAt(0).toUpperCase() + ended.slice(1);
}
