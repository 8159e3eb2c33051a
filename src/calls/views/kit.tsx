/** What draws the sound and pictures of a call, loaded while the person joins their first one. */
import { type ComponentType, createElement, type ReactNode, useSyncExternalStore } from 'react';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { voice } from '#src/calls/controller/voice.ts';

type Kit = typeof import('#src/calls/kit/kit.tsx');

const watchers = createWatchers();
/**
 * Shared by all parts: undefined until the first import succeeds, then kept for good.
 */
let kit: Kit | undefined;
let isLoading = false;

async function load() {
  // Runs on each change of the voice state, so it has to return cheaply when loaded, when loading,
  // or when there is no call to load for.
  if (kit || isLoading || !voice.get().target) return;
  isLoading = true;
  try {
    kit = await import('#src/calls/kit/kit.tsx');
    watchers.notify();
  } catch (error) {
    // Whatever happens next in the call tries again.
    console.warn("[voice] couldn't load what shows the call", error);
  }
  // Reached after a failure too; left set, it would block every later try.
  isLoading = false;
}

export const loadKitWithCalls = (): Release => voice.subscribe(() => void load());

/**
 * Wraps one component of the kit so it can be rendered before the kit exists, showing `until`
 * meanwhile. The pick waits for the render because nothing is loaded when the exports below are
 * made.
 */
function part<Props extends object>(pick: (kit: Kit) => ComponentType<Props>) {
  return ({ until = null, ...props }: Props & { until?: ReactNode }) => {
    const shown = useSyncExternalStore(watchers.add, () => kit);
    return shown ? createElement(pick(shown), props as unknown as Props) : until;
  };
}

export const KitCall = part((all) => all.KitCall);
export const KitStream = part((all) => all.KitStream);
export const KitCamera = part((all) => all.KitCamera);
export const KitSpeaking = part((all) => all.KitSpeaking);
