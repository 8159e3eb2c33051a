declare global {
  /**
   * Listens for a while, on the thread that makes the sound, and so misses nothing while the page is
   * busy. Gives how loud each hundredth of a second was, in dB.
   */
  var record: (ms: number) => Promise<number[]>;
  /** How loud a pitch is that reaches the speakers, in dB; without one, how loud everything is. */
  var hear: (pitch?: number) => number;
  /** The names of the devices that sound comes from. */
  var speakers: () => Promise<string[]>;
}

/**
 * Lets a test hear what a person would: everything that is sent to the speakers from now on.
 *
 * It stands alone, so that it can be run in the page of the whole program too:
 * `page.evaluate(openEars)`, then `page.evaluate(() => hear(440))`.
 */
export function openEars() {
  const SILENCE = -160;
  const { connect } = AudioNode.prototype as { connect: (...given: unknown[]) => unknown };
  const ears = new Map<BaseAudioContext, AnalyserNode>();

  function earOf(context: BaseAudioContext) {
    const ear =
      ears.get(context) ??
      new AnalyserNode(context, { fftSize: 8192, smoothingTimeConstant: 0, minDecibels: SILENCE });
    ears.set(context, ear);
    return ear;
  }

  AudioNode.prototype.connect = function (this: AudioNode, ...given: unknown[]) {
    const isSpeaker =
      given[0] instanceof AudioDestinationNode && this.context instanceof AudioContext;
    if (isSpeaker) connect.call(this, earOf(this.context));
    return connect.apply(this, given);
  } as AudioNode['connect'];

  function loudness(ear: AnalyserNode, pitch: number | undefined) {
    if (pitch === undefined) {
      const samples = new Float32Array(ear.fftSize);
      ear.getFloatTimeDomainData(samples);
      const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
      return 10 * Math.log10(power || 1e-16);
    }
    const bins = new Float32Array(ear.frequencyBinCount);
    ear.getFloatFrequencyData(bins);
    const at = Math.round((pitch * ear.fftSize) / ear.context.sampleRate);
    return Math.max(...bins.slice(at - 2, at + 3));
  }

  const hearAll = (contexts: BaseAudioContext[], pitch?: number) =>
    Math.max(
      SILENCE,
      ...contexts.flatMap((context) => {
        // At rest, it would go on telling what it heard last.
        const ear = context.state === 'running' ? ears.get(context) : undefined;
        return ear ? loudness(ear, pitch) : [];
      }),
    );
  globalThis.hear = (pitch) => hearAll([...ears.keys()], pitch);

  globalThis.speakers = async () => {
    const devices = await navigator.mediaDevices.enumerateDevices();
    const open = [...ears.keys()].filter(({ state }) => state === 'running');
    // TypeScript's own types of the page lack it.
    const ids = (open as (BaseAudioContext & { sinkId?: string })[]).map(({ sinkId }) => sinkId);
    return devices.filter(({ deviceId }) => ids.includes(deviceId)).map(({ label }) => label);
  };

  // The second time it is there already.
  const RECORDER = `try { registerProcessor('recorder', class extends AudioWorkletProcessor {
    levels = []; sum = 0; count = 0;
    process([[input]]) {
      for (const sample of input ?? new Float32Array(128)) {
        this.sum += sample * sample;
        if (++this.count < sampleRate / 100) continue;
        this.levels.push(10 * Math.log10(this.sum / this.count || 1e-16));
        this.sum = this.count = 0;
      }
      if (this.levels.length < 10) return true;
      this.port.postMessage(this.levels.splice(0));
      return true;
    }
  }); } catch {}`;

  globalThis.record = async (ms) => {
    const open = [...ears].filter(([context]) => context.state === 'running');
    const [loudest] = open.sort(([, a], [, b]) => loudness(b, undefined) - loudness(a, undefined));
    if (!loudest) throw new Error('No speaker is open');
    const [context, ear] = loudest;
    const module = URL.createObjectURL(new Blob([RECORDER], { type: 'text/javascript' }));
    await context.audioWorklet.addModule(module);
    const recorder = new AudioWorkletNode(context, 'recorder', { numberOfOutputs: 0 });
    const levels: number[] = [];
    ear.connect(recorder);
    await new Promise<void>((resolve) => {
      recorder.port.onmessage = ({ data }) => {
        levels.push(...data);
        if (levels.length >= ms / 10) resolve();
      };
    });
    ear.disconnect(recorder);
    return levels;
  };

  return {
    /** Listens to the speaker alone that was opened last. */
    newest() {
      const context = [...ears.keys()].slice(-1);
      return (pitch?: number) => hearAll(context, pitch);
    },
  };
}
