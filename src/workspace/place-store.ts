/**
 * Where the person is: the address, read against the backend's live answers.
 *
 * Marks, voices and who is online stand in answers of their own, so that a message elsewhere changes
 * nothing here.
 */

import type { ChannelRecord } from '#backend/records/channel.ts';
import type { DmRecord } from '#backend/records/dm.ts';
import { type OwnRecord, shownName } from '#backend/records/person.ts';
import type { ServerDetail, ServerRecord } from '#backend/records/server.ts';
import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import type { QueryState } from '#realtime/query-answer.ts';
import type { Query, QueryStore } from '#realtime/query-store.ts';
import type { createEdits } from '#src/chat/edits.ts';
import type { Awaited } from '#src/workspace/awaited.ts';

/** Where direct messages stand in place of a server. */
export const DMS = 'dms';

/** The server's board of cards; no channel is ever called so. */
export const CARDS = 'cards';

export type OpenServer = ServerRecord & Omit<ServerDetail, 'server'>;

/** A channel of a server, or a conversation as one. */
export type OpenChannel = Pick<ChannelRecord, '_id' | 'server_id' | 'name' | 'type' | 'topic'> &
  Partial<ChannelRecord>;

export type Place = {
  /** A server's id or "dms", as the address has it. */
  sid?: string;
  /** A channel's or conversation's id, or "cards". */
  cid?: string;
  me?: OwnRecord;
  servers?: ServerRecord[];
  server?: OpenServer;
  /** The person isn't in the server that the address names. */
  gone: boolean;
  dms?: DmRecord[];
  dm?: DmRecord;
  /** The open server's id, or "dm:" and the conversation's; "dms" while none of them is open. */
  openRoom?: string;
  channel?: OpenChannel;
  /** The open channel or conversation was just made, and is still missing from the lists. */
  arriving: boolean;
  /** Something that the place is made of can't be loaded. */
  failed: boolean;
};

type PlaceSources = {
  live: Pick<QueryStore, 'query' | 'mutate'>;
  edits: Pick<ReturnType<typeof createEdits>, 'subscribe' | 'version' | 'of'>;
  awaited: Pick<Awaited, 'subscribe' | 'has'>;
  address: { get(): string; watch(notify: () => void): Release };
};

export function createPlaceStore({ live, edits, awaited, address }: PlaceSources) {
  const watchers = createWatchers();
  const me = live.query('users.current');
  const servers = live.query('servers.list');
  const dms = live.query('dms.list');
  let detail: { serverId: string; query: Query<ServerDetail | null> } | undefined;

  let seen: unknown[] = [];
  let place: Place = { gone: false, arriving: false, failed: false };
  let told = place;
  let watching: ReturnType<typeof createReleases> | undefined;
  let leaveServer: Release | undefined;
  /** The server that was gone when it was open last, until that is certain again. */
  let doubted: string | undefined;
  /** The channel that somebody went to and that the server lacks, until that is certain. */
  let sought: string | undefined;

  function detailOf(serverId: string) {
    if (detail?.serverId !== serverId) {
      detail = { serverId, query: live.query('servers.get', { serverId }) };
    }
    return detail.query;
  }

  /** The same place until something in it changes. */
  function get(): Place {
    const route = readRoute(address.get());
    const serverId = route.sid === DMS ? undefined : route.sid;
    const answers = {
      me: me.getSnapshot(),
      servers: servers.getSnapshot(),
      dms: dms.getSnapshot(),
      detail: serverId === undefined ? undefined : detailOf(serverId).getSnapshot(),
    };
    const now = [
      route.sid,
      route.cid,
      ...Object.values(answers),
      edits.version(),
      awaited.has(route.cid),
      doubted,
      sought,
    ];
    if (now.length !== seen.length || now.some((part, index) => part !== seen[index])) {
      seen = now;
      const expected =
        awaited.has(route.cid) || (sought !== undefined && sought === route.cid && !!serverId);
      const known = { expected, doubted: doubted === serverId };
      place = keepEqual(place, placeOf(route, answers, edits.of, known));
    }
    return place;
  }

  function look() {
    followServer();
    followChannel();
    // From here on, it may go like any other.
    if (sought !== undefined && get().channel?._id === sought) sought = undefined;
    if (get() === told) return;
    told = place;
    watchers.notify();
  }

  /** Whoever wasn't in the server may have been let in since; nobody tells them of a change there. */
  async function askAgain(serverId: string, query: Query<ServerDetail | null>) {
    doubted = serverId;
    await query.refetch();
    if (doubted !== serverId) return;
    doubted = undefined;
    look();
  }

  /** A message that names a channel may be here before the list with it. */
  async function seek(serverId: string, channelId: string) {
    const isIn = (detail: ServerDetail | null | undefined) =>
      detail?.channels.some(({ _id }) => _id === channelId);
    const isThere = async () =>
      isIn(await live.mutate('servers.get', { serverId }).catch(() => null));
    const query = detailOf(serverId);
    sought = channelId;
    // A list that the backend had sent before may come in place of the answer.
    do await query.refetch();
    while (sought === channelId && !isIn(query.getSnapshot().data) && (await isThere()));
    if (sought !== channelId) return;
    sought = undefined;
    look();
  }

  let followedChannel: string | undefined;
  function followChannel() {
    const { sid, cid } = readRoute(address.get());
    if (cid === followedChannel) return;
    followedChannel = cid;
    sought = undefined;
    if (sid === undefined || sid === DMS || cid === undefined || cid === CARDS) return;
    const { data } = detailOf(sid).getSnapshot();
    if (data && !data.channels.some(({ _id }) => _id === cid)) void seek(sid, cid);
  }

  let followed: string | undefined;
  function followServer() {
    const { sid } = readRoute(address.get());
    const serverId = sid === DMS ? undefined : sid;
    if (serverId === followed) return;
    followed = serverId;
    leaveServer?.();
    if (serverId === undefined) {
      leaveServer = undefined;
      return;
    }
    const query = detailOf(serverId);
    leaveServer = query.subscribe(look);
    if (query.getSnapshot().data === null) void askAgain(serverId, query);
  }

  function start() {
    watching = createReleases();
    for (const source of [me, servers, dms, edits, awaited]) watching.add(source.subscribe(look));
    watching.add(address.watch(look));
    watching.add(() => {
      leaveServer?.();
      leaveServer = undefined;
      followed = undefined;
      followedChannel = undefined;
    });
    followServer();
    followChannel();
    told = get();
  }

  return {
    get,

    subscribe(notify: () => void): Release {
      const release = createReleases();
      release.add(() => {
        if (watchers.size()) return;
        watching?.release();
        watching = undefined;
      });
      release.add(watchers.add(notify));
      if (!watching) start();
      return release.release;
    },

    /** Asks again for what failed. */
    retry() {
      for (const query of [me, servers, dms, detail?.query]) {
        if (query?.getSnapshot().status === 'error') void query.refetch();
      }
    },
  };
}

export function readRoute(path: string): { sid?: string; cid?: string } {
  const [, sid, cid] = /^\/channels\/([^/?]+)(?:\/([^/?]+))?\/?(?:\?|$)/.exec(path) ?? [];
  return { sid: sid && decode(sid), cid: cid && decode(cid) };
}

function decode(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    // A link from outside can hold anything; then nothing has that id.
    return text;
  }
}

type Answers = {
  me: QueryState<OwnRecord>;
  servers: QueryState<ServerRecord[]>;
  dms: QueryState<DmRecord[]>;
  detail: QueryState<ServerDetail | null> | undefined;
};

type EditOf = PlaceSources['edits']['of'];

function placeOf(
  { sid, cid }: ReturnType<typeof readRoute>,
  { me, servers, dms, detail }: Answers,
  editOf: EditOf,
  { expected, doubted }: { expected: boolean; doubted: boolean },
): Place {
  const conversations = dms.data?.map((dm) => renamed(dm, editOf(dm.id)?.name));
  const dm = sid === DMS ? conversations?.find(({ id }) => id === cid) : undefined;
  const server = detail?.data ? openServer(detail.data, editOf) : undefined;
  const channel = dm
    ? asChannel(dm)
    : server?.channels.find(({ _id, type }) => _id === cid && type !== 'voice');
  const lacks = (answer: QueryState<unknown> | undefined) =>
    answer?.status === 'error' && answer.data === undefined;

  return {
    sid,
    cid,
    me: me.data,
    servers: servers.data,
    server,
    gone: detail?.data === null && !doubted,
    dms: conversations,
    dm,
    openRoom: dm ? `dm:${dm.id}` : sid,
    channel,
    arriving: expected && !channel,
    failed: lacks(me) || lacks(servers) || lacks(detail) || (sid === DMS && lacks(dms)),
  };
}

const renamed = (dm: DmRecord, name: string | undefined) =>
  name === undefined ? dm : { ...dm, user: { ...dm.user, name } };

function openServer({ server, channels, ...detail }: ServerDetail, editOf: EditOf): OpenServer {
  return {
    ...server,
    ...detail,
    channels: channels.map((channel) => {
      const edit = editOf(channel._id);
      return edit ? { ...channel, ...edit } : channel;
    }),
  };
}

function asChannel({ id, user, archived }: DmRecord): OpenChannel {
  return {
    _id: id,
    server_id: '',
    name: shownName(user),
    type: 'text',
    topic: archived ? 'Archived. Sending a message brings it back.' : '',
  };
}

/** The open room once it is known that the person is in it: nobody else is told who and what is there. */
export const roomHere = ({ server, dm, openRoom }: Place) => (server || dm ? openRoom : undefined);

/** What the person may do on the open server. */
export const can = ({ server }: Place, permission: OpenServer['can'][number]) =>
  !!server?.can.includes(permission);

/** In conversations everybody may ask bots. */
export const mayAskBots = (place: Place) => !place.server || can(place, 'can_ask_bots');

/** Whether only a few hear what is said there: then no bot reads it from the screen. */
export const isPrivatePlace = ({ dm, channel }: Place) => !!dm || !!channel?.private;

/** The same of any channel of the open server. */
export const isPrivateChannel = ({ server }: Place, channelId: string) =>
  !!server?.channels.some(({ _id, private: isPrivate }) => _id === channelId && isPrivate);

/** Until when the person is sent out of the talk of the open server, if ever. */
export const ownTimeout = ({ server, me }: Place) =>
  server?.members.find(({ id }) => id === me?.id)?.timeout;

/** Whether the person may hand a chat over to a project. */
export const mayHandOver = (
  { me }: Place,
  { type, bot_project }: Pick<OpenChannel, 'type' | 'bot_project'>,
): boolean => !!me && !me.isGuest && type === 'text' && !bot_project;

export const isManager = (place: Place) => can(place, 'can_manage_server');

/** Whoever runs a server looks after its channels, too. */
export const managesChannels = (place: Place) =>
  isManager(place) || can(place, 'can_manage_channels');

export const mayInvite = (place: Place) => can(place, 'can_invite');
