import { PIPE } from '#common/texts/chat-dialect/discord-source.ts';
import { addressOf } from '#common/texts/markdown/parse.ts';
import {
  element,
  type MarkdownElement,
  type MarkdownNode,
  type TreeStep,
} from '#common/texts/markdown/tree.ts';
import { plainNames } from '#common/texts/references.ts';

const BARS = '||';
const SUBTEXT = '-# ';

/** What becomes of an escaped pipe in an address. */
const ENCODED_PIPE = encodeURI(PIPE);

/**
 * Gives a parsed message what the chat writes beyond markdown: spoilers and subtext.
 *
 * They show as a "span" with `data-spoiler` and a "p" with `data-subtext`. At the end of an
 * `unfinished` text, a spoiler that has begun hides its words already.
 */
export function dialectPlugin(unfinished = false): TreeStep {
  return (tree) => walk(tree, false, unfinished);
}

function walk(parent: MarkdownElement, inTable: boolean, unfinished: boolean) {
  const table = inTable || parent.tag === 'table';
  restoreProps(parent);
  if (parent.tag === 'code') {
    parent.children = parent.children.map((child) => {
      // Code shows its escapes as written; in a table a pipe can't be written without one.
      const written = restore(child, table ? '|' : '\\|');
      // Whoever writes "@ann" there gets a link as everywhere, and means the name alone.
      return typeof written === 'string' ? plainNames(written) : written;
    });
    return;
  }
  markSubtext(parent);
  if (parent.children.some((child) => typeof child === 'string' && child.includes(BARS))) {
    parent.children = pairBars(unlinkBars(parent.children), unfinished);
  }
  const last = parent.children.findLast(Boolean);
  for (const child of parent.children) {
    if (typeof child !== 'string') walk(child, table, unfinished && child === last);
  }
  parent.children = joinTexts(parent.children).map((child) => restore(child, '|'));
}

function markSubtext(paragraph: MarkdownElement) {
  const [first] = paragraph.children;
  // An empty tag is the paragraph of a tight list.
  if (!['p', ''].includes(paragraph.tag) || typeof first !== 'string') return;
  if (!first.startsWith(SUBTEXT)) return;
  paragraph.children[0] = first.slice(SUBTEXT.length);
  paragraph.tag = 'p';
  paragraph.props['data-subtext'] = '';
}

/** A bare address takes the bars behind it along: inside a spoiler they are given back. */
function unlinkBars(children: MarkdownNode[]): MarkdownNode[] {
  let open = false;
  return children.flatMap((child) => {
    const pieces = open ? unlink(child) : [child];
    for (const piece of pieces) {
      if (typeof piece === 'string' && piece.split(BARS).length % 2 === 0) open = !open;
    }
    return pieces;
  });
}

function unlink(node: MarkdownNode): MarkdownNode[] {
  if (typeof node === 'string' || !node.bare) return [node];
  const [label] = node.children;
  const end = typeof label === 'string' ? label.indexOf(BARS) : -1;
  if (typeof label !== 'string' || end < 0) return [node];
  const address = label.slice(0, end);
  return [element('a', { href: addressOf(address) }, [address]), label.slice(end)];
}

/** What stands between two pairs of bars becomes a spoiler; bars without a partner stay text. */
function pairBars(children: MarkdownNode[], unfinished: boolean): MarkdownNode[] {
  const pieces = children.flatMap<MarkdownNode>((child) =>
    typeof child === 'string' ? child.split(/(\|\|)/).filter(Boolean) : [child],
  );
  const paired: MarkdownNode[] = [];
  let hidden: MarkdownNode[] | undefined;
  for (const piece of pieces) {
    if (piece !== BARS) {
      (hidden ?? paired).push(piece);
    } else if (hidden?.length) {
      paired.push(spoiler(hidden));
      hidden = undefined;
    } else {
      if (hidden) paired.push(BARS);
      hidden = [];
    }
  }
  if (!hidden) return paired;
  return unfinished && beginsSpoiler(hidden)
    ? [...paired, spoiler(hidden)]
    : [...paired, BARS, ...hidden];
}

const spoiler = (hidden: MarkdownNode[]) => element('span', { 'data-spoiler': '' }, hidden);

/** "a || b" is rather a piece of code. */
const beginsSpoiler = ([first]: MarkdownNode[]) =>
  first !== undefined && !(typeof first === 'string' && /^\s/.test(first));

function joinTexts(children: MarkdownNode[]): MarkdownNode[] {
  const joined: MarkdownNode[] = [];
  for (const child of children) {
    const last = joined.at(-1);
    if (typeof child === 'string' && typeof last === 'string') joined[joined.length - 1] += child;
    else if (child !== '') joined.push(child);
  }
  return joined;
}

function restore(node: MarkdownNode, pipe: string): MarkdownNode {
  return typeof node === 'string' ? node.replaceAll(PIPE, pipe) : node;
}

function restoreProps({ props }: MarkdownElement) {
  for (const [name, value] of Object.entries(props)) {
    if (typeof value !== 'string') continue;
    props[name] = value.replaceAll(PIPE, '|').replaceAll(ENCODED_PIPE, '%7C');
  }
}
