/** Gives a program a voice and an ear, so that a test hears what its person would. */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { openEars } from '#src/calls/testing/hearing.ts';

const RATE = 48_000;
const BEEP_S = 0.6;
const PAUSE_S = 0.2;

/**
 * Flags that make the program's microphone beep at this pitch, and let it have all devices. The file
 * for it is written into `folder`.
 *
 * It beeps, since the noise suppression takes a steady tone for a fan. Chromium stumbles where the
 * file begins again: a long beep lets a test listen for gaps.
 */
export function voiceFlags(folder: string, pitch: number, beepS = BEEP_S): string[] {
  const file = join(folder, `${pitch}.wav`);
  writeFileSync(file, beeps(pitch, beepS));
  return [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    `--use-file-for-fake-audio-capture=${file}`,
    '--auto-select-desktop-capture-source=Entire screen',
  ];
}

function beeps(pitch: number, beepS: number) {
  const count = RATE * (beepS + PAUSE_S);
  const size = count * 2;
  const file = Buffer.alloc(44 + size);
  file.write('RIFF');
  file.writeUInt32LE(36 + size, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  // Plain samples, one channel of two bytes each.
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(size, 40);
  for (let index = 0; index < RATE * beepS; index++) {
    const sample = 10_000 * Math.sin((2 * Math.PI * pitch * index) / RATE);
    file.writeInt16LE(Math.round(sample), 44 + index * 2);
  }
  return file;
}

/** Listens from now on: open it before the call, and again after the page was loaded anew. */
export async function openEar(page: Page) {
  await page.evaluate(openEars);
  return {
    /** How loud a pitch was at most during a beep and its pause, in dB; without one, all sound. */
    hear: (pitch?: number) =>
      page.evaluate(async (wanted) => {
        let loudest = -160;
        for (const end = performance.now() + 900; performance.now() < end; ) {
          loudest = Math.max(loudest, globalThis.hear(wanted));
          await new Promise((resolve) => setTimeout(resolve, 50));
        }
        return loudest;
      }, pitch),
  };
}
