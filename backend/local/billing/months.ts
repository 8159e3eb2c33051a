/** Months are counted in UTC, so that they end for everybody at once. */

/** That many months later. From the 31st it is the last day of a shorter month. */
export function monthsAfter(at: number, months: number): number {
  const date = new Date(at);
  const day = date.getUTCDate();
  date.setUTCDate(1);
  date.setUTCMonth(date.getUTCMonth() + months);
  const last = new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + 1, 0)).getUTCDate();
  date.setUTCDate(Math.min(day, last));
  return date.getTime();
}

/** When the calendar's month began. */
export function monthStart(at: number): number {
  const date = new Date(at);
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth());
}

/** What falls to a part of the whole, rounded to the nearest micro: the product isn't exact as a number. */
export function shareOf(micros: number, part: number, whole: number): number {
  const [all, of] = [BigInt(micros) * BigInt(part), BigInt(whole)];
  return Number((all * 2n + of) / (of * 2n));
}

/** The same day for everybody, as it stands on bills. */
export const sayDay = (at: number) =>
  new Date(at).toLocaleDateString('en', { dateStyle: 'long', timeZone: 'UTC' });
