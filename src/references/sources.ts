/** The people, bots and channels that texts can refer to. */

import type { ChannelRecord } from '#backend/records/channel.ts';
import { shownName } from '#backend/records/person.ts';
import { plainLetters } from '#common/search/plain-letters.ts';
import { isListed } from '#src/channels/channel-kinds.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { live } from '#src/lib/backend/link.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import type { Place } from '#src/workspace/place-store.ts';
import type { ReferenceSource } from '#src/workspace/regions.ts';

/** Those of the open room, as far as somebody watches them. */
const botsOf = ({ openRoom }: Place) =>
  (openRoom && live.query('bots.list', { room: openRoom }).getSnapshot().data) || [];

/** Voice channels can't be referred to. */
const roomsOf = ({ server }: Place): ChannelRecord[] =>
  server?.channels.filter((channel) => channel.type !== 'voice' && isListed(channel)) ?? [];

export const person: ReferenceSource = {
  // Expects a query that has already been through plainLetters, as the look-ups pass it; only the
  // names are converted here. Either name may match, and an empty query matches every member.
  search: (query, { server }) =>
    (server?.members ?? [])
      .filter(({ name, display }) =>
        [name, display ?? ''].some((each) => plainLetters(each).startsWith(query)),
      )
      .map((member) => ({ kind: 'person' as const, id: member.id, label: shownName(member) })),
  resolve(id, { server }) {
    const member = server?.members.find((each) => each.id === id);
    return member && { label: shownName(member), member: toMember(member) };
  },
};

/**
 * Covers only bots already loaded for the open room. Without an open room or an answer, search
 * finds nothing and resolve gives undefined.
 */
export const bot: ReferenceSource = {
  // Teammates are left out of the suggestions, but resolve still knows them, so a reference to one
  // keeps its name.
  search: (query, place) =>
    botsOf(place)
      .filter(({ name, teammate }) => !teammate && plainLetters(name).startsWith(query))
      .map(({ id, name }) => ({ kind: 'bot', id, label: name })),
  resolve(id, place) {
    const found = botsOf(place).find((each) => each.id === id);
    return found && { label: found.name, member: { name: found.name, bot: true, seed: id } };
  },
};

/** Projects are channels, too. */
export const project: ReferenceSource = {
  // Looks only among the open server's listed channels. An id from elsewhere, or that of a voice
  // channel, gives undefined.
  resolve(id, place) {
    const channel = roomsOf(place).find(({ _id }) => _id === id);
    return channel && { label: channel.name, mark: channel.mark };
  },
  open(id, place) {
    // Looked up again rather than taken from the text, so an id that can't be found opens nothing.
    // The channel's own record supplies the server to go to.
    const found = roomsOf(place).find(({ _id }) => _id === id);
    if (found) openPlace({ room: found.server_id, channelId: id });
  },
};

/**
 * Shares resolve and open with project and adds the search for both, so projects turn up among the
 * channels without a search of their own.
 */
export const channel: ReferenceSource = {
  ...project,
  // Matches anywhere in the name, unlike people and bots, which match from the start: "2012" finds
  // "plan 2012". Each result carries its own kind, so a project found here is referred to as a
  // project.
  search: (query, place) =>
    roomsOf(place)
      .filter(({ name }) => plainLetters(name).includes(query))
      .map(({ _id: id, name, bot_project }) => ({
        kind: bot_project ? 'project' : 'channel',
        id,
        label: name,
      })),
};
