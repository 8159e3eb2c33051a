/*
 * Goes through the bots' messages and rewrites the previews whose address or presence no longer
 * agrees with the apps table. A part that still holds comes back as the same object, and this
 * identity decides whether its message is changed at all.
 */
import { appOfHost, appUrl } from '#backend/local/apps/addresses.ts';
import { change } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { ReplyPart } from '#backend/records/bot-reply.ts';

/** Brings what replies say of apps up to date: whether they are there, and at which port. */
export function refreshPreviews(backend: Backend, botId?: string) {
  const { messages, apps } = backend.tables;
  function refresh(part: ReplyPart): ReplyPart {
    if (part.type !== 'preview' || !URL.canParse(part.url)) return part;
    const id = appOfHost(new URL(part.url).host);
    if (id === undefined) return part;
    const url = appUrl(backend, id);
    const gone = !apps.has(id);
    // A missing `gone` counts as false, so a part isn't rewritten just to say that.
    return url === part.url && gone === Boolean(part.gone) ? part : { ...part, url, gone };
  }
  for (const row of messages.values()) {
    if (row.kind !== 'bot' || (botId && row.author_id !== botId)) continue;
    const parts = row.data.parts.map(refresh);
    if (parts.every((part, index) => part === row.data.parts[index])) continue;
    change(backend, row._id, { data: { ...row.data, parts } });
  }
}
