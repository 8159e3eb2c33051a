/**
 * Requests that somebody is still writing, by group: neither a closed dialog nor the program's end loses
 * one.
 */
import { z } from 'zod';
import { createWatchers } from '#common/watchers.ts';
import { readJson } from '#realtime/read-json.ts';
import { stableKey } from '#realtime/stable-key.ts';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { newClientKey } from '#src/lib/backend/client-key.ts';
import { sockets } from '#src/lib/backend/link.ts';
import {
  emptyDraft,
  type ScheduleDraft,
} from '#storybook/src/components/app/group-schedules/schedule-form.tsx';

const begun = z.object({
  draft: z.object({
    botId: z.string(),
    text: z.string(),
    localDateTime: z.string(),
    timeZone: z.string(),
    daily: z.boolean(),
  }),
  /** The key of the last try, and what it was for. */
  tried: z.object({ key: z.string(), wish: z.string() }).optional(),
});
type Begun = z.output<typeof begun>;

const watchers = createWatchers();
const all = new Map<string, Begun>();

sockets.onAccountChange(() => {
  all.clear();
  watchers.notify();
});

export const watchDrafts = watchers.add;

const keyOf = (groupId: string) => `schedule:${groupId}`;

function begunIn(groupId: string): Begun {
  const known = all.get(groupId) ??
    readJson(begun, getDraft(keyOf(groupId))) ?? { draft: emptyDraft() };
  all.set(groupId, known);
  return known;
}

function keep(groupId: string, next: Begun) {
  all.set(groupId, next);
  saveDraft(keyOf(groupId), next.draft.text.trim() && JSON.stringify(next));
}

export const draftOf = (groupId: string): ScheduleDraft => begunIn(groupId).draft;

export function changeDraft(groupId: string, change: Partial<ScheduleDraft>) {
  const { draft, ...rest } = begunIn(groupId);
  keep(groupId, { ...rest, draft: { ...draft, ...change } });
  watchers.notify();
}

/** The same for each try of the same request, so that it is made once. Changed, it is another one. */
export function keyOfDraft(groupId: string): string {
  const { draft, tried } = begunIn(groupId);
  const wish = stableKey(draft) ?? '';
  if (tried?.wish === wish) return tried.key;
  const key = newClientKey();
  keep(groupId, { draft, tried: { key, wish } });
  return key;
}

export function endDraft(groupId: string) {
  const { draft } = begunIn(groupId);
  keep(groupId, { draft: { ...draft, text: '' } });
  watchers.notify();
}
