/**
 * Texts as everything that searches compares them: in plain small letters, without accents and with
 * single blanks. So "aegir" finds "Ægir", and "jon" finds "Jón".
 */

/** Letters and signs that stand for others, where taking marks away doesn't tell. */
const OTHERS: Readonly<Record<string, string>> = {
  æ: 'ae',
  œ: 'oe',
  ß: 'ss',
  ø: 'o',
  đ: 'd',
  ð: 'd',
  þ: 'th',
  ł: 'l',
  ħ: 'h',
  ŧ: 't',
  ı: 'i',
  ə: 'e',
  ς: 'σ',
  // Compatibility forms end up with these beside a letter.
  '⁄': '/',
  // Phones and word processors write these by themselves.
  '’': "'",
  '‘': "'",
  ʼ: "'",
  '“': '"',
  '”': '"',
  '‐': '-',
  '–': '-',
  '—': '-',
};
const OTHER = new RegExp(`[${Object.keys(OTHERS).join('')}]`, 'gu');

/**
 * Accents, tones, points, and all that stands above and below Arabic, as in "أحمد". Signs that spell a vowel
 * elsewhere stay, and so do the marks that make another kana.
 */
const MARKS = /(?![\u3099\u309a])(?=\p{M})[\p{Diacritic}\p{Script_Extensions=Arabic}]/gu;

const ASCII = /^[\x21-\x7e]*(?: [\x21-\x7e]+)*$/;
/** Names are compared for every letter that is typed, whole messages once in a while. */
const LONGEST_KNOWN = 100;
const MOST_KNOWN = 50_000;
const known = new Map<string, string>();

export function plainLetters(text: string): string {
  // Quicker than looking it up.
  if (ASCII.test(text)) return text.toLowerCase();
  const held = known.get(text);
  if (held !== undefined) return held;
  const plain = strip(text);
  if (text.length <= LONGEST_KNOWN) {
    if (known.size > MOST_KNOWN) known.clear();
    known.set(text, plain);
  }
  return plain;
}

const strip = (text: string) =>
  text
    .normalize('NFKD')
    .toLowerCase()
    .replace(MARKS, '')
    .replace(OTHER, (letter) => OTHERS[letter] ?? letter)
    .normalize('NFC')
    .replace(/[\s\p{Default_Ignorable_Code_Point}]+/gu, (blanks) => (/\s/.test(blanks) ? ' ' : ''));
