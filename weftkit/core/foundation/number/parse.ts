/**
 * Reads numbers as people write them, in any locale.
 *
 * The platform only writes numbers, so a locale's signs are learnt from what it writes.
 */
import { formatNumber, numberFormatter } from '#weftkit/core/foundation/number/format.ts';
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';

type Notation = {
  group: string;
  decimal: string;
  /** Currencies, units and the like, which say nothing about the value. */
  ornaments: string[];
  digits: ReadonlyMap<string, string>;
  divisor: number;
  /** Whole texts without a digit, such as the word for "two days". */
  words: ReadonlyMap<string, number>;
};

// Every plural form of the world's languages is among them.
const SAMPLES = [12345.6, 0, 1, 2, 3, 5, 11, 21, 22, 1.5, 0.1];
const ORNAMENTS = new Set(['currency', 'percentSign', 'unit', 'literal', 'plusSign']);

const COMPLETE = /^-?(\d+\.?\d*|\.\d+)$/;
const PARTIAL = /^-?\d*\.?\d*$/;

const notations = new Map<string, Notation>();

/** Null for what is no number, or not yet. */
export function parseNumber(
  text: string,
  locale: string,
  format?: Intl.NumberFormatOptions,
): number | null {
  const notation = notationOf(locale, format);
  const word = notation.words.get(plain(text));
  if (word !== undefined) return word;
  const number = normalize(text, notation);
  if (number === undefined || !COMPLETE.test(number)) return null;
  const decimals = number.split('.')[1]?.length ?? 0;
  const value = roundTo(Number(number) / notation.divisor, decimals + 2);
  return Number.isFinite(value) ? value : null;
}

/** Whether somebody who typed this may be on the way to a number. */
export function isPartialNumber(
  text: string,
  locale: string,
  format?: Intl.NumberFormatOptions,
  allowNegative = true,
): boolean {
  const number = normalize(text, notationOf(locale, format));
  return number !== undefined && PARTIAL.test(number) && (allowNegative || !number.startsWith('-'));
}

/** The text as code writes numbers; nothing where a group begins after the decimals. */
function normalize(text: string, { group, decimal, ornaments, digits }: Notation) {
  let rest = plain(text);
  const inParentheses = /^\((.*)\)$/.exec(rest)?.[1];
  if (inParentheses !== undefined) rest = `-${inParentheses}`;
  rest = Array.from(rest, (sign) => digits.get(sign) ?? sign).join('');
  for (const ornament of ornaments) rest = rest.replaceAll(ornament, '');

  const [whole = '', fraction, ...more] = rest.trim().split(decimal);
  if (more.length || fraction?.includes(group)) return undefined;
  rest = whole.replaceAll(group, '') + (fraction === undefined ? '' : `.${fraction}`);
  return rest
    .replace(/\s/g, '')
    .replace(/^(.+)-$/, '-$1')
    .replace(/^\+/, '');
}

/** Without the marks and variants of signs that keyboards, fonts and languages bring. */
function plain(text: string) {
  return text
    .replace(/[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, '')
    .replace(/[\u2212\u2012\u2013\uFE63\uFF0D]/g, '-')
    .replace(/[\uFE62\uFF0B]/g, '+')
    .replace(/[\uFF0C\uFF0E\uFF10-\uFF19]/g, (wide) =>
      String.fromCharCode(wide.charCodeAt(0) - 0xfee0),
    )
    .replace(/\u2019/g, "'")
    .trim();
}

function notationOf(locale: string, format: Intl.NumberFormatOptions | undefined) {
  const key = `${locale} ${JSON.stringify(format)}`;
  let notation = notations.get(key);
  if (!notation) {
    notation = learn(locale, format);
    notations.set(key, notation);
  }
  return notation;
}

function learn(locale: string, format: Intl.NumberFormatOptions = {}): Notation {
  const ornaments = new Set<string>();
  const words = new Map<string, number>();
  for (const sample of SAMPLES.flatMap((value) => [value, -value])) {
    const text = plain(formatNumber(sample, locale, format));
    if (!/\p{Nd}/u.test(text)) words.set(text, sample);
    for (const { type, value } of numberFormatter(locale, format).formatToParts(sample)) {
      if (ORNAMENTS.has(type) && plain(value)) ornaments.add(plain(value));
    }
  }

  // Whole prices show no decimal sign, yet people type it.
  const separated = numberFormatter(locale, {
    ...format,
    notation: 'standard',
    useGrouping: true,
    minimumFractionDigits: 1,
    maximumFractionDigits: 1,
    minimumSignificantDigits: undefined,
    maximumSignificantDigits: undefined,
  }).formatToParts(12345.6);
  const signOf = (type: string) => separated.find((part) => part.type === type)?.value;

  const { numberingSystem } = numberFormatter(locale, format).resolvedOptions();
  const written = numberFormatter(locale, { numberingSystem, useGrouping: false });
  return {
    group: signOf('group')?.replace('\u2019', "'") ?? ',',
    decimal: signOf('decimal') ?? '.',
    ornaments: [...ornaments].sort((a, b) => b.length - a.length),
    digits: new Map(Array.from('0123456789', (digit) => [written.format(Number(digit)), digit])),
    divisor: format.style === 'percent' ? 100 : 1,
    words,
  };
}
