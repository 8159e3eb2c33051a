/**
 * The microphone gate, on the thread that makes the sound: on the page's own it would click whenever
 * the page has work to do.
 */
import {
  BLOCK,
  createGateRules,
  FLOOR_DB,
  type GateOrders,
  type GateReport,
} from '#src/calls/media/gate-rules.ts';

/** What this thread offers; TypeScript knows only the page. */
declare const currentTime: number;
declare const sampleRate: number;
declare const registerProcessor: (name: string, processor: unknown) => void;
declare const AudioWorkletProcessor: new () => { port: MessagePort };

export type GateStart = GateOrders & { noise: number };

class GateProcessor extends AudioWorkletProcessor {
  private rules;
  /** Sound comes in smaller pieces than the gate decides on: one block fills while one is heard. */
  private filling = new Float32Array(BLOCK);
  private passed = new Float32Array(BLOCK);
  private at = 0;
  private isUsed = false;

  constructor({ processorOptions }: { processorOptions: GateStart }) {
    super();
    this.rules = createGateRules(sampleRate, processorOptions, processorOptions.noise);
    this.port.onmessage = ({ data }: MessageEvent<GateOrders>) => {
      this.rules.order(data, currentTime * 1000);
    };
  }

  process([input]: Float32Array[][], [output]: Float32Array[][]) {
    const heard = output?.[0];
    if (!heard) return true;
    const size = heard.length;
    // A microphone that is being exchanged brings nothing for a moment.
    const spoken = input?.[0];
    if (spoken) this.filling.set(spoken, this.at);
    else this.filling.fill(0, this.at, this.at + size);
    heard.set(this.passed.subarray(this.at, this.at + size));
    this.at += size;
    if (this.at < BLOCK) return true;

    this.at = 0;
    [this.filling, this.passed] = [this.passed, this.filling];
    const report: GateReport = this.rules.pass(this.passed, currentTime * 1000);
    // Between calls it says once that nobody is heard. Another one may be in use by then.
    if (spoken) this.port.postMessage(report);
    else if (this.isUsed) this.port.postMessage({ ...report, level: FLOOR_DB, open: false });
    this.isUsed = spoken !== undefined;
    return true;
  }
}

registerProcessor('plenora-gate', GateProcessor);
