/**
 * The page's sync socket: it carries changed chat records, fired topics and whole answers, so that
 * nobody has to ask for them.
 *
 * Whatever it served when it broke is read anew at once; after it opened again, everything is told to
 * the backend anew.
 */

import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { Clock } from '#realtime/clock.ts';
import { keepSocket, type OpenSocket } from '#realtime/kept-socket.ts';
import { createPulse } from '#realtime/pulse.ts';
import type { Push } from '#realtime/query-entry.ts';
import type { QueryStore } from '#realtime/query-store.ts';
import { createSentAnswers } from '#realtime/sent-answers.ts';
import { createSentParts } from '#realtime/sent-parts.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import {
  channelOf,
  readSyncFrame,
  SIGNED_OUT,
  type SyncChange,
  type SyncFrame,
  type SyncRequest,
} from '#realtime/sync-protocol.ts';
import type { Address } from '#src/lib/backend/address.ts';
import { createChangeIntake } from '#src/sync/chat-sync-changes.ts';
import { followRooms } from '#src/sync/chat-sync-rooms.ts';
import type { SyncFlag } from '#src/sync/sync-flags.ts';
import { createSyncTopics } from '#src/sync/sync-topics.ts';

type ChatSyncOptions = {
  live: QueryStore;
  openSocket: OpenSocket;
  address: Address;
  clock: Clock;
  surroundings: Surroundings;
  syncFlag: (name: SyncFlag) => boolean;
  /** The socket had died without closing: other connections may have, too. */
  onDead: () => void;
  /** The backend says that nobody is signed in here any more. */
  onSignedOut: () => void;
};

type PushedQuery = {
  request: Extract<SyncRequest, { type: 'query' }>;
  receiver: Parameters<Push>[0];
  covered: boolean;
};

const nothing: Release = () => {};

export function createChatSync(options: ChatSyncOptions) {
  const { live, address, clock, surroundings, syncFlag } = options;
  const groups = new Map<string, number>();
  const listeners = new Map<string, ReturnType<typeof createWatchers<void>>>();
  const queries = new Map<string, PushedQuery>();
  const topics = createSyncTopics();
  const changes = createChangeIntake(live, clock);
  let seq = 0;
  let epoch: string | undefined;
  let lastId = 0;
  let stopRooms: Release | undefined;
  let sent = createSentParts();
  let answers = createSentAnswers();

  const socket = keepSocket({
    openSocket: options.openSocket,
    address: () => address.socketUrl('/sync'),
    clock,
    surroundings,

    onOpen() {
      sent = createSentParts();
      answers = createSentAnswers();
      socket.settled();
      pulse.start();
      send({ type: 'watch', groups: [...groups.keys()], id: ++lastId, ...(seq && { after: seq }) });
      if (listeners.size) send({ type: 'listen', topics: [...listeners.keys()], id: ++lastId });
      for (const { request } of queries.values()) send(request);
    },

    onText(text) {
      pulse.heard();
      const frame = readSyncFrame(address.wholeUploads(text));
      if (frame) receive(frame);
    },

    onClose(event) {
      pulse.stop();
      // What it served is asked for once it is sure that the person is still there.
      if (event?.code === SIGNED_OUT) return options.onSignedOut();
      const heard = topics.heard();
      topics.clear();
      hear(heard);
      for (const query of queries.values()) lose(query);
      live.refetch('messages.list');
      if (!groups.size && !listeners.size && !queries.size) socket.close();
    },
  });
  const send = (request: SyncRequest) => socket.send(request);

  const pulse = createPulse({
    clock,
    ask: () => send({ type: 'watch', groups: [], id: ++lastId }),
    onDead() {
      socket.reopen();
      options.onDead();
    },
  });

  function hear(fired: string[]) {
    for (const topic of fired) {
      if (!topics.syncCovers(topic)) listeners.get(topic)?.notify();
    }
  }

  function lose(query: PushedQuery) {
    if (!query.covered) return;
    query.covered = false;
    query.receiver.lost();
  }

  function receive(frame: SyncFrame) {
    switch (frame.type) {
      case 'watching':
        return startWatching(frame);
      case 'changes':
        seq = Math.max(seq, frame.seq);
        return apply(frame.changes);
      case 'topics':
        return hear(frame.topics);
      case 'listening': {
        const fresh = frame.topics.filter((topic) => listeners.has(topic));
        for (const topic of fresh) topics.hear(topic);
        // They may have fired after their listeners had read and before this.
        return hear(fresh);
      }
      case 'unheard':
        for (const topic of frame.topics) topics.unhear(topic);
        return hear(frame.topics);
      case 'result': {
        const query = queries.get(frame.id);
        if (!query) return;
        query.covered = frame.value !== undefined;
        if (!query.covered) return query.receiver.lost();
        return query.receiver.accept(answers.complete(frame.id, frame.value));
      }
      case 'removed': {
        const channels = channelsOf(frame.removed);
        for (const channel of channels) topics.leaveChannel(channel);
        return live.refetch('messages.list', ({ channelId }) => channels.includes(channelId));
      }
    }
  }

  function startWatching(frame: Extract<SyncFrame, { type: 'watching' }>) {
    const otherEpoch = epoch !== undefined && frame.epoch !== undefined && frame.epoch !== epoch;
    if (otherEpoch || frame.seq < seq) startAfresh();
    epoch = frame.epoch ?? epoch;
    seq = Math.max(seq, frame.seq);

    const channels = channelsOf(frame.groups.filter((group) => groups.has(group)));
    for (const channel of channels) topics.syncChannel(channel);
    if (frame.more) return live.refetch('messages.list');
    apply(frame.changes);
    // Something may have been written after their pages were read and before this.
    live.outdate('messages.list', ({ channelId }) => channels.includes(channelId));
  }

  /** The backend can't tell what was missed. */
  function startAfresh() {
    seq = 0;
    live.refetch('messages.list');
    live.refetch('messages.typers');
    changes.rereadUnread(true);
    hear(topics.heard());
  }

  function apply(list: SyncChange[]) {
    const whole = list.map((change) =>
      change.table === 'messages' && change.doc
        ? { ...change, doc: sent.complete(change.doc) }
        : change,
    );
    if (changes.apply(whole)) topics.syncTyping();
  }

  function watchGroups(names: string[]): Release {
    const fresh = names.filter((group) => !groups.has(group));
    for (const group of names) groups.set(group, (groups.get(group) ?? 0) + 1);
    if (!socket.isOpen()) socket.open();
    else if (fresh.length) send({ type: 'watch', groups: fresh, id: ++lastId });

    let watching = true;
    return () => {
      if (!watching) return;
      watching = false;
      const gone = names.filter((group) => {
        const holders = (groups.get(group) ?? 1) - 1;
        if (holders) groups.set(group, holders);
        else groups.delete(group);
        return !holders;
      });
      for (const channel of channelsOf(gone)) topics.leaveChannel(channel);
      if (gone.length) send({ type: 'unwatch', groups: gone });
    };
  }

  function startRooms() {
    stopRooms ??= followRooms(live, watchGroups);
  }

  return {
    /** Has the records of an open channel, thread or conversation sent as they change. */
    watchChannel(channelId: string): Release {
      if (!syncFlag('chat.messages')) return nothing;
      startRooms();
      return watchGroups([`channel:${channelId}`]);
    },

    /** Hears of a live topic as soon as it fires. */
    listenTopic(topic: string, fire: () => void): Release {
      if (!syncFlag('live.socket')) return nothing;
      let held = listeners.get(topic);
      if (!held) {
        held = createWatchers();
        listeners.set(topic, held);
        if (socket.isOpen()) send({ type: 'listen', topics: [topic], id: ++lastId });
        else socket.open();
      }
      const leave = held.add(fire);
      return () => {
        leave();
        if (held.size() || listeners.get(topic) !== held) return;
        listeners.delete(topic);
        topics.unhear(topic);
        send({ type: 'unlisten', topics: [topic] });
      };
    },

    /** Has the answer of a procedure sent, now and whenever one of its topics fires. */
    socketQuery(
      { name, input, topics }: { name: string; input: unknown; topics: string[] },
      receiver: PushedQuery['receiver'],
    ): Release {
      if (!syncFlag('live.queries')) return nothing;
      const id = `q${++lastId}`;
      const request = { type: 'query', id, name, input: input ?? null, topics } as const;
      queries.set(id, { request, receiver, covered: false });
      if (socket.isOpen()) {
        send(request);
        // Somebody may be waiting for it.
        pulse.doubt();
      } else socket.open();
      return () => {
        if (!queries.delete(id)) return;
        answers.forget(id);
        send({ type: 'unquery', ids: [id] });
      };
    },

    /** Whether the live stream's word on a topic adds nothing. */
    serves: topics.serves,

    /** Something happened that the socket should have told of, too. */
    doubt: pulse.doubt,

    /** Nobody is there whom it could serve. The next one who needs it opens it again. */
    rest() {
      if (!socket.isOpen()) socket.close();
    },

    /** Another account: nothing of the former one's connection goes on. */
    resetSync(reopen: boolean) {
      seq = 0;
      epoch = undefined;
      stopRooms?.();
      stopRooms = undefined;
      socket.close();
      if (!reopen) return;
      if (groups.size) startRooms();
      if (groups.size || listeners.size || queries.size) socket.open();
    },
  };
}

const channelsOf = (groups: string[]) => groups.flatMap((group) => channelOf(group) ?? []);
