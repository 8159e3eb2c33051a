/**
 * Words that nobody can read to their end, since something cuts them off without a way to see the rest.
 *
 * What people have written may end in "…", where `dir="auto"` or a `title` marks it as theirs.
 */
export function cutTexts(where: Element): string[] {
  const found: string[] = [];
  const texts = document.createTreeWalker(where, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (text.data.trim() && isCut(text)) found.push(text.data.trim().slice(0, 80));
  }
  return found;
}

const THEIRS = '[dir=auto], [title]';

/** Half a pixel is lost in rounding, and lines reach a little beyond their letters. */
const SPARE = { beside: 1, below: 4 };

const SHOWN = {
  contentVisibilityAuto: true,
  opacityProperty: true,
  visibilityProperty: true,
};

function isCut(text: Text): boolean {
  const { parentElement } = text;
  if (!parentElement?.checkVisibility(SHOWN)) return false;
  const range = document.createRange();
  range.selectNodeContents(text);
  return [...range.getClientRects()].some((line) => isLineCut(line, parentElement));
}

function isLineCut(line: DOMRect, parent: Element): boolean {
  // From there on it stands wherever it was scrolled to.
  let isScrolled = false;
  for (let around: Element | null = parent; around; around = around.parentElement) {
    const style = getComputedStyle(around);
    const { overflowX, overflowY } = style;
    if (style.display !== 'inline' && overflowX !== 'visible') {
      const box = around.getBoundingClientRect();
      // Said to screen readers alone.
      if (box.width <= 1) return false;
      const isBeside =
        !isScrolled &&
        (line.right > box.right + SPARE.beside || line.left < box.left - SPARE.beside);
      const isBelow = line.bottom > box.bottom + SPARE.below || line.top < box.top - SPARE.below;
      // A long line of things is scrolled, but nobody looks for a tab.
      if (isBeside && scrolls(overflowX)) return around.role === 'tablist';
      if (isBeside) return style.textOverflow !== 'ellipsis' || !around.closest(THEIRS);
      if (isBelow) return !scrolls(overflowY) && style.webkitLineClamp === 'none';
      isScrolled ||= scrolls(overflowX) && around.scrollWidth > around.clientWidth;
    }
    if (style.position === 'fixed') break;
  }
  return !isScrolled && (line.right > innerWidth + SPARE.beside || line.left < -SPARE.beside);
}

const scrolls = (overflow: string) => overflow === 'auto' || overflow === 'scroll';
