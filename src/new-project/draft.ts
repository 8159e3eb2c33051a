/** What somebody has written of a new project: it outlasts the settings, and the program's end. */
import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import type { ProjectDraft } from '#storybook/src/components/app/new-project-dialog.tsx';

const form = z.object({
  /** Where it starts from: another one begins afresh. */
  of: z.string(),
  mode: z.enum(['fresh', 'github']),
  name: z.string(),
  goal: z.string(),
});

const keyOf = (viewerId: string) => `new-project:${viewerId}`;

/** For a storage that refuses. */
const unstored = new Map<string, string>();

export function readDraft(viewerId: string, of: string): ProjectDraft | undefined {
  const key = keyOf(viewerId);
  let text = unstored.get(key);
  try {
    text ??= localStorage.getItem(key) ?? undefined;
  } catch {
    // Then there is none.
  }
  const held = readJson(form, text ?? '');
  return held?.of === of ? { mode: held.mode, name: held.name, goal: held.goal } : undefined;
}

export function keepDraft(viewerId: string, of: string, draft: ProjectDraft) {
  const key = keyOf(viewerId);
  const text = JSON.stringify({ of, ...draft });
  try {
    localStorage.setItem(key, text);
    unstored.delete(key);
  } catch {
    unstored.set(key, text);
  }
}

export function dropDraft(viewerId: string) {
  unstored.delete(keyOf(viewerId));
  try {
    localStorage.removeItem(keyOf(viewerId));
  } catch {
    // It can't be read either.
  }
}
