/** Questions that somebody doesn't want to see for now. One that is asked anew shows again. */
import { z } from 'zod';
import type { ProjectRecord } from '#backend/records/project.ts';
import { createWatchers } from '#common/watchers.ts';
import { readJson } from '#realtime/read-json.ts';

const MOST = 200;

const watchers = createWatchers();
/** By project and person, as they are stored. */
const lists = new Map<string, readonly string[]>();

const keyOf = (groupId: string, personId: string) =>
  `plenora:skipped-decisions:${groupId}:${personId}`;

const entryOf = ({ id, version }: Pick<ProjectRecord, 'id' | 'version'>) => `${id}@${version}`;

function read(key: string): readonly string[] {
  const held = lists.get(key);
  if (held) return held;
  let stored: unknown[] = [];
  try {
    stored = readJson(z.array(z.unknown()), localStorage.getItem(key) ?? '') ?? [];
  } catch {
    // A storage that refuses: then nothing was skipped.
  }
  const list = stored.filter((entry) => typeof entry === 'string');
  lists.set(key, list);
  return list;
}

export const watchSkipped = watchers.add;

export const isSkipped = (
  groupId: string,
  personId: string,
  question: Pick<ProjectRecord, 'id' | 'version'>,
): boolean => read(keyOf(groupId, personId)).includes(entryOf(question));

export function skip(groupId: string, personId: string, question: ProjectRecord) {
  const key = keyOf(groupId, personId);
  const entry = entryOf(question);
  const list = [...read(key).filter((other) => other !== entry), entry].slice(-MOST);
  lists.set(key, list);
  watchers.notify();
  try {
    localStorage.setItem(key, JSON.stringify(list));
  } catch {
    // It holds until the page goes.
  }
}
