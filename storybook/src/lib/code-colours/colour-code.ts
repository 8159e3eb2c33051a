/** Finds which words of a code belong to what, for pages that show it in colours. */
import { common, createLowlight } from 'lowlight';
import { inOneLanguage } from '#storybook/src/lib/message-text/highlight-code.ts';

/** Where each run of letters ends, and what it is: a place in `names`. Letters between runs are plain. */
export type CodeColours = { ends: Uint32Array; kinds: Uint16Array; names: string[] };

const LANGUAGES: Record<string, string | undefined> = {
  jsx: 'javascript',
  mjs: 'javascript',
  cjs: 'javascript',
  tsx: 'typescript',
  htm: 'xml',
  svg: 'xml',
  vue: 'xml',
};

const lowlight = createLowlight(
  Object.fromEntries(
    Object.entries(common).map(([name, grammar]) => [name, inOneLanguage(grammar)]),
  ),
);

type Node = ReturnType<typeof lowlight.highlight>['children'][number];

/** By the ending of the file's name; nothing for a language that nobody knows. */
export function colourCode(path: string, text: string): CodeColours | undefined {
  const ending = path.slice(path.lastIndexOf('.') + 1).toLowerCase();
  const language = LANGUAGES[ending] ?? ending;
  if (!lowlight.registered(language)) return;

  const names = [''];
  const ends: number[] = [];
  const kinds: number[] = [];
  let end = 0;
  function walk(nodes: readonly Node[], around: string) {
    for (const node of nodes) {
      if (node.type === 'element') {
        const own = [node.properties.className].flat().join(' ');
        walk(node.children as Node[], `${around} ${own}`.trim());
      } else if (node.type === 'text') {
        end += node.value.length;
        let kind = names.indexOf(around);
        if (kind < 0) kind = names.push(around) - 1;
        ends.push(end);
        kinds.push(kind);
      }
    }
  }
  walk(lowlight.highlight(language, text).children, '');
  return { ends: Uint32Array.from(ends), kinds: Uint16Array.from(kinds), names };
}
