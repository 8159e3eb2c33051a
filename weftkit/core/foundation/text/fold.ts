/**
 * Texts as searches compare them: without case and accents, as far as the language ignores them.
 *
 * A folded text is as long as the text itself, so a match found in the one marks the same letters
 * of the other.
 */
import { userLocale } from '#weftkit/core/foundation/text/locale.ts';

type Folder = ReturnType<typeof createFolder>;

const MAX_TEXTS = 50_000;
const ASCII = /^\p{ASCII}*$/u;
/** What folding may change. */
const FOLDS = /[A-Z]|\P{ASCII}/gu;
const LETTERS = [...'abcdefghijklmnopqrstuvwxyz'];

let userFolder: Folder | undefined;
let hearsLanguage = false;

/** Folds in the language that the person prefers. */
export function foldText(text: string): string {
  userFolder ??= createUserFolder();
  return userFolder.fold(text);
}

export function createFolder(locale: string | undefined) {
  const collator = new Intl.Collator(locale, { usage: 'search', sensitivity: 'base' });
  const isSame = (a: string, b: string) => collator.compare(a, b) === 0;
  // The plain rules are much faster, and right for every other language.
  const lower = /^(tr|az|lt)(-|$)/i.test(locale ?? '')
    ? (text: string) => text.toLocaleLowerCase(locale)
    : (text: string) => text.toLowerCase();
  const letters = new Map<string, string>();
  const texts = new Map<string, string>();

  function foldLetter(letter: string) {
    const lowered = lower(letter);
    if (letter < '\x80') return lowered;
    const bare = lower(letter.normalize('NFD').replace(/\p{Diacritic}/gu, ''));
    if (bare.length === letter.length && bare !== lowered && isSame(bare, letter)) return bare;
    if (letter.length === 1 && /\p{Script=Latin}/u.test(letter)) {
      const plain = LETTERS.find((candidate) => isSame(candidate, letter));
      if (plain) return plain;
    }
    return lowered.length === letter.length ? lowered : letter;
  }

  function foldCached(letter: string) {
    let folded = letters.get(letter);
    if (folded === undefined) {
      folded = foldLetter(letter);
      letters.set(letter, folded);
    }
    return folded;
  }

  return {
    locale,
    fold(text: string): string {
      // Quicker than looking it up.
      if (ASCII.test(text)) return lower(text);
      let folded = texts.get(text);
      if (folded === undefined) {
        folded = text.replace(FOLDS, foldCached);
        if (texts.size > MAX_TEXTS) texts.clear();
        texts.set(text, folded);
      }
      return folded;
    },
  };
}

function createUserFolder() {
  if (!hearsLanguage && typeof window !== 'undefined') {
    hearsLanguage = true;
    window.addEventListener('languagechange', () => {
      userFolder = undefined;
    });
  }
  return createFolder(userLocale());
}
