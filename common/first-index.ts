/**
 * The first of so many places that fits, or their number where none does. It is sought by halving: every
 * place behind it has to fit as well.
 */
export function firstIndex(count: number, fits: (index: number) => boolean): number {
  let low = 0;
  let high = count;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (fits(middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}
