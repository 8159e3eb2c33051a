/** How good the way to the relay is, as the browser's own figures tell. */
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { ConnectionStats, SfuClient } from '#src/calls/media/types.ts';

const SAMPLE_MS = 2_000;

type Measured = Pick<SfuClient['self'], 'producers'>;

/** One look at the figures; what they don't tell is absent. */
export type ConnectionReading = {
  ping?: number;
  loss?: number;
  jitter?: number;
  /** Packets that have gone out so far. */
  sent?: number;
};

/** Those of the standard's fields that are read. */
type StatsEntry = {
  type: string;
  nominated?: boolean;
  currentRoundTripTime?: number;
  roundTripTime?: number;
  fractionLost?: number;
  jitter?: number;
  packetsSent?: number;
};

export async function read({ producers }: Measured): Promise<ConnectionReading> {
  const reports = await Promise.all(producers.map(({ getStats }) => getStats().catch(() => [])));
  const reading: ConnectionReading = {};
  const ping = (seconds: number | undefined) => {
    if (seconds !== undefined) {
      reading.ping = Math.max(reading.ping ?? 0, Math.round(seconds * 1_000));
    }
  };
  for (const report of reports) {
    report.forEach((entry: StatsEntry) => {
      if (entry.type === 'candidate-pair' && entry.nominated) ping(entry.currentRoundTripTime);
      if (entry.type === 'remote-inbound-rtp') {
        ping(entry.roundTripTime);
        const { fractionLost, jitter } = entry;
        if (fractionLost !== undefined) reading.loss = Math.round(fractionLost * 1_000) / 10;
        if (jitter !== undefined) reading.jitter = Math.round(jitter * 1_000);
      }
      if (entry.type === 'outbound-rtp' && entry.packetsSent !== undefined) {
        reading.sent = (reading.sent ?? 0) + entry.packetsSent;
      }
    });
  }
  return reading;
}

export function quality({ loss = 0, ping = 0 }: Pick<ConnectionStats, 'loss' | 'ping'>) {
  if (loss > 10 || ping > 400) return 'poor';
  return loss > 3 || ping > 200 ? 'fair' : 'good';
}

/** Looks only while somebody watches. Without a call there is nothing to tell. */
export function connectionStore(call: { self: Measured } | undefined) {
  const watchers = createWatchers();
  let stats: ConnectionStats | undefined;

  function take({ ping = stats?.ping, loss, jitter }: ConnectionReading, isSending: boolean) {
    if (ping === undefined && !stats) return;
    // What was lost earlier says nothing once nothing goes out.
    const sent = isSending ? { loss, jitter } : {};
    stats = { quality: quality({ ping, ...sent }), ping, ...sent };
    watchers.notify();
  }

  return {
    getSnapshot: () => stats,

    subscribe(notify: () => void): Release {
      if (!call) return () => {};
      const release = watchers.add(notify);
      let isOver = false;
      let before: number | undefined;
      async function sample(self: Measured) {
        const reading = await read(self);
        if (isOver) return;
        const isSending = before !== undefined && (reading.sent ?? 0) > before;
        before = reading.sent;
        take(reading, isSending);
      }
      const timer = setInterval(sample, SAMPLE_MS, call.self);
      void sample(call.self);
      return () => {
        isOver = true;
        clearInterval(timer);
        release();
      };
    },
  };
}
