import type { Release } from '#common/releases.ts';

const LOOK_MS = 1_000;

/** Something comes each second, also to whoever is alone. */
const SILENT_LOOKS = 3;

type Pair = { type: string; packetsReceived?: number; responsesReceived?: number };

/** Tells when nothing comes over a connection any more, and when it does again. Chromium takes up to 8 s. */
export function watchSilence(
  connection: RTCPeerConnection,
  tell: (isSilent: boolean) => void,
): Release {
  let before = 0;
  let silent = 0;

  async function look() {
    let count = 0;
    (await connection.getStats()).forEach((entry: Pair) => {
      if (entry.type !== 'candidate-pair') return;
      count += (entry.packetsReceived ?? 0) + (entry.responsesReceived ?? 0);
    });
    const wasSilent = silent >= SILENT_LOOKS;
    silent = count === before ? silent + 1 : 0;
    before = count;
    const isSilent = silent >= SILENT_LOOKS;
    if (isSilent !== wasSilent) tell(isSilent);
  }

  const timer = setInterval(() => look().catch(() => {}), LOOK_MS);
  return () => clearInterval(timer);
}
