/** A piece of a parsed text: its words, or an element as the page will show it. */
export type MarkdownNode = string | MarkdownElement;

export type MarkdownElement = {
  /** "p", "a" and so on; empty for what groups its children without an element of its own. */
  tag: string;
  /** The element's attributes, named as React names them. */
  props: Record<string, string | number | boolean>;
  children: MarkdownNode[];
  /** A link made of an address that stood in the text without any marks. */
  bare?: true;
  /** All that stands beside the mark before a piece of code, where that is more than one word. */
  info?: string;
  /** The line of the parsed text at which a block begins. */
  line?: number;
  /** Stays the same in a text that grows, and needs to be drawn but once. */
  finished?: true;
};

/** Changes a tree in place. */
export type TreeStep = (tree: MarkdownElement) => void;

export function element(
  tag: string,
  props: MarkdownElement['props'] = {},
  children: MarkdownNode[] = [],
): MarkdownElement {
  return { tag, props, children };
}

/** The words in a node, without any marks. */
export function wordsOf(node: MarkdownNode): string {
  return typeof node === 'string' ? node : node.children.map(wordsOf).join('');
}

/** Whether a person sees anything of a node: "#" alone makes an empty heading. */
export function shows(node: MarkdownNode): boolean {
  if (typeof node === 'string') return !!node.trim();
  return ['img', 'hr'].includes(node.tag) || node.children.some(shows);
}
