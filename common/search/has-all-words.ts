const wordsOf = (text: string): string[] =>
  text
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu) ?? [];

/** Whether a text has every word of the query; the last may only have begun, since people still type. */
export function hasAllWords(text: string, query: string): boolean {
  const sought = wordsOf(query);
  const last = sought.pop();
  if (last === undefined) return true;
  const words = wordsOf(text);
  return (
    sought.every((word) => words.includes(word)) && words.some((word) => word.startsWith(last))
  );
}
