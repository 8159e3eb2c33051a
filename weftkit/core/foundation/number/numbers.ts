/** Kept between the bounds; where they leave no room, `min` wins. */
export const clamp = (value: number, min: number, max: number) =>
  Math.max(min, Math.min(value, max));

/** How many decimals a number is written with. */
export function decimalsOf(value: number): number {
  if (Number.isInteger(value)) return 0;
  const [digits = '', exponent = '0'] = String(value).split('e');
  const decimals = digits.split('.')[1]?.length ?? 0;
  return Math.max(0, decimals - Number(exponent));
}

export function roundTo(value: number, decimals: number): number {
  const rounded = Number.isInteger(value) ? value : Number(value.toFixed(Math.min(decimals, 100)));
  // The addition turns a negative zero into zero, which stores would tell apart.
  return rounded + 0;
}

/** The numbers of a text such as "20/80"; nothing where one of them isn't a number. */
export function parseRange(text: string): number[] | undefined {
  const pieces = text.split('/').map((piece) => piece.trim());
  const numbers = pieces.map(Number);
  return pieces.every(Boolean) && numbers.every(Number.isFinite) ? numbers : undefined;
}
