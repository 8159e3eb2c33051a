/*
 * Answers what windows ask about voice: who is in which channel, who rings, and what moderators do
 * to others. It keeps no state of its own. Presence lives in `lines`, calls in `rings`, pending
 * moves in `moves` and silences in the tables, and the handlers check rights before they read or
 * change them for a server. A moderator's move is recorded and led from here, handed to the moved
 * person by `mine`, and settled when their window reports `moved`. Where a change made here has to
 * reach other windows, it is announced by firing keys on the hub.
 */
import { type CallLine, type CallLines, requireRoom } from '#backend/local/calls/call-lines.ts';
import type { Moves } from '#backend/local/calls/moves.ts';
import type { Rings } from '#backend/local/calls/rings.ts';
import { setSilence, silenceOf } from '#backend/local/calls/silences.ts';
import { createAcquaintance } from '#backend/local/people/acquaintance.ts';
import { authorName, bareRecord } from '#backend/local/people/people.ts';
import { channelsOf } from '#backend/local/servers/channels.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  isTimedOut,
  memberOf,
  requirePermission,
  requireServer,
  seesChannel,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { isBelow } from '#backend/permission-names/ranks.ts';
import type { VoiceRosterEntry } from '#backend/records/voice.ts';

type Parts = { lines: CallLines; rings: Rings; moves: Moves };

export const createVoice = ({ lines, rings, moves }: Parts): Router<'voice'> => ({
  roster({ serverId }, call) {
    const { me, tables } = call;
    requireServer(tables, me, serverId);
    const { look } = createAcquaintance(call);
    const inChannel = (channelId: string): VoiceRosterEntry[] => {
      const here = lines.inRoom(channelId);
      // Somebody who came with two windows is one person.
      return [...new Set(here.map(({ person_id }) => person_id))].map((id) => {
        const account = tables.accounts.get(id);
        // Live in one window is enough, whatever the person's other windows say.
        const live = here.some(({ person_id, said }) => person_id === id && said.live);
        // Somebody whose account can't be found is still listed while a line of theirs is in the
        // room, with a bare record.
        const record = account ? look(account) : bareRecord(id);
        return { ...record, ...silenceOf(call, serverId, id), live };
      });
    };
    const visible = channelsOf(tables, serverId).filter(
      (channel) => channel.type === 'voice' && seesChannel(tables, channel, me._id),
    );
    return Object.fromEntries(
      visible.flatMap(({ _id }) => {
        const people = inChannel(_id);
        // Empty channels are left out, so a missing key means that nobody is there.
        return people.length ? [[_id, people]] : [];
      }),
    );
  },

  sfuTracks({ channelId }, call) {
    requireRoom(call, call.me._id, channelId);
    return lines.inRoom(channelId).map(({ id, person_id, said }) => ({
      session: id,
      userId: person_id,
      name: authorName(call.tables, person_id),
      tracks: said.tracks,
    }));
  },

  joined({ channelId, peer, ...said }, { me }) {
    lines.announce(me._id, channelId, peer, said);
  },

  dmJoined({ dmId, peer, ...said }, { me }) {
    lines.announce(me._id, `dm:${dmId}`, peer, said);
  },

  left({ peer }, { me }) {
    lines.leave(me._id, peer);
  },

  live({ peer, live }, { me }) {
    const line = lines.find(peer);
    // The peer id comes from the caller, so it has to be one of their own lines. The room is taken
    // from the line instead of the request.
    if (line?.person_id === me._id && line.said) {
      lines.announce(me._id, line.room, peer, { live });
    }
  },

  mine({ serverId }, call) {
    const { me, tables } = call;
    requireServer(tables, me, serverId);
    const move = moves.of(serverId, me._id);
    // Whoever is there already, or still on their way, has nowhere to go.
    const isElsewhere = lines
      .onServer(serverId, me._id)
      .some(({ room }) => room !== move?.channelId);
    return { ...silenceOf(call, serverId, me._id), ...(isElsewhere && { move }) };
  },

  moved({ serverId, at }, { me, hub }) {
    moves.settle(serverId, me._id, at);
    hub.fire(`members:user:${me._id}`);
  },

  moderate({ serverId, userId, mute, deaf }, call) {
    requireModerator(call, serverId, userId);
    // Undoing the mute would have no effect here, as `silenceOf` counts a timeout as muted.
    // Leaving `mute` out passes, so `deaf` can still be changed during a timeout.
    if (mute === false && isTimedOut(call, serverId, userId)) {
      throw forbidden("They're timed out. End that first.");
    }
    setSilence(call, serverId, userId, { mute, deaf });
    // The first key is for the person concerned, the second for whoever follows the server's
    // voice.
    call.hub.fire(`members:user:${userId}`, `voice:server:${serverId}`);
  },

  move({ serverId, userId, channelId }, call) {
    requireModerator(call, serverId, userId);
    const { me, tables } = call;
    const channel = tables.channels.get(channelId);
    const isThere = channel?.server_id === serverId && channel.type === 'voice';
    // A channel that doesn't exist, is on another server, isn't for voice or is hidden from the
    // moderator gets the same refusal, so the answer doesn't give a hidden one away.
    if (!isThere || !seesChannel(tables, channel, me._id)) throw notFound('channel');
    if (!seesChannel(tables, channel, userId)) throw forbidden("They can't see that channel.");
    const isUnderWay =
      moves.isUnderWay(serverId, userId) || lines.coming(serverId, userId).length > 0;
    // Somebody between two channels may have no line on the server just now, and would be refused
    // as not in voice. They can be sent elsewhere all the same.
    if (!isUnderWay) {
      const held = requireInVoice(lines.onServer(serverId, userId));
      // Nothing to do if each window is there already. With one in A and one in B, a move to B
      // still goes on.
      if (held.every(({ room }) => room === channelId)) return;
    }
    moves.set(serverId, userId, { channelId, channelName: channel.name });
    lines.lead(serverId, userId, channelId);
  },

  disconnect({ serverId, userId }, call) {
    requireModerator(call, serverId, userId);
    // Includes lines still on their way, or somebody being moved would arrive after having been
    // disconnected.
    const held = [...lines.onServer(serverId, userId), ...lines.coming(serverId, userId)];
    for (const line of requireInVoice(held)) lines.sendOut(line);
  },

  dm({ dmId }, call) {
    requireRoom(call, call.me._id, `dm:${dmId}`);
    // Several windows of one person count as one peer.
    const people = new Set(lines.inRoom(`dm:${dmId}`).map(({ person_id }) => person_id));
    return { ring: rings.in(dmId), peers: [...people].map((id) => ({ id })) };
  },

  rings: (_, { me }) => rings.of(me._id),

  ring({ dmId }, call) {
    rings.begin(call, dmId);
  },

  decline({ dmId }, { me }) {
    rings.decline(me._id, dmId);
  },

  /** Calls cost nothing here, so none of them count. */
  usage({ serverId }, { me, tables }) {
    requireServer(tables, me, serverId);
    return { usedHours: 0, near: false };
  },
});

/** People may moderate themselves, and those below them. */
function requireModerator({ me, tables }: Call, serverId: string, userId: string) {
  const server = requireServer(tables, me, serverId);
  requirePermission(server, me, 'can_moderate_voice');
  const mine = memberOf(server, me._id);
  const theirs = memberOf(server, userId);
  if (!mine || !theirs) throw notFound('member');
  // Ranks are compared just for others, since nobody ranks below themselves. The permission is
  // needed even for oneself.
  if (userId !== me._id && !isBelow(theirs, mine)) throw forbidden();
}

/**
 * Hands the lines back so that callers can use them directly, knowing there is at least one.
 */
function requireInVoice(held: CallLine[]): CallLine[] {
  if (!held.length) throw new Refusal(409, 'NOT_IN_VOICE', "They aren't in voice any more.");
  return held;
}
