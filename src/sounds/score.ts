/** The sounds of the app, written down: each is made of a few soft tones. */

export type Tone = {
  /** In seconds from the sound's beginning. */
  at: number;
  length: number;
  /** In hertz; with a second one, the tone glides there. */
  pitch: number;
  to?: number;
  /** Of the loudest tone. */
  level?: number;
};

const tone = (at: number, length: number, pitch: number, more: Partial<Tone> = {}): Tone => ({
  at,
  length,
  pitch,
  ...more,
});

const C5 = 523.25;
const E5 = 659.25;
const G5 = 783.99;
const A5 = 880;
const C6 = 1046.5;
const E6 = 1318.5;

export const SOUNDS = {
  transition_up: [tone(0, 0.16, C5), tone(0.09, 0.28, G5)],
  transition_down: [tone(0, 0.16, G5), tone(0.09, 0.28, C5)],
  toggle_on: [tone(0, 0.07, E5), tone(0.05, 0.14, A5)],
  toggle_off: [tone(0, 0.07, A5), tone(0.05, 0.14, E5)],
  select: [tone(0, 0.06, A5, { to: C6 })],
  button: [tone(0, 0.05, G5, { to: A5 }), tone(0.03, 0.18, C6, { level: 0.4 })],
  notification: [tone(0, 0.2, G5), tone(0.11, 0.42, C6), tone(0.11, 0.3, E6, { level: 0.25 })],
  celebration: [tone(0, 0.14, C5), tone(0.08, 0.14, E5), tone(0.16, 0.14, G5), tone(0.24, 0.5, C6)],
  ringtone_loop: [0, 0.5].flatMap((at) => [
    tone(at, 0.34, E5),
    tone(at + 0.17, 0.5, A5),
    tone(at + 0.17, 0.4, C6, { level: 0.3 }),
  ]),
} as const satisfies Record<string, readonly Tone[]>;

export type SoundName = keyof typeof SOUNDS;
