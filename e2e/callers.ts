/** Two whole programs that call each other, and what their people hear and see. */
import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { openDisplay } from '#e2e/display.ts';
import { createPerson } from '#e2e/plenora.ts';
import { openEar, voiceFlags } from '#e2e/voice.ts';

/** In dB, as a beep arrives, and as silence does. */
export const HEARD = -60;
const SILENT = -80;

export const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first();

/** In the call itself. */
export const control = (page: Page, name: string) =>
  page.getByRole('toolbar', { name: 'Call controls' }).getByRole('button', { name, exact: true });

/** Two people on one display, each with a voice of their own. Ann's desktop has that bus. */
export async function startTwo(bus?: string) {
  const display = await openDisplay();
  onTestFinished(display.close);
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);

  async function start(pitch: number, ownBus?: string) {
    const program = createPerson(backend.address, display.name, ownBus);
    const { page } = await program.start(...voiceFlags(program.home, pitch));
    await page.getByRole('main').waitFor();
    const { hear } = await openEar(page);
    const name = await page.locator('footer button').first().innerText();
    return {
      ...{ program, page, hear, pitch },
      name: name.split('\n').find((line) => line.length > 2) ?? '',
    };
  }
  const [ann, ben] = await Promise.all([start(440, bus), start(880)]);
  return { ann, ben, display };
}

export type Caller = Awaited<ReturnType<typeof startTwo>>['ann'];

export const hears = (one: Caller, other: Caller) =>
  expect.poll(() => one.hear(other.pitch)).toBeGreaterThan(HEARD);
export const hearsNothing = (one: Caller, other: Caller) =>
  expect.poll(() => one.hear(other.pitch)).toBeLessThan(SILENT);

/** Whether a picture by that name moves. */
export const moves = (page: Page, name: string) =>
  page.getByLabel(name).evaluate(async (video: HTMLVideoElement) => {
    const before = video.getVideoPlaybackQuality().totalVideoFrames;
    await new Promise((resolve) => setTimeout(resolve, 500));
    return video.videoWidth > 0 && video.getVideoPlaybackQuality().totalVideoFrames > before;
  });
