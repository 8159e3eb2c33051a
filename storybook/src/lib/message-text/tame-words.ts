import { replaceText } from '#common/texts/markdown/replace-text.ts';
import { element, type TreeStep } from '#common/texts/markdown/tree.ts';

/** More marks than this on one letter mean nothing, and thousands stop the window for a while. */
const MARKED = /[^\p{M}\s]\p{M}{32,}/gu;

/**
 * Letters that join their neighbours are drawn as one whole. No word is as long as this, so that nothing
 * is missed where such a run is cut.
 */
const JOINED =
  /[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Mongolian}\p{Script=Nko}\p{M}]{600,}/gu;
const PIECE = /.{1,300}/gsu;

/** Lets a message that is one endless word, or one letter with endless marks, show as quickly as others. */
export const tameWords = (): TreeStep => (tree) => {
  replaceText(tree, MARKED, hideMost, () => false);
  replaceText(tree, JOINED, cutUp, () => false);
};

/** They stay in the text for whoever copies it. */
function hideMost(found: string) {
  const shown = found.slice(0, found.search(/\p{M}/u) + 24);
  return element('span', {}, [
    shown,
    element('span', { hidden: true }, [found.slice(shown.length)]),
  ]);
}

const cutUp = (found: string) =>
  element(
    'span',
    {},
    (found.match(PIECE) ?? []).map((piece) =>
      element('span', { className: 'inline-block' }, [piece]),
    ),
  );
