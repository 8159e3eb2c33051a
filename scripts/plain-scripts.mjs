/** The same script in ASCII: one letter beyond Latin-1 has Chromium keep the whole text at twice its size. */
export const escapeLetters = (code) =>
  code.replace(
    // A letter that was escaped already needs no second backslash.
    /(?<!\\)((?:\\\\)*)\\?([^\0-\x7f])/g,
    (_, before, letter) => `${before}\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );

export const plainScripts = () => ({
  name: 'plain-scripts',
  generateBundle(_, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type === 'chunk') file.code = escapeLetters(file.code);
    }
  },
});
