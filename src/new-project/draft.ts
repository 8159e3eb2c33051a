/** What somebody has written of a new project: it outlasts the settings, and the program's end. */
import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { getDraft, saveDraft } from '#src/chat/composer/drafts.ts';
import type { ProjectDraft } from '#storybook/src/components/app/new-project-dialog.tsx';

const KEY = 'new-project';

const form = z.object({
  /** Where it starts from: another one begins afresh. */
  of: z.string(),
  mode: z.enum(['fresh', 'github']),
  name: z.string(),
  goal: z.string(),
});

export function readDraft(of: string): ProjectDraft | undefined {
  const held = readJson(form, getDraft(KEY));
  return held?.of === of ? { mode: held.mode, name: held.name, goal: held.goal } : undefined;
}

export const keepDraft = (of: string, draft: ProjectDraft) =>
  saveDraft(KEY, JSON.stringify({ of, ...draft }));

export const dropDraft = () => saveDraft(KEY, '');
