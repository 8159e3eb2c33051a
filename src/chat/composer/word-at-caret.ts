/** The word that somebody is writing, where it asks for suggestions. */
type CaretWord = { kind: 'mention' | 'emoji' | 'command'; word: string; query: string };

const MENTION = /(?<!\S)@([\p{L}\p{N}_.-]*)$/u;
const EMOJI = /(?<!\S):([\p{L}\p{N}_+-]{2,})$/u;
const COMMAND = /^\/\S*$/;

/** What still belongs to each kind of word behind the caret. */
const REST = {
  mention: /^[\p{L}\p{N}_.-]*/u,
  emoji: /^[\p{L}\p{N}_+-]*:?/u,
  command: /^\S*/,
};

export function wordAtCaret(text: string, caret: number): CaretWord | undefined {
  const before = text.slice(0, caret);
  if (COMMAND.test(before)) return { kind: 'command', word: before, query: before };
  const [mention, name] = MENTION.exec(before) ?? [];
  if (mention !== undefined) return { kind: 'mention', word: mention, query: name ?? '' };
  const [emoji, query] = EMOJI.exec(before) ?? [];
  if (emoji !== undefined) return { kind: 'emoji', word: emoji, query: query ?? '' };
}

/** Puts a suggestion in the place of the word, and gives the new text with its caret. */
export function completeWord(
  text: string,
  caret: number,
  { kind, word }: CaretWord,
  insert: string,
): { text: string; caret: number } {
  const after = text.slice(caret).replace(REST[kind], '');
  const follows = /^[\s\p{P}]/u.test(after);
  const written = follows ? insert.trimEnd() : insert;
  const start = text.slice(0, caret - word.length) + written;
  const steps = written !== insert && /^\s/.test(after) ? 1 : 0;
  return { text: start + after, caret: start.length + steps };
}
