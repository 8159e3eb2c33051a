/** Reads routing instructions, as presets have them and as people write them. */
import type { BotModel } from '#common/routing/models.ts';
import { escapePattern } from '#common/texts/escape-pattern.ts';

/** What a sentence says of one model. */
type Instruction = { model: BotModel; words: ReadonlySet<string> };

/** Words of models' names that mean something else as well, alone. */
const PLAIN = /^(?:pro|mini|nano|flash|small|large|max|scout|coder|command|nova|oss)$/;

/** Sentences that say when not to take a model, or what to do when nothing fits. */
const NO_TASK = /\b(?:not|never|don['’]t|fallback|otherwise)\b|^use only\b/i;

// They stand in every instruction and every request.
const FILLING = new Set(
  `a about above all also an and any anything are as at be been before below but by can could do does
  each else even every everything for from get give go goes has have help how i if in into is it its
  just let like make me mine more most my need needs of on only or other our out please prefer should
  so some something such take takes than thanks that the their them then there these they thing things
  this those to use used uses using was we were what when where whether which who why will with work
  would you your model models bot request requests route question questions task tasks`.split(
    /\s+/,
  ),
);

/** The models that a text speaks of, by their names or by a word that is theirs alone. */
export function namedModels(text: string, models: readonly BotModel[]): BotModel[] {
  const found = new Map<string, number>();
  let rest = text;
  // "GPT-6.1 Sol" before "GPT-6", which stands in it.
  for (const model of models.toSorted((a, b) => b.name.length - a.name.length)) {
    rest = rest.replace(wordsOf(model.name), (name, at: number) => {
      found.set(model.name, Math.min(at, found.get(model.name) ?? at));
      return ' '.repeat(name.length);
    });
  }
  for (const { 0: word, index } of rest.toLowerCase().matchAll(/\p{L}{3,}/gu)) {
    if (PLAIN.test(word)) continue;
    const named = models.filter(({ name }) =>
      name
        .toLowerCase()
        .split(/[^\p{L}]+/u)
        .includes(word),
    );
    // "Claude" is several: then the one that was named, else the first.
    const [first] = named;
    if (first && !named.some(({ name }) => found.has(name))) found.set(first.name, index);
  }
  // A model that two gateways serve is one model.
  return [...found]
    .sort(([, a], [, b]) => a - b)
    .flatMap(([name]) => models.find((model) => model.name === name) ?? []);
}

const wordsOf = (name: string) =>
  new RegExp(`(?<![\\p{L}\\p{N}])${escapePattern(name)}(?![\\p{L}\\p{N}]|\\.\\p{N})`, 'giu');

/** Each sentence that gives work to a model; a list below it belongs to it. */
export function readInstructions(prompt: string, models: readonly BotModel[]): Instruction[] {
  const instructions: Instruction[] = [];
  let last: BotModel | undefined;
  for (const sentence of prompt.split(/(?<=[.!?;])\s+|\n+/)) {
    const [named] = namedModels(sentence, models);
    const isBelow = /^\s*[-*•]/.test(sentence);
    last = named ?? (isBelow ? last : undefined);
    if (!last || NO_TASK.test(sentence)) continue;
    instructions.push({ model: last, words: stems(sentence.replace(wordsOf(last.name), ' ')) });
  }
  return instructions;
}

/** The words that a request and an instruction share, as the request has them. */
export function sharedWords(request: string, { words }: Instruction): string[] {
  const shared = new Map<string, string>();
  for (const word of plainWords(request)) if (words.has(stem(word))) shared.set(stem(word), word);
  return [...shared.values()];
}

const stems = (text: string) => new Set(plainWords(text).map(stem));

const plainWords = (text: string) =>
  (text.toLowerCase().match(/[\p{L}\p{N}]{2,}/gu) ?? []).filter((word) => !FILLING.has(word));

/** "debug" and "debugging", "file" and "files" are the same to it. */
const stem = (word: string) =>
  word
    .replace(/(?:s|ing|ed)$/, '')
    .replace(/e$/, '')
    .slice(0, 5) || word;
