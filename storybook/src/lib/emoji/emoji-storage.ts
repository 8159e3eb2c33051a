/** What this person picked lately, and their skin tone, in every window and after a restart. */
import { SKIN_TONES, type SkinTone } from '#storybook/src/lib/emoji/emoji-data.ts';

const RECENT = 'plenora/emoji-recent';
const TONE = 'plenora/emoji-skin-tone';
const CHANGED = 'plenora:emoji-storage';
const MOST = 24;

/** What couldn't be stored counts in this window until it closes. */
const unstored = new Map<string, string>();

/** The list as it is stored, which is the same text until it changes. */
export const recentText = () => read(RECENT);

export function recentEmoji(text = recentText()): string[] {
  try {
    const list: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(list) ? list.filter((emoji) => typeof emoji === 'string') : [];
  } catch {
    // Another program wrote it, or half of it.
    return [];
  }
}

export function rememberEmoji(emoji: string) {
  const others = recentEmoji().filter((other) => other !== emoji);
  write(RECENT, JSON.stringify([emoji, ...others].slice(0, MOST)));
}

export function skinTone(): SkinTone {
  const stored = read(TONE);
  return SKIN_TONES.find((tone) => tone === stored) ?? 'none';
}

export const setSkinTone = (tone: SkinTone) => write(TONE, tone);

export function watchEmojiStorage(notify: () => void) {
  const other = ({ key }: StorageEvent) => {
    // Without a key, all of it was cleared.
    if (key === null || key === RECENT || key === TONE) notify();
  };
  window.addEventListener('storage', other);
  window.addEventListener(CHANGED, notify);
  return () => {
    window.removeEventListener('storage', other);
    window.removeEventListener(CHANGED, notify);
  };
}

function read(key: string) {
  try {
    return unstored.get(key) ?? localStorage.getItem(key);
  } catch {
    return null;
  }
}

function write(key: string, text: string) {
  try {
    localStorage.setItem(key, text);
    unstored.delete(key);
  } catch {
    unstored.set(key, text);
  }
  window.dispatchEvent(new Event(CHANGED));
}
