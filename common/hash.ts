/**
 * The 32-bit FNV-1a hash of a text: the same number on every machine, to pick a colour or a face by.
 *
 * A character outside the basic plane counts once, by its high surrogate.
 */
export function hash(text: string): number {
  let state = 0x811c9dc5;
  for (const character of text) {
    state = Math.imul(state ^ character.charCodeAt(0), 0x01000193);
  }
  return state >>> 0;
}
