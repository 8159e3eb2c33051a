/**
 * What somebody changed in the draft of a bot, and Setup doesn't know yet, by the chat with Setup.
 *
 * Kept among their drafts: the dialog can be closed over it, and the program can end.
 */
import { useSyncExternalStore } from 'react';
import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { getDraft, onDrafts, saveDraft } from '#src/drafts/drafts.ts';
import { type DraftChanges, FIELDS } from '#storybook/src/components/app/bot-setup/draft-values.ts';

const NONE: DraftChanges = {};
const written = z.partialRecord(z.enum(FIELDS), z.string());
const keyOf = (dmId: string) => `bot:${dmId}`;

const known = new Map<string, { text: string; changes: DraftChanges }>();

/** The same object until something in it changes. */
export function draftChanges(dmId: string): DraftChanges {
  const text = getDraft(keyOf(dmId));
  const last = known.get(dmId);
  if (last?.text === text) return last.changes;
  const changes = readJson(written, text) ?? NONE;
  known.set(dmId, { text, changes });
  return changes;
}

export const keepDraftChanges = (dmId: string, changes: DraftChanges) =>
  saveDraft(keyOf(dmId), Object.keys(changes).length ? JSON.stringify(changes) : '');

export const useDraftChanges = (dmId: string) =>
  useSyncExternalStore(onDrafts, () => draftChanges(dmId));
