/** Opens the microphone with all that it passes on its way out, and the line to the others. */
import type { Settings } from '#app/stores/settings.store.ts';
import type { CallMedia } from '#src/calls/controller/voice-io.ts';
import { deviceProblem, VoiceError } from '#src/calls/controller/voice-problem.ts';
import type { SfuClient } from '#src/calls/media/types.ts';

type Prefs = Pick<Settings, 'inputDevice' | 'enhancedNoise'>;

/**
 * Still nobody hears the person. The changes of the microphone wait for each other, and the line is
 * opened meanwhile.
 */
export async function openLine(
  client: SfuClient,
  { noise, gate }: CallMedia,
  { inputDevice, enhancedNoise }: Prefs,
  time: Times,
) {
  const { self } = client;
  const devices = inputDevice ? await self.getAudioDevices() : [];
  const chosen = devices.find(({ deviceId }) => deviceId === inputDevice);
  await Promise.all([
    // Without the one that they chose, or without the suppression, people can still talk.
    chosen && time('microphone selection', self.setDevice(chosen)).catch(() => {}),
    enhancedNoise && time('noise suppression', self.addAudioMiddleware(noise)).catch(() => {}),
    time('microphone gate', self.addAudioMiddleware(gate.middleware)).catch(explain),
    time('network join', client.join()),
  ]);
}

function explain(error: unknown): never {
  if (deviceProblem(error, 'microphone')) throw error;
  console.error('[voice] microphone gate', error);
  throw new VoiceError("Your microphone couldn't be set up. Try again.");
}

type Times = ReturnType<typeof createTimes>;

/** What took how long, for whoever looks into a slow call. */
export function createTimes() {
  const begun = performance.now();
  const stages: Record<string, number> = {};
  const since = () => Math.round(performance.now() - begun);
  const time = async <Value>(stage: string, work: Promise<Value>) => {
    const value = await work;
    stages[stage] = since();
    return value;
  };
  return Object.assign(time, {
    log: (outcome: 'connected' | 'canceled' | 'failed') =>
      console.info('[voice join]', { outcome, totalMs: since(), stages }),
  });
}
