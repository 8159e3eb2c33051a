/** What the controller needs of sound and pictures. It is loaded with the first call. */
import type { CallMedia } from '#src/calls/controller/voice-io.ts';
import { createGate } from '#src/calls/media/gate.ts';
import { noiseMiddleware } from '#src/calls/media/noise.ts';
import { createPlayback } from '#src/calls/media/playback.ts';
import { createSfuClient } from '#src/calls/media/sfu-client.ts';

export const media: CallMedia = {
  createClient: createSfuClient,
  createPlayback,
  noise: noiseMiddleware,
  gate: createGate(),
};
