/**
 * Where microphones pass their steps on the way out.
 *
 * Chromium never lets go of an audio context that had a worklet, not even of a closed one. So they are
 * made for good: between calls they rest, with the steps that were made in them.
 */

/** What the noise suppression needs. The browser converts to and from whatever the devices have. */
const SAMPLE_RATE = 48_000;

/** Until the steps have let out what they held back: whoever speaks next would begin with it. */
const RUN_OUT_MS = 100;

const resting: AudioContext[] = [];

export function wakeContext(): AudioContext {
  const context = resting.pop() ?? new AudioContext({ sampleRate: SAMPLE_RATE });
  context.resume().catch(() => {});
  return context;
}

/** Nothing may lead into its steps any more. */
export function restContext(context: AudioContext) {
  setTimeout(async () => {
    try {
      await context.suspend();
      resting.push(context);
    } catch {
      // The system took it away. The next one is new.
    }
  }, RUN_OUT_MS);
}

/** The same step each time the context is used. */
export function onceIn<Node extends AudioNode>(make: (context: AudioContext) => Promise<Node>) {
  const made = new WeakMap<AudioContext, Node>();
  return async (context: AudioContext) => {
    const node = made.get(context) ?? (await make(context));
    made.set(context, node);
    return node;
  };
}
