/**
 * Before which of the others, which stand below each other, something that is held at the height `y` would
 * land. It is looked for from `near` on: the browser may have skipped what is out of sight, and has to lay
 * out whatever is measured there.
 */
export function dropIndex(others: readonly Element[], y: number, near: number): number {
  const isAbove = (index: number) => {
    const { top = y, height = 0 } = others[index]?.getBoundingClientRect() ?? {};
    return top + height / 2 < y;
  };
  let low = 0;
  let high = others.length;
  let at = Math.min(near, high - 1);
  for (let step = 1; low < high; step *= 2) {
    if (isAbove(at)) {
      low = at + 1;
      at = Math.min(at + step, (low + high) >> 1);
    } else {
      high = at;
      at = Math.max(at - step, (low + high) >> 1);
    }
  }
  return low;
}
