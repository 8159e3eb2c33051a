/**
 * Shows a value in an editable element, and reads back what the browser made of it.
 *
 * Texts are text nodes, tokens are elements that the caret can't enter. An invisible letter stands on
 * both sides of each token, or the caret would have no place there. Nodes are kept wherever they can
 * be: a caret, an input method's unfinished word and a rendered chip live in them.
 */

import type { Token } from '#common/texts/token.ts';
import { caretRect, type Point } from '#weftkit/core/components/token-input/caret-rect.ts';
import {
  ANCHOR,
  isToken,
  type TokenInputValue,
  tokensOf,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import {
  HOST,
  indexIn,
  isFiller,
  isSentinel,
  lengthOf,
  nodeLength,
  SENTINEL_ATTRIBUTE,
  startOf,
  sum,
} from '#weftkit/core/components/token-input/token-lengths.ts';
import { revealBox } from '#weftkit/core/foundation/focus/reveal.ts';
import { css, VISUALLY_HIDDEN } from '#weftkit/core/foundation/kernel/css.ts';
import type { CaretRect, TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

export type TokenView = ReturnType<typeof createTokenView>;

export type TokenHost = {
  readonly id: string;
  readonly token: Token;
  /** Where the token's looks are rendered. */
  readonly host: HTMLElement;
};

type ViewOptions = {
  /** What a screen reader says of a token besides its label. */
  describe(token: Token): string;
  /** Whether somebody else renders the looks of the tokens. */
  customContent(): boolean;
  /** The set of hosts changed. */
  onHosts(): void;
};

type Host = {
  readonly element: HTMLElement;
  readonly content: HTMLElement;
  readonly description: HTMLElement;
  readonly label: Text;
  /** What `description` says. */
  spoken: string;
  token: Token;
};

const SERVER_INDEX = 'data-token-index';
const HOST_SLOT = 'token-input-host';
const LABEL_SLOT = 'token-input-token-label';
const visuallyHidden = css({ position: 'absolute', ...VISUALLY_HIDDEN });

export function createTokenView(element: HTMLElement, options: ViewOptions) {
  const doc = element.ownerDocument;
  const hosts = new Map<string, Host>();
  /** The same list until a token changes. */
  let listed: readonly TokenHost[] | undefined;

  const documentSelection = () => {
    const root = element.getRootNode() as { getSelection?: () => Selection | null };
    return root.getSelection?.() ?? doc.getSelection();
  };

  function render(value: TokenInputValue) {
    let cursor = element.firstChild;
    const place = (node: ChildNode) => {
      if (cursor === node) cursor = node.nextSibling;
      else element.insertBefore(node, cursor);
    };
    const before = hosts.size;
    for (const item of layout(value)) {
      if (isToken(item)) {
        place(hostFor(item));
      } else if (item === undefined) {
        place(isSentinel(cursor) ? cursor : makeSentinel(doc));
      } else if (cursor instanceof Text) {
        if (cursor.data !== item) cursor.data = item;
        cursor = cursor.nextSibling;
      } else {
        place(doc.createTextNode(item));
      }
    }
    while (cursor) {
      const rest: ChildNode = cursor;
      cursor = rest.nextSibling;
      rest.remove();
    }
    forgetHosts(new Set(tokensOf(value).map(({ id }) => id)), before);
  }

  function forgetHosts(left: ReadonlySet<string>, before: number) {
    let changed = hosts.size !== before;
    for (const [id, host] of hosts) {
      if (left.has(id)) continue;
      host.element.remove();
      hosts.delete(id);
      changed = true;
    }
    if (!changed) return;
    listed = undefined;
    options.onHosts();
  }

  function hostFor(token: Token) {
    const host = hosts.get(token.id) ?? makeHost(doc, token);
    const { element: shown, description, label } = host;
    const spoken = ` ${options.describe(token)}`;
    if (host.spoken !== spoken) description.textContent = spoken;
    host.spoken = spoken;
    // Nearly always, only the text around has changed.
    if (host.token === token && hosts.has(token.id)) return shown;
    listed = undefined;
    hosts.set(token.id, host);
    host.token = token;
    if (label.data !== token.label) label.data = token.label;
    showLabel(host);
    shown.dataset.tokenType = token.type;
    shown.toggleAttribute('data-pending', token.status === 'pending');
    shown.toggleAttribute('data-unresolved', token.status === 'unresolved');
    return shown;
  }

  function showLabel({ content, label }: Host) {
    if (options.customContent()) label.remove();
    else if (label.parentNode !== content) content.prepend(label);
  }

  const closestHost = (node: Node) => {
    const within = node instanceof Element ? node : node.parentElement;
    const host = within?.closest(`[${HOST}]`);
    return host && element.contains(host) ? host : undefined;
  };

  /** `tokens` are those that the static hosts stand for. */
  function read(tokens: readonly Token[] = []): TokenInputValue {
    const segments: TokenInputValue = [];
    const readNode = (node: Node, nested: boolean) => {
      if (node instanceof Text) {
        segments.push(node.data.replaceAll(ANCHOR, ''));
        return;
      }
      if (!(node instanceof HTMLElement)) return;
      if (node.hasAttribute(HOST)) {
        // One that the browser copied stands for nothing.
        const host = hosts.get(node.getAttribute(HOST) ?? '');
        if (host?.element === node && node.isConnected) segments.push(host.token);
      } else if (node.dataset.slot === HOST_SLOT) {
        const token = tokens[Number(node.getAttribute(SERVER_INDEX))];
        if (token) segments.push(token);
      } else if (node.localName === 'br') {
        if (!isFiller(node)) segments.push('\n');
      } else {
        const isLine = node.localName === 'div' || node.localName === 'p';
        if (isLine && (nested || node !== element.firstChild)) segments.push('\n');
        for (const child of node.childNodes) readNode(child, true);
      }
    };
    for (const child of element.childNodes) readNode(child, false);
    return segments;
  }

  function offsetAt(node: Node, offset: number, isEnd = false): number {
    const host = closestHost(node);
    if (host) {
      const behind = isEnd || (node === host && offset > 0);
      return startOf(host, element) + (behind ? 1 : 0);
    }
    const start = startOf(node, element);
    if (node instanceof Text) return start + lengthOf(node.data.slice(0, offset));
    return start + sum(Array.from(node.childNodes).slice(0, offset));
  }

  function pointAt(offset: number): Point {
    let rest = offset;
    for (const child of element.childNodes) {
      const length = nodeLength(child);
      if (child instanceof Text && rest <= length) return [child, indexIn(child, rest)];
      rest -= length;
    }
    return [element, element.childNodes.length - (isSentinel(element.lastChild) ? 1 : 0)];
  }

  return {
    render,
    read: () => read(),
    offsetAt: (node: Node, offset: number) => offsetAt(node, offset),
    inHost: (node: Node) => closestHost(node) !== undefined,

    /** What was typed into the element before there was a view, where it showed `value`. */
    typedBeforeBind(value: TokenInputValue): TokenInputValue | undefined {
      if (!element.hasChildNodes() || element.querySelector(`[${HOST}]`)) return undefined;
      const template = doc.createElement('template');
      template.innerHTML = renderStaticHtml(value, options.describe);
      if (template.innerHTML === element.innerHTML) return undefined;
      return read(tokensOf(value));
    },

    selection(): TextRange | undefined {
      const selection = documentSelection();
      if (!selection?.rangeCount || !element.contains(selection.anchorNode)) return undefined;
      const range = selection.getRangeAt(0);
      const one = offsetAt(range.startContainer, range.startOffset);
      const other = offsetAt(range.endContainer, range.endOffset, !range.collapsed);
      return { start: Math.min(one, other), end: Math.max(one, other) };
    },

    /** `anew` tells the browser also what it seems to know already. */
    select({ start, end }: TextRange, anew = false) {
      const selection = documentSelection();
      const from = pointAt(start);
      const to = start === end ? from : pointAt(end);
      if (!selection || (!anew && isAt(selection, from, to))) return;
      // Whoever selects towards the start goes on from the end that they began with.
      if (runsBack(selection)) selection.setBaseAndExtent(...to, ...from);
      else selection.setBaseAndExtent(...from, ...to);
    },

    /** The end of the selection that the person moves. */
    focusOffset() {
      const { focusNode, focusOffset = 0 } = documentSelection() ?? {};
      return focusNode && element.contains(focusNode)
        ? offsetAt(focusNode, focusOffset)
        : undefined;
    },
    extend: (to: number) => documentSelection()?.extend(...pointAt(to)),
    extendByLetter: (forward: boolean) =>
      documentSelection()?.modify('extend', forward ? 'forward' : 'backward', 'character'),

    /** Nothing while the element isn't in the page. */
    rectAt(offset: number): CaretRect | undefined {
      return element.isConnected ? caretRect(element, pointAt(offset)) : undefined;
    },

    /** Scrolls so that the caret shows; `stop` is the last element that may scroll for it. */
    reveal(offset: number, stop?: Element) {
      const measure = () => {
        const caret = caretRect(element, pointAt(offset));
        return { top: caret.y, height: caret.height };
      };
      revealBox(element, measure, stop);
    },

    hosts(): readonly TokenHost[] {
      listed ??= Array.from(hosts, ([id, { token, content }]) => ({ id, token, host: content }));
      return listed;
    },

    hostElement: (id: string) => hosts.get(id)?.element,

    showLabels() {
      for (const host of hosts.values()) showLabel(host);
    },

    destroy() {
      hosts.clear();
      listed = undefined;
      options.onHosts();
    },
  };
}

/** What the view shows of a value, for the first picture of a page. */
export function renderStaticHtml(value: TokenInputValue, describe: (token: Token) => string) {
  let index = 0;
  return layout(value)
    .map((item) => {
      if (item === undefined) return `<br ${SENTINEL_ATTRIBUTE}="">`;
      if (!isToken(item)) return escapeHtml(item);
      return (
        `<span contenteditable="false" spellcheck="false" data-slot="${HOST_SLOT}" ` +
        `${SERVER_INDEX}="${index++}" data-token-type="${escapeHtml(item.type)}">` +
        `<span>${escapeHtml(item.label)}</span>` +
        `<span data-slot="${LABEL_SLOT}" style="${visuallyHidden}"> ${escapeHtml(describe(item))}</span>` +
        '</span>'
      );
    })
    .join('');
}

export const escapeHtml = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

/** The nodes that show a value: texts with the letters beside tokens, tokens, and the sentinel. */
function layout(value: TokenInputValue): (string | Token | undefined)[] {
  const items: (string | Token | undefined)[] = [];
  const write = (text: string) => {
    const last = items.at(-1);
    if (typeof last === 'string') items[items.length - 1] = last + text;
    else items.push(text);
  };
  for (const segment of value) {
    if (isToken(segment)) {
      write(ANCHOR);
      items.push(segment, ANCHOR);
    } else {
      write(segment);
    }
  }
  const last = value.at(-1);
  if (isToken(last) || last?.endsWith('\n')) items.push(undefined);
  return items;
}

function makeHost(doc: Document, token: Token): Host {
  const element = doc.createElement('span');
  element.setAttribute(HOST, token.id);
  element.contentEditable = 'false';
  element.spellcheck = false;
  element.dataset.slot = HOST_SLOT;
  const content = doc.createElement('span');
  const description = doc.createElement('span');
  description.dataset.slot = LABEL_SLOT;
  description.style.cssText = visuallyHidden;
  element.append(content, description);
  return { element, content, description, label: doc.createTextNode(''), spoken: '', token };
}

function makeSentinel(doc: Document) {
  const sentinel = doc.createElement('br');
  sentinel.setAttribute(SENTINEL_ATTRIBUTE, '');
  return sentinel;
}

function runsBack(selection: Selection) {
  if (!selection.rangeCount) return false;
  const { collapsed, startContainer, startOffset } = selection.getRangeAt(0);
  return (
    !collapsed && startContainer === selection.focusNode && startOffset === selection.focusOffset
  );
}

function isAt(selection: Selection, [start, from]: Point, [end, to]: Point) {
  if (!selection.rangeCount) return false;
  const range = selection.getRangeAt(0);
  return (
    range.startContainer === start &&
    range.startOffset === from &&
    range.endContainer === end &&
    range.endOffset === to
  );
}
