import { change } from '#backend/local/messages/posting.ts';
import { authorName } from '#backend/local/people/people.ts';
import { openInvite } from '#backend/local/servers/open-invite.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { LinkPreview } from '#backend/records/message.ts';

const INVITE = /https?:\/\/[^\s<>()[\]]{1,200}\/i\/([0-9a-f]{16})(?![\w/])/g;
const MOST = 3;

/**
 * Adds previews for the links that are new in a message, just after it is out.
 *
 * Only those to our own invites have one. No other page is fetched: a stranger's link could lead
 * into the network of this computer.
 */
export function previewLinks(backend: Backend, { _id, text, embeds }: MessageRow, former = '') {
  const links = [...text.matchAll(INVITE)].filter(([url]) => !former.includes(url));
  const kept = embeds.filter(({ url }) => text.includes(url));
  const added = links.flatMap(([url, code = '']) => previewOf(backend, url, code));
  if (!added.length && kept.length === embeds.length) return;
  const all = new Map([...kept, ...added].map((embed) => [embed.url, embed]));
  change(backend, _id, { embeds: [...all.values()].slice(0, MOST) });
}

function previewOf(backend: Backend, url: string, code: string): LinkPreview[] {
  const found = openInvite(backend, code);
  if (!found) return [];
  const { invite, server } = found;
  const inviter = authorName(backend.tables, invite.by_id);
  return [
    {
      url,
      site: 'Invite',
      title: server.name,
      description: `${inviter} invites you to join.`,
      ...(server.icon && { image: server.icon }),
    },
  ];
}
