/**
 * What somebody has written of a new project, by the server or chat that it starts from: it stays until
 * the project is made, also when the program ends.
 */
import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import type { ProjectDraft } from '#storybook/src/components/app/new-project-dialog.tsx';

const form = z.object({ mode: z.enum(['fresh', 'github']), name: z.string(), goal: z.string() });

const keyOf = (startId: string) => `new-project:${startId}`;

export const readDraft = (startId: string): ProjectDraft | undefined =>
  readJson(form, getDraft(keyOf(startId)));

export const keepDraft = (startId: string, draft: ProjectDraft) =>
  saveDraft(keyOf(startId), JSON.stringify(draft));

export const dropDraft = (startId: string) => saveDraft(keyOf(startId), '');
