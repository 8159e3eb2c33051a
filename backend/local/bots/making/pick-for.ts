/** One of them, and always the same for the same words. */
export function pickFor(from: readonly string[], words: string): string {
  const sum = [...words].reduce((total, letter) => total + letter.charCodeAt(0), 0);
  return from[sum % from.length] ?? '';
}
