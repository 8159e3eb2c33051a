/**
 * Keeps the address valid: whoever comes lands on a server, and whoever loses a server or channel
 * is led on and told so.
 */
import type { ServerRecord } from '#backend/records/server.ts';
import { firstChannel } from '#src/workspace/first-channel.ts';
import { CARDS, DMS, type Place } from '#src/workspace/place-store.ts';

type Was = { server: { id: string; name: string }; channel: { id: string; name: string } };

/** The last place that had a server and a channel, and the servers that answered as gone. */
export type PlaceMemory = { was?: Was; unavailable: ReadonlySet<string>; quiet?: string };

export const NO_MEMORY: PlaceMemory = { unavailable: new Set() };

type Step = {
  memory: PlaceMemory;
  tell?: string;
  /** The channel that was open where others took something away. */
  lost?: string;
  go?: string;
};

export function followPlace(memory: PlaceMemory, place: Place): Step {
  const unavailable = availability(memory.unavailable, place);
  const lost = lossOf(memory.was, place);
  return {
    memory: {
      unavailable,
      was: whereNow(place) ?? (lost ? undefined : memory.was),
      quiet: lost ? undefined : memory.quiet,
    },
    tell: lost && lost.id !== memory.quiet ? lost.notice : undefined,
    lost: lost && memory.was?.channel.id,
    go: correction(place, unavailable),
  };
}

/** A server that answered as gone may stand in the list for a moment still. */
function availability(before: ReadonlySet<string>, { sid, server, gone, servers }: Place) {
  const now = new Set(before);
  if (sid !== undefined && sid !== DMS) {
    if (gone) now.add(sid);
    else if (server) now.delete(sid);
  }
  const listed = (id: string) => !servers || servers.some(({ _id }) => _id === id);
  for (const id of now) if (!listed(id)) now.delete(id);
  return now;
}

function lossOf(was: Was | undefined, { sid, cid, server, gone, channel }: Place) {
  if (!was || sid !== was.server.id) return;
  if (gone) return { id: was.server.id, notice: `You're no longer in ${was.server.name}` };
  if (!server || cid !== was.channel.id || channel) return;
  const notice = `${was.channel.name} is gone: it was deleted or made private`;
  return { id: was.channel.id, notice };
}

function whereNow({ server, channel }: Place): Was | undefined {
  if (!server || !channel) return;
  return {
    server: { id: server._id, name: server.name },
    channel: { id: channel._id, name: channel.bot_project ? channel.name : `#${channel.name}` },
  };
}

function correction(place: Place, unavailable: ReadonlySet<string>): string | undefined {
  const { sid, cid, servers, server, gone, channel, arriving } = place;
  if (sid === undefined) {
    const first = servers?.find(({ _id }: ServerRecord) => !unavailable.has(_id));
    if (first) return `/channels/${first._id}`;
    return servers && `/channels/${DMS}`;
  }
  if (gone) return '/';
  if (!server || channel || cid === CARDS || arriving) return;
  const next = firstChannel(server.channels);
  return next && `/channels/${server._id}/${next._id}`;
}
