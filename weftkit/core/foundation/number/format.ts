import { decimalsOf } from '#weftkit/core/foundation/number/numbers.ts';

export type NumberFormat = Intl.NumberFormatOptions | ((value: number) => string);

const formatters = new Map<string, Intl.NumberFormat>();

/** Making a formatter takes far longer than using one. */
export function numberFormatter(locale: string, format?: Intl.NumberFormatOptions) {
  const key = `${locale} ${JSON.stringify(format)}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.NumberFormat(locale, format);
    formatters.set(key, formatter);
  }
  return formatter;
}

const usualDigits = new WeakMap<Intl.NumberFormat, number>();

/** How many decimals a format shows where nobody limits them. Asking a formatter takes long as well. */
function decimalsFor(format: Intl.NumberFormatOptions) {
  const formatter = numberFormatter('en-US', format);
  const usual =
    usualDigits.get(formatter) ?? formatter.resolvedOptions().maximumFractionDigits ?? 0;
  usualDigits.set(formatter, usual);
  return usual;
}

/** The format with room for every decimal that the step can make, unless it has a limit itself. */
export function displayOptions(
  format: Intl.NumberFormatOptions = {},
  step = 1,
): Intl.NumberFormatOptions {
  const limit = format.maximumFractionDigits ?? format.maximumSignificantDigits;
  if (limit !== undefined) return format;
  const stepped = decimalsOf(step) - (format.style === 'percent' ? 2 : 0);
  const least = format.minimumFractionDigits ?? 0;
  return { ...format, maximumFractionDigits: Math.max(least, stepped, decimalsFor(format)) };
}

export function formatNumber(
  value: number | null | undefined,
  locale: string,
  format?: NumberFormat,
): string {
  if (value === null || value === undefined || !Number.isFinite(value)) return '';
  if (typeof format === 'function') return format(value);
  const formatter = numberFormatter(locale, format);
  if (value >= 0) return formatter.format(value);
  const parts = formatter.formatToParts(value);
  const text = parts.map((part) => part.value).join('');
  // Some languages have a word for "one day", and the platform forgets the sign beside it.
  return parts.some((part) => part.type === 'integer') ? text : minusSign(locale) + text;
}

const minusSign = (locale: string) =>
  numberFormatter(locale)
    .formatToParts(-1)
    .find((part) => part.type === 'minusSign')?.value ?? '-';
