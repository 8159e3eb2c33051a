/** Whether a press landed on the scroll bar of its target. */
export function pressedScrollbar({ clientX, clientY }: MouseEvent, target: EventTarget | null) {
  if (!(target instanceof Element)) return false;
  const { clientWidth: width, clientHeight: height, clientLeft, clientTop } = target;
  // The page's own bars lie at the window's edges, outside the root's client size.
  if (target === target.ownerDocument.documentElement) {
    return clientX >= width || clientY >= height;
  }
  if (!width && !height) return false;

  const box = target.getBoundingClientRect();
  const borders = getComputedStyle(target);
  const x = clientX - box.left;
  const y = clientY - box.top;
  const inBorders =
    x >= Number.parseFloat(borders.borderLeftWidth) &&
    x < box.width - Number.parseFloat(borders.borderRightWidth) &&
    y >= Number.parseFloat(borders.borderTopWidth) &&
    y < box.height - Number.parseFloat(borders.borderBottomWidth);
  const inContent =
    x >= clientLeft && x < clientLeft + width && y >= clientTop && y < clientTop + height;
  // What lies between borders and content is the bar. With a 200 wide box, borders of 1 and a bar
  // of 15 on the right, content ends at 184, so a press at 190 counts.
  return inBorders && !inContent;
}
