/**
 * Signs that nobody sees. Scripts and emoji need some of them one by one; as many, they carry words out that
 * nobody has read, and others turn around how a sentence reads.
 */
const HIDDEN =
  /(?:(?![\u200c-\u200f])\p{Cf}|[\u{e0100}-\u{e01ef}])+|(?:[\u200c-\u200f]|[\ufe00-\ufe0f]){3,}/gu;

/** What somebody is asked, with all that their yes would be for. */
export const showHidden = (text: string): string =>
  text.replace(HIDDEN, (signs) => `[hidden signs: ${[...signs].length}]`);
