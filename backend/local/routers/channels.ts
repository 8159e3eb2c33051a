/*
 * Changes the channels of a server: making, naming, access, order and removal. Simple settings go
 * through change, which checks the caller's right to the channel and hands over to patch, which
 * stores the fields and calls tellChannels. Methods with rules of their own do the check
 * themselves and then call patch. Reordering and removal work without patch, so they have to call
 * tellChannels on their own.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import { requireGroup } from '#backend/local/projects/rights.ts';
import {
  channelsOf,
  requireChannelManager,
  requireOwnChannel,
  tellChannels,
} from '#backend/local/servers/channels.ts';
import { newChannel } from '#backend/local/servers/membership.ts';
import { removePlaces } from '#backend/local/servers/removal.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import {
  requirePermission,
  requireServer,
  requireVoice,
  seesChannel,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { ChannelRow } from '#backend/local/storage/rows.ts';
import { markOf } from '#backend/records/mark.ts';
import { mergeLists } from '#common/merge-lists.ts';

type Named = { serverId: string; channelId: string };

export const channels: Router<'channels'> = {
  create({ serverId, name, type }, call) {
    return newChannel(call, requireChannelManager(call, serverId), { name, type })._id;
  },

  /** Whoever made a project may rename it, too. */
  rename({ name, ...channel }, call) {
    const { tables, me } = call;
    const isOwn = tables.projects.get(channel.channelId)?.by_id === me._id;
    const found = isOwn ? requireGroup(call, channel.channelId) : requireOwnChannel(call, channel);
    requireVoice(call, found.server_id);
    patch(call, found, { name });
  },
  setTopic: ({ topic, ...channel }, call) => change(call, channel, { topic }),
  setCategory: ({ category, ...channel }, call) => change(call, channel, { category }),
  setTags({ tags, before, ...channel }, call) {
    const now = requireOwnChannel(call, channel);
    // Merges three lists, so that the edits of two people both last: going from boats, nets to
    // boats, nets, tides while boats, oars is stored gives boats, tides, oars. Without before, the
    // stored tags are the start, and the new ones simply replace them.
    patch(call, now, { tags: [...new Set(mergeLists(before ?? now.tags, tags, now.tags))] });
  },
  setSlowMode: ({ seconds, ...channel }, call) => change(call, channel, { slow_seconds: seconds }),
  setMark: ({ icon, color, ...channel }, call) =>
    change(call, channel, { mark: markOf({ icon, color }) }),

  setAccess({ private: isPrivate, viewers, before, ...channel }, call) {
    const { me, tables } = call;
    const server = requireServer(tables, me, channel.serverId);
    requirePermission(server, me, 'can_manage_channels');
    // Who can be named as a viewer: present members and three roles of this server. Anybody else
    // is filtered out below, even if stored earlier, so a name can't wait there for someone to
    // join.
    const known = new Set([
      ...server.members.map(({ person_id }) => `user:${person_id}`),
      ...['member', 'moderator', 'billing_admin'].map(
        (role) => `server:${channel.serverId}#${role}`,
      ),
    ]);
    const now = requireOwnChannel(call, channel);
    const all = new Set(mergeLists(before ?? now.viewers, viewers, now.viewers));
    patch(call, now, {
      private: isPrivate,
      viewers: [...all].filter((viewer) => known.has(viewer)),
    });
    tellRights(call, server);
    // Needs now to hold the value from before the patch. A change of viewers alone isn't logged.
    if (now.private === isPrivate) return;
    logAct(call, now.server_id, {
      kind: 'channel_access',
      targetId: now._id,
      targetName: now.name,
      detail: { private: isPrivate },
    });
  },

  reorder({ serverId, ids }, call) {
    const { me, tables } = call;
    requirePermission(requireServer(tables, me, serverId), me, 'can_manage_channels');
    // Channels hidden from the caller are left out, so naming one has no effect and its place
    // stays.
    const all = channelsOf(tables, serverId).filter((one) => seesChannel(tables, one, me._id));
    const named = [...new Set(ids)].filter((id) => all.some(({ _id }) => _id === id));
    // The places that the named ones hold are filled anew; all others stay.
    const places = all.filter(({ _id }) => named.includes(_id)).map(({ position }) => position);
    // Relies on all being in order of position. With a, b, c at 2, 3, 4 and the ids c, a, the
    // places are 2 and 4: c gets 2 and a gets 4.
    for (const [index, id] of named.entries()) {
      tables.channels.patch(id, { position: places[index] });
    }
    tellChannels(call, serverId);
  },

  remove(channel, call) {
    const { _id, server_id } = requireOwnChannel(call, channel);
    removePlaces(call, [_id]);
    tellChannels(call, server_id);
  },
};

function change(call: Call, channel: Named, fields: Partial<ChannelRow>) {
  patch(call, requireOwnChannel(call, channel), fields);
}

function patch(call: Call, { _id, server_id }: ChannelRow, fields: Partial<ChannelRow>) {
  call.tables.channels.patch(_id, fields);
  tellChannels(call, server_id);
}
