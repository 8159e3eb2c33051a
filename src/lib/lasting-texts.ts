/**
 * Texts that outlast the program, also one that ends without a word.
 *
 * What a page puts into its own storage may take a minute to reach the disk.
 */
import { getPrefs, savePrefs } from '#src/voice-prefs.ts';

export const readKept = (key: string): string | undefined => getPrefs().kept[key];

/** Without a text, there is none any more. */
export function keepText(key: string, text: string | undefined) {
  const { [key]: before, ...others } = getPrefs().kept;
  if (text === before) return;
  savePrefs({ kept: text === undefined ? others : { ...others, [key]: text } });
}
