/** Where the arrows across a horizontal list lead when its options wrap into rows. */

type Places = readonly { readonly key: string; readonly el: Element | undefined }[];

/** The option of the next or the last row that lies nearest; nothing where there is no such row. */
export function rowStep(options: Places, from: string | null, direction: 1 | -1) {
  const at = options.findIndex(({ key }) => key === from);
  const start = options[at]?.el?.getBoundingClientRect();
  if (!start) return undefined;

  let row: DOMRect | undefined;
  let nearest: { readonly key: string; readonly distance: number } | undefined;
  for (let index = at + direction; index >= 0 && index < options.length; index += direction) {
    const option = options[index];
    const box = option?.el?.getBoundingClientRect();
    if (!option || !box || isBeside(box, start)) continue;
    row ??= box;
    if (!isBeside(box, row)) break;
    const distance = Math.abs(middle(box) - middle(start));
    if (!nearest || distance < nearest.distance) nearest = { key: option.key, distance };
  }
  return nearest?.key;
}

const middle = ({ left, width }: DOMRect) => left + width / 2;

/** Options of one row may differ a little in height. */
const isBeside = (a: DOMRect, b: DOMRect) => a.top < b.bottom - 1 && b.top < a.bottom - 1;
