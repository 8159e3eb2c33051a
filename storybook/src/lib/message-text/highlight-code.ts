import { common, createLowlight } from 'lowlight';
import {
  element,
  type MarkdownElement,
  type MarkdownNode,
  type TreeStep,
  wordsOf,
} from '#storybook/src/lib/markdown/tree.ts';

/** How much code of one message is coloured: the time grows with the square of its length. */
const MAX_LENGTH = 3_000;

// Markdown in a fence could take seconds all the same.
const { markdown: _, ...languages } = common;
const highlighter = createLowlight(languages);

/** Colours the fenced code of a message where its language is known. */
export function highlightCode(): TreeStep {
  return (tree) => {
    let left = MAX_LENGTH;
    for (const code of fencedCode(tree)) {
      const language = `${code.props.className}`.replace('language-', '');
      if (!highlighter.registered(language)) continue;
      const text = wordsOf(code);
      left -= text.length;
      if (left < 0) return;
      code.children = highlighter.highlight(language, text).children.map(nodeOf);
    }
  };
}

function* fencedCode(parent: MarkdownElement): Generator<MarkdownElement> {
  for (const child of parent.children) {
    if (typeof child === 'string') continue;
    if (parent.tag === 'pre') yield child;
    else yield* fencedCode(child);
  }
}

type Highlighted = ReturnType<typeof highlighter.highlight>['children'][number];

function nodeOf(node: Highlighted): MarkdownNode {
  if (node.type !== 'element') return 'value' in node ? node.value : '';
  const className = [node.properties.className].flat().join(' ');
  return element('span', { className }, node.children.map(nodeOf));
}
