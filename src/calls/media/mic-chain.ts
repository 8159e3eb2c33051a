/**
 * The microphone on its way out: through the steps that the call has put there, into one track.
 *
 * A new chain is built beside the one that stands, which goes on until then. Whatever fails leaves it
 * as it was, and nothing passes by a step.
 */

import { createTurns } from '#common/turns.ts';
import { restContext, wakeContext } from '#src/calls/media/mic-contexts.ts';
import type { AudioMiddleware, Processing } from '#src/calls/media/types.ts';

type Chain = {
  steps: readonly AudioMiddleware[];
  device: MediaDeviceInfo | undefined;
  capture: MediaStream;
  way: Way;
};

type MicChainOptions = {
  processing: Processing;
  /** What is to be sent from now on, and the microphone behind it. */
  onTrack(track: MediaStreamTrack, raw: MediaStreamTrack): Promise<void>;
  /** The microphone was unplugged, and no other can be opened. */
  onLost(failure: unknown): void;
};

export function createMicChain({ onTrack, onLost, ...first }: MicChainOptions) {
  let { processing } = first;
  let chain: Chain | undefined;
  let steps: readonly AudioMiddleware[] = [];
  let isOver = false;
  const inTurn = createTurns();
  const end = new AbortController();

  async function capture(device: MediaDeviceInfo | undefined) {
    const exactly = device && { deviceId: { exact: device.deviceId } };
    const { mediaDevices } = navigator;
    const ask = (wishes: MediaTrackConstraints) =>
      mediaDevices.getUserMedia({ audio: { ...wishes, ...exactly } });
    const stream = await ask(demand(processing)).catch((failure) => {
      // A microphone that can't do all of it is better than none.
      if (failure instanceof OverconstrainedError) return ask(processing);
      throw failure;
    });
    // What comes too late isn't kept open.
    if (isOver) stop(stream);
    return stream;
  }

  async function build(next: Pick<Chain, 'steps' | 'device'>, isNewDevice: boolean) {
    if (isOver) return;
    const before = chain;
    const held = isNewDevice ? undefined : before?.capture;
    const stream = held ?? (await capture(next.device));
    const way = openWay(stream);
    try {
      for (const step of next.steps) await way.lead(step);
      const track = way.end();
      const [raw] = stream.getAudioTracks();
      if (isOver || !track || !raw) throw new Error('The microphone was let go');
      chain = { ...next, capture: stream, way };
      steps = next.steps;
      raw.onended = () => lose(stream);
      await onTrack(track, raw);
    } catch (failure) {
      if (!held) stop(stream);
      way.close();
      // Whoever has left meanwhile misses nothing.
      if (isOver) return;
      throw failure;
    }
    if (!before) return;
    if (!held) stop(before.capture);
    before.way.close();
  }

  /** It was unplugged, or the system took it away: any other will do. */
  function lose(stream: MediaStream) {
    if (isOver || chain?.capture !== stream) return;
    inTurn(() => build({ steps, device: undefined }, true)).catch((failure) => {
      if (isOver) return;
      onLost(failure);
      // It may be plugged in again.
      const retry = () => lose(stream);
      const { signal } = end;
      navigator.mediaDevices.addEventListener('devicechange', retry, { once: true, signal });
    });
  }

  return {
    /** Opens the microphone, unless a step has done so already. */
    open: () => inTurn(async () => (chain ? undefined : build({ steps, device: undefined }, true))),

    change: (next: (steps: readonly AudioMiddleware[]) => readonly AudioMiddleware[]) =>
      inTurn(() => build({ steps: next(steps), device: chain?.device }, false)),

    /** One that can't be opened leaves the old one in use. */
    choose: (device: MediaDeviceInfo) => inTurn(() => build({ steps, device }, true)),

    /** Chromium changes nothing of a microphone that is open, though it says so: it is opened anew. */
    process(next: Processing) {
      processing = next;
      return inTurn(async () => {
        if (chain && processing === next) await build({ steps, device: chain.device }, true);
      });
    },

    close() {
      isOver = true;
      end.abort();
      if (!chain) return;
      stop(chain.capture);
      chain.way.close();
    },
  };
}

/**
 * Where the same microphone is open elsewhere, such as for its test in the settings, Chromium gives it as
 * it is there, unless it mustn't.
 */
const demand = (processing: Processing) => ({
  ...processing,
  echoCancellation: { exact: processing.echoCancellation },
  noiseSuppression: { exact: processing.noiseSuppression },
  autoGainControl: { exact: processing.autoGainControl },
});

const stop = (stream: MediaStream) => {
  for (const track of stream.getTracks()) {
    track.stop();
    // Chromium keeps it for as long as its context is in use, with all that its listener knows of the call.
    track.onended = null;
  }
};

type Way = ReturnType<typeof openWay>;

/** From a microphone through one step after the other. */
function openWay(microphone: MediaStream) {
  const context = wakeContext();
  const output = new MediaStreamAudioDestinationNode(context, { channelCount: 1 });
  const nodes: AudioNode[] = [context.createMediaStreamSource(microphone)];
  let isClosed = false;
  return {
    async lead(step: AudioMiddleware) {
      const next = await step(context);
      nodes.at(-1)?.connect(next);
      nodes.push(next);
    },
    end(): MediaStreamTrack | undefined {
      nodes.at(-1)?.connect(output);
      return output.stream.getAudioTracks()[0];
    },
    close() {
      if (isClosed) return;
      isClosed = true;
      for (const node of nodes) node.disconnect();
      stop(output.stream);
      restContext(context);
    },
  };
}
