import type { MarkdownIt } from 'markdown-it';
import remend from 'remend';

/** Closing the marks of a longer paragraph would take too long, and nobody waits for its end. */
const MAX_LENGTH = 4_000;

/** Bold words and pieces of code that are closed already; most paragraphs hold no other marks. */
const CLOSED = /\*\*[\p{L}\p{N}](?:[^*_~`[\]\\]*[\p{L}\p{N}])?\*\*|(?<!`)`[^`]+`(?!`)/gu;
const MARK = /[*_~`[\]\\]/;

/** Nobody knows yet what these will mark. */
const BEGUN_MARKS = /(?<=^|\s)[*_~`]+$/;

/** Nothing is open but the bold words or the piece of code being written. One star may be there already. */
const ONE_OPEN =
  /^(?:[^*_~`[\]\\]*\s)?(\*\*|`)[\p{L}\p{N}](?:[^*_~`[\]\\$\n]*[\p{L}\p{N}])?(?:(\*)(?<=\*\*[^*]+\*))?$/u;

const OPTIONS = {
  linkMode: 'text-only',
  katex: false,
  // These look for what can't stand within a paragraph, or what is plain text here.
  setextHeadings: false,
  comparisonOperators: false,
  htmlTags: false,
  singleTilde: false,
} as const;

/** Closes the marks at the end of a text that is still being written, when parsed as `unfinished`. */
export function finishMarks(markdown: MarkdownIt) {
  markdown.core.ruler.after('block', 'finish_marks', ({ env, tokens }) => {
    // Only the last paragraph can be unfinished: blocks end by themselves.
    const last = tokens.findLast(({ nesting }) => nesting >= 0);
    if (!env.unfinished || last?.type !== 'inline' || last.content.length > MAX_LENGTH) return;
    // Looking for open marks takes longer than reading the paragraph.
    const open = last.content.replace(CLOSED, '|').replace(BEGUN_MARKS, '');
    if (!MARK.test(open)) return;
    const [, mark, star = ''] = ONE_OPEN.exec(open) ?? [];
    last.content = mark ? last.content + mark.slice(star.length) : remend(last.content, OPTIONS);
  });
}
