/**
 * What lets sound out: at the device that the person has chosen, or at the system's own while that one is
 * unplugged.
 */

// TypeScript's own types of the page lack these.
export type Speaker = AudioContext & {
  onerror?: () => void;
  readonly sinkId?: string;
  setSinkId?: (device: string) => Promise<void>;
};

export function openSpeaker(): Speaker {
  const speaker: Speaker = new AudioContext();
  // Chromium lays the sound to rest when its device goes, unless there is another one by then.
  speaker.onerror = () => void (speaker.sinkId && leadTo(speaker, ''));
  return speaker;
}

/** A device that isn't there leaves the sound where it is. */
export async function leadTo(speaker: Speaker, device: string) {
  const id = device === 'default' ? '' : device;
  if (speaker.sinkId !== id) await speaker.setSinkId?.(id).catch(() => {});
}
