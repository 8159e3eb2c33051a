/** Requests that somebody is still writing, by group: closing the dialog loses none. */
import { createWatchers } from '#common/watchers.ts';
import { stableKey } from '#realtime/stable-key.ts';
import { newClientKey } from '#src/lib/backend/client-key.ts';
import { sockets } from '#src/lib/backend/link.ts';
import {
  emptyDraft,
  type ScheduleDraft,
} from '#storybook/src/components/app/group-schedules/schedule-form.tsx';

const watchers = createWatchers();
const drafts = new Map<string, ScheduleDraft>();
/** The key of the last try, and what it was for. */
const tries = new Map<string, { key: string; wish: string | undefined }>();

sockets.onAccountChange(() => {
  drafts.clear();
  tries.clear();
  watchers.notify();
});

export const watchDrafts = watchers.add;

export function draftOf(groupId: string): ScheduleDraft {
  const known = drafts.get(groupId) ?? emptyDraft();
  drafts.set(groupId, known);
  return known;
}

export function changeDraft(groupId: string, change: Partial<ScheduleDraft>) {
  drafts.set(groupId, { ...draftOf(groupId), ...change });
  watchers.notify();
}

/** The same for each try of the same request, so that it is made once. Changed, it is another one. */
export function keyOfDraft(groupId: string): string {
  const wish = stableKey(draftOf(groupId));
  const last = tries.get(groupId);
  if (last && last.wish === wish) return last.key;
  const key = newClientKey();
  tries.set(groupId, { key, wish });
  return key;
}

export function endDraft(groupId: string) {
  tries.delete(groupId);
  changeDraft(groupId, { text: '' });
}
