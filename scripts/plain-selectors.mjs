/**
 * What a class says of an element's children is generated as `:is(.a > *)`. Chromium tries such a rule on
 * each element of the page, but skips `.a > *` wherever nothing above has that class. Both match the same
 * with the same weight, yet styling a page took twice as long.
 */
import { transform } from 'lightningcss';

/** A selector without the `:is()` that it begins with, if that holds one selector alone. */
function Selector(selector) {
  const [first, ...rest] = selector;
  if (first?.kind !== 'is' || first.selectors.length > 1) return selector;
  return Selector([...first.selectors[0], ...rest]);
}

export const unwrapSelectors = (css) =>
  transform({ filename: 'page.css', code: Buffer.from(css), minify: true, visitor: { Selector } })
    .code;

export const plainSelectors = () => ({
  name: 'plain-selectors',
  generateBundle(_, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.fileName.endsWith('.css')) file.source = unwrapSelectors(file.source);
    }
  },
});
