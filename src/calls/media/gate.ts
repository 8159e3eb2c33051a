/** Lets through what the person says, and not the room around them. */
import { createWatchers } from '#common/watchers.ts';
import { FLOOR_DB, type GateOrders, type GateReport } from '#src/calls/media/gate-rules.ts';
import type { GateStart } from '#src/calls/media/gate-worklet.ts';
import worklet from '#src/calls/media/gate-worklet.ts?worker&url';
import { onceIn } from '#src/calls/media/mic-contexts.ts';
import type { MicGate } from '#src/calls/media/types.ts';

/**
 * Keeps the page's side of the gate: orders go out to the audio threads, and their reports come
 * back. Orders and the last report live here rather than in a node, so a node made later starts
 * with the current settings and the room noise already learnt.
 */
export function createGate(): MicGate {
  let orders: GateOrders = {
    config: { mode: 'voice', auto: true, threshold: -50, releaseDelay: 200 },
    talk: false,
    mute: false,
  };
  let last: GateReport = { level: FLOOR_DB, open: false, threshold: -50, noise: -60 };
  const nodes = new Set<AudioWorkletNode>();
  const listeners = createWatchers<GateReport>();

  function order(next: Partial<GateOrders>) {
    // Nodes get the whole set, never just the change, because the rules replace everything they
    // hold.
    orders = { ...orders, ...next };
    for (const { port } of nodes) port.postMessage(orders);
  }

  const nodeIn = onceIn(async (context) => {
    await context.audioWorklet.addModule(worklet);
    const node = new AudioWorkletNode(context, 'plenora-gate', {
      channelCount: 1,
      channelCountMode: 'explicit',
      outputChannelCount: [1],
      processorOptions: { ...orders, noise: last.noise } satisfies GateStart,
    });
    // Reports of all nodes land in the same `last`, so the latest to arrive counts.
    node.port.onmessage = ({ data }: MessageEvent<GateReport>) => {
      last = data;
      listeners.notify(data);
    };
    nodes.add(node);
    return node;
  });

  return {
    middleware: nodeIn,
    configure: (config) => order({ config }),
    hold: (kind, down) => order(kind === 'push-to-mute' ? { mute: down } : { talk: down }),
    // A closed gate tells -100, however loud the room is.
    sent: () => (last.open ? last.level : FLOOR_DB),
    onLevel: (listener) =>
      listeners.add(({ level, open, threshold }) => listener(level, open, threshold)),
  };
}
