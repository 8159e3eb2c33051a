/**
 * What somebody changed in the draft of a bot, and Setup doesn't know yet, by the chat with Setup.
 *
 * Kept apart from the dialog, which can be closed over it.
 */
import { useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';
import type { DraftChanges } from '#storybook/src/components/app/bot-setup/draft-values.ts';

const NONE: DraftChanges = {};
const watchers = createWatchers();
const kept = new Map<string, DraftChanges>();

export const draftChanges = (dmId: string) => kept.get(dmId) ?? NONE;

export function keepDraftChanges(dmId: string, changes: DraftChanges) {
  if (Object.keys(changes).length) kept.set(dmId, changes);
  else kept.delete(dmId);
  watchers.notify();
}

export const useDraftChanges = (dmId: string) =>
  useSyncExternalStore(watchers.add, () => draftChanges(dmId));
