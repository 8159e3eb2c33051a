/**
 * GitHub-flavoured markdown as a tree of the elements it shows.
 *
 * Raw HTML stays text. Links keep whatever address was written: what shows the tree decides which
 * of them may be opened.
 */
import MarkdownIt, { type Token } from 'markdown-it';
import footnote from 'markdown-it-footnote';
import { finishMarks } from '#common/texts/markdown/finish-marks.ts';
import { keepUnusedNotes } from '#common/texts/markdown/keep-unused-notes.ts';
import { element, type MarkdownElement, type MarkdownNode } from '#common/texts/markdown/tree.ts';

/** Nobody reads what nests deeper or holds more; only the page would choke on it. */
const MAX_DEPTH = 100;
export const MAX_ELEMENTS = 3_000;

/** The cells that short rows of wide tables may be filled up with. */
export const MAX_EMPTY_CELLS = 1_000;

/**
 * A line of dashes makes a heading of the one above, and the same dash begins a list. Looking back only
 * from the line's start keeps a long row of blanks from being read again at each of them.
 */
const NEW_DASHES = /\n(?<=\S[ \t]*\n) {0,3}[-=]+[ \t]*$/;

/** Notes where each piece of code begins, which the parser itself doesn't tell. */
class PlacedInline extends MarkdownIt.StateInline {
  override push(type: string, tag: string, nesting: -1 | 0 | 1) {
    const token = super.push(type, tag, nesting);
    if (type === 'code_inline') token.meta = { start: this.pos };
    return token;
  }
}

const parser = new MarkdownIt({ linkify: true, maxNesting: MAX_DEPTH })
  .use(footnote)
  .use(finishMarks)
  .use(keepUnusedNotes);
parser.inline.State = PlacedInline;
// Escaped characters stay apart from the text around them, so that no mark is read into them later.
parser.disable(['text_join', 'footnote_inline']);
parser.validateLink = () => true;
parser.normalizeLinkText = (address) => address;
parser.linkify
  .set({ fuzzyEmail: false })
  .add('ftp:', null)
  .add('mailto:', null)
  .add('//', null)
  .add('www.', {
    validate(text, at, self) {
      const address = `http://www.${text.slice(at)}`;
      return Math.max(0, self.testSchemaAt(address, 'http:', 5) - '//www.'.length);
    },
    normalize(match) {
      match.url = `http://${match.text}`;
    },
  });

export function parseTokens(written: string, unfinished = false): Token[] {
  const text = unfinished ? written.replace(NEW_DASHES, '') : written;
  return parser.parse(text, { tableCellBudget: MAX_EMPTY_CELLS, unfinished });
}

/**
 * Throws for a text whose marks pile up beyond all reading.
 *
 * An `unfinished` one, which is still being written, has its last marks closed.
 */
export function parseMarkdown(text: string, unfinished?: boolean): MarkdownElement {
  const root = element('');
  const open = [root];
  let elements = 0;

  function add(tokens: Token[]) {
    for (const token of tokens) {
      if (token.nesting < 0) {
        open.pop();
        continue;
      }
      if (token.type === 'inline') {
        markTask(open, token);
        add(token.children ?? []);
        continue;
      }
      const node = nodeOf(token);
      open.at(-1)?.children.push(node);
      if (typeof node === 'string') continue;
      if (token.map) node.line = token.map[0];
      if (++elements > MAX_ELEMENTS) throw new Error(`More than ${MAX_ELEMENTS} elements`);
      if (token.nesting > 0 && open.push(node) > MAX_DEPTH) {
        throw new Error(`Nested deeper than ${MAX_DEPTH}`);
      }
    }
  }

  add(parseTokens(text, unfinished));
  return root;
}

/** What a bare address in a text leads to. */
export function addressOf(text: string): string {
  return parser.normalizeLink(/^www\./i.test(text) ? `http://${text}` : text);
}

function nodeOf(token: Token): MarkdownNode {
  switch (token.type) {
    case 'text':
    case 'text_special':
      return token.content;
    case 'softbreak':
      return element('br');
    case 'code_inline':
      return element('code', {}, [token.content]);
    case 'code_block':
    case 'fence':
      return element('pre', {}, [codeOf(token)]);
    case 'image':
      return element('img', { ...propsOf(token), alt: altOf(token) });
    case 'link_open':
      return {
        ...element('a', propsOf(token)),
        ...(token.markup === 'linkify' && { bare: true }),
      };
    case 's_open':
      return element('del');
    // Notes are numbered, not linked: two messages on one page would lead to each other's notes.
    case 'footnote_ref':
      return element('sup', {}, [`${Number(token.meta?.id) + 1}`]);
    case 'footnote_anchor':
      return '';
    case 'footnote_block_open':
      return element('ol');
    case 'footnote_open':
      return element('li');
    default:
      return element(token.hidden ? '' : token.tag, propsOf(token));
  }
}

function propsOf(token: Token): MarkdownElement['props'] {
  const props = Object.fromEntries(token.attrs ?? []);
  const { style, ...others } = props;
  // The only style that the parser writes is the alignment of a table's cells.
  return style ? { ...others, align: `${style}`.replace('text-align:', '') } : props;
}

function codeOf(token: Token): MarkdownElement {
  const [language] = parser.utils.unescapeAll(token.info).trim().split(/\s/);
  const props: MarkdownElement['props'] = language ? { className: `language-${language}` } : {};
  const info = token.info.trimEnd();
  return { ...element('code', props, [token.content]), ...(/\S\s/.test(info) && { info }) };
}

function altOf(image: Token): string {
  const words = (token: Token) => {
    if (token.type === 'image') return altOf(token);
    return token.tag === 'br' ? '\n' : token.content;
  };
  return (image.children ?? []).map(words).join('');
}

/** "- [x] done" begins with a ticked box. */
function markTask(open: MarkdownElement[], { children }: Token) {
  const [item, paragraph] = open.slice(-2);
  const text = children?.[0];
  if (item?.tag !== 'li' || item.children[0] !== paragraph || text?.type !== 'text') return;
  const mark = /^\[([ xX])\](?=\s)/.exec(text.content);
  if (!mark) return;
  text.content = text.content.slice(3);
  item.props.className = 'task-list-item';
  const checked = mark[1] !== ' ';
  paragraph?.children.push(
    element('input', { type: 'checkbox', checked, disabled: true, 'aria-label': 'Task' }),
  );
}
