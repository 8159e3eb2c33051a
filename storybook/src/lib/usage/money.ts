/** Amounts of money, which the backend gives in whole micros. */

export const MICROS = 1_000_000;

/** Half a cent: less than that isn't worth a row. */
export const LEAST_SHOWN = 5_000;

/** A balance is low once so much of it is left. */
export const LOW_SHARE = 0.2;

const DOLLARS = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' });

/** "$1,234.57". A debt shows as nothing: whoever tells of one puts the sign before it. */
export function usd(micros: number): string {
  if (micros > 0 && micros < LEAST_SHOWN) return '<$0.01';
  return DOLLARS.format(Math.max(micros, 0) / MICROS);
}

/** What can be bought: from $20, in steps of $20. */
export const purchaseOf = (dollars: number): number => Math.max(20, Math.round(dollars / 20) * 20);
