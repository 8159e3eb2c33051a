import { common, createLowlight } from 'lowlight';
import {
  element,
  type MarkdownElement,
  type MarkdownNode,
  type TreeStep,
  wordsOf,
} from '#common/texts/markdown/tree.ts';

/** Longer pieces of code show without colours: the time grows with the square of their length. */
const MAX_LENGTH = 3_000;

type Grammar = (typeof common)[string];

/** A page's scripts and styles would be read in three languages to find theirs, at each tag anew. */
export const inOneLanguage =
  (grammar: Grammar): Grammar =>
  (highlight) => {
    const language = grammar(highlight);
    for (const { starts } of language.contains ?? []) {
      if (Array.isArray(starts?.subLanguage)) starts.subLanguage = starts.subLanguage[0];
    }
    return language;
  };

// Markdown in a fence could take seconds all the same.
const { markdown: _, ...languages } = common;
const createHighlighter = () =>
  createLowlight(
    Object.fromEntries(
      Object.entries(languages).map(([name, grammar]) => [name, inOneLanguage(grammar)]),
    ),
  );

type Highlighter = ReturnType<typeof createHighlighter>;

/** Made for the first piece of code, since reading all grammars would hold up the start. */
let highlighter: Highlighter | undefined;

/** Colours the fenced code of a message where its language is known. */
export function highlightCode(): TreeStep {
  return (tree) => {
    for (const code of fencedCode(tree)) {
      if (!isKnown(code)) continue;
      const text = wordsOf(code);
      if (text.length > MAX_LENGTH) continue;
      code.children = getHighlighter().highlight(languageOf(code), text).children.map(nodeOf);
    }
  };
}

/** Code that begins right behind its mark, where a language belongs, keeps that line. */
export function keepFirstLine(): TreeStep {
  return (tree) => {
    for (const code of fencedCode(tree)) {
      if (code.info === undefined || isKnown(code)) continue;
      code.children.unshift(`${code.info}\n`);
      code.props = {};
    }
  };
}

function getHighlighter() {
  highlighter ??= createHighlighter();
  return highlighter;
}

const languageOf = ({ props }: MarkdownElement) => `${props.className}`.replace('language-', '');

const isKnown = (code: MarkdownElement) => getHighlighter().registered(languageOf(code));

function* fencedCode(parent: MarkdownElement): Generator<MarkdownElement> {
  for (const child of parent.children) {
    if (typeof child === 'string') continue;
    if (parent.tag === 'pre') yield child;
    else yield* fencedCode(child);
  }
}

type Highlighted = ReturnType<Highlighter['highlight']>['children'][number];

function nodeOf(node: Highlighted): MarkdownNode {
  if (node.type !== 'element') return 'value' in node ? node.value : '';
  const className = [node.properties.className].flat().join(' ');
  return element('span', { className }, node.children.map(nodeOf));
}
