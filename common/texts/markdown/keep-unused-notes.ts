import type { MarkdownIt } from 'markdown-it';

/** What a line defines by "[name]: " or "[^name]: ". */
const NAME = /^\[[^[\]]+\](?=:)/;

/**
 * Shows the definitions that nothing in the text refers to, which would vanish otherwise.
 *
 * In a conversation "[Ann]: hi" is what Ann said.
 */
export function keepUnusedNotes({ block, utils }: MarkdownIt) {
  // A text of nothing but definitions asks for each of them.
  let read = { text: '', folded: '', used: new Map<string, boolean>() };
  const fold = utils.normalizeReference;

  function isUsed(name: string, text: string): boolean {
    if (read.text !== text) read = { text, folded: fold(text), used: new Map() };
    const wanted = fold(name);
    const known = read.used.get(wanted);
    if (known !== undefined) return known;
    let at = read.folded.indexOf(wanted);
    while (at >= 0 && read.folded[at + wanted.length] === ':') {
      at = read.folded.indexOf(wanted, at + 1);
    }
    read.used.set(wanted, at >= 0);
    return at >= 0;
  }

  for (const name of ['reference', 'footnote_def']) {
    const define = ruleOf(block.ruler, name);
    block.ruler.at(
      name,
      (state, startLine, endLine, silent) => {
        const start = (state.bMarks[startLine] ?? 0) + (state.tShift[startLine] ?? 0);
        const [defined] = NAME.exec(state.src.slice(start, state.eMarks[startLine])) ?? [];
        if (defined && !isUsed(defined, state.src)) return false;
        return define(state, startLine, endLine, silent);
      },
      // A note may follow a text at once.
      name === 'footnote_def' ? { alt: ['paragraph', 'reference'] } : {},
    );
  }
}

type Ruler = MarkdownIt['block']['ruler'];

/** The parser names its rules, but gives them only as a list: it is the one that goes when disabled. */
function ruleOf(ruler: Ruler, name: string) {
  const all = ruler.getRules('');
  ruler.disable(name);
  const others = ruler.getRules('');
  ruler.enable(name);
  const rule = all.find((each) => !others.includes(each));
  if (!rule) throw new Error(`The parser has no rule "${name}"`);
  return rule;
}
