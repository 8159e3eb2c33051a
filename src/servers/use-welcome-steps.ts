/** Which first steps of a new server the person has done, as this machine remembers it. */
import { useMemo, useSyncExternalStore } from 'react';
import { z } from 'zod';
import { createWatchers } from '#common/watchers.ts';
import { readJson } from '#realtime/read-json.ts';
import type { WelcomeStep } from '#storybook/src/components/app/servers/server-welcome.tsx';

const watchers = createWatchers();
const steps = z.array(z.string());

/** For a storage that refuses: the steps stay done until the program ends. */
const unstored = new Map<string, string>();

const keyOf = (serverId: string) => `welcome-steps:${serverId}`;

function read(serverId: string): string {
  try {
    return unstored.get(serverId) ?? localStorage.getItem(keyOf(serverId)) ?? '';
  } catch {
    return '';
  }
}

const stepsIn = (text: string) => readJson(steps, text) ?? [];

export function markWelcomeStep(serverId: string, step: WelcomeStep) {
  const done = stepsIn(read(serverId));
  if (done.includes(step)) return;
  const text = JSON.stringify([...done, step]);
  try {
    localStorage.setItem(keyOf(serverId), text);
  } catch {
    unstored.set(serverId, text);
  }
  watchers.notify();
}

export function useWelcomeSteps(serverId: string | undefined) {
  const text = useSyncExternalStore(watchers.add, () =>
    serverId === undefined ? '' : read(serverId),
  );
  return {
    done: useMemo(() => stepsIn(text), [text]),
    mark: (step: WelcomeStep) => serverId !== undefined && markWelcomeStep(serverId, step),
  };
}
