import type { MarkdownIt } from 'markdown-it';
import { referenceAt } from '#common/texts/references.ts';

/** Reads the links of references as references. All other links are left to the parser's own rules. */
export function referenceRule(markdown: MarkdownIt) {
  markdown.inline.ruler.before('link', 'reference', (state, silent) => {
    const found = referenceAt(state.src, state.pos);
    if (!found || found.end > state.posMax) return false;
    if (!silent) state.push('reference', '', 0).meta = found.reference;
    state.pos = found.end;
    return true;
  });
}
