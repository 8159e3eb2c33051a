/** Whether an element can be scrolled along an axis. */
export function scrolls(element: Element, axis: 'x' | 'y') {
  const exceeds =
    axis === 'x'
      ? element.scrollWidth > element.clientWidth
      : element.scrollHeight > element.clientHeight;
  if (!exceeds) return false;
  const style = getComputedStyle(element);
  return /auto|scroll|overlay/.test(axis === 'x' ? style.overflowX : style.overflowY);
}
