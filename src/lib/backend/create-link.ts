import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { Clock } from '#realtime/clock.ts';
import type { OpenSource } from '#realtime/event-source.ts';
import type { OpenSocket } from '#realtime/kept-socket.ts';
import { liveTopics, pushable } from '#realtime/live-topics.ts';
import { createLiveTransport } from '#realtime/live-transport.ts';
import { noticeSleep } from '#realtime/notice-sleep.ts';
import type { Push } from '#realtime/query-entry.ts';
import { createQueryStore } from '#realtime/query-store.ts';
import { createClient, createRpc, type Fetch } from '#realtime/rpc.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import { type AccountBridge, createAccount } from '#src/lib/backend/account.ts';
import { createAccountCalls } from '#src/lib/backend/account-calls.ts';
import { createAddress } from '#src/lib/backend/address.ts';
import { onlyOnce } from '#src/lib/backend/only-once.ts';
import { createRequest } from '#src/lib/backend/request.ts';
import { createSession, NOBODY } from '#src/lib/backend/session.ts';
import { connectGuarded, type WatchStream } from '#src/lib/live-guard/connect-guarded.ts';
import { createStreamStatus } from '#src/lib/live-guard/stream-status.ts';
import { createChatSync } from '#src/sync/chat-sync.ts';
import type { SyncFlag } from '#src/sync/sync-flags.ts';

/** What lies outside the link. Tests bring their own. */
export type Platform = {
  fetch: Fetch;
  openSource: OpenSource;
  openSocket: OpenSocket;
  clock: Clock;
  surroundings: Surroundings;
  syncFlag: (name: SyncFlag) => boolean;
  /** Where it is noted what went wrong with live events. Nobody has to do anything. */
  log: (message: string, failure: unknown) => void;
};

/** Everything between one page and the backend. */
export function createLink(platform: Platform) {
  const { openSource, openSocket, syncFlag } = platform;
  const { clock, surroundings } = noticeSleep(platform.surroundings, platform.clock);
  const releases = createReleases();
  const address = createAddress();
  const fetch: Fetch = async (url, options) => {
    const response = await platform.fetch(url, options);
    if (response.status === 401) session.doubt();
    // Something gets through again, but a stream that was opened in between may wait for ever.
    if (streamStatus.down()) guard?.suspect();
    return response;
  };
  const request = createRequest(fetch, address, clock);
  const client = createClient('', { fetch: request });
  const rpc = createRpc({ fetch: onlyOnce(request) });
  const streamStatus = createStreamStatus(clock);
  const accountChanges = createWatchers();
  let bridge: AccountBridge | undefined;
  let watchStream: WatchStream | undefined;

  let reported: unknown;
  function report(failure: unknown, topic = 'stream') {
    const forbidden = failure instanceof Error && failure.message === 'Forbidden';
    // One outage ends what was asked for every topic.
    if (forbidden || failure === reported) return;
    reported = failure;
    // The console would keep an event, and with it a stream that has ended.
    platform.log(`[live] ${topic}`, failure instanceof Error ? failure : 'broke off');
  }

  let guard: ReturnType<typeof connectGuarded> | undefined;
  const stream = createLiveTransport((onOpen) => {
    const url = () => address.backendUrl('/live');
    const parts = { url, openSource, fetch, clock, surroundings, status: streamStatus };
    guard = connectGuarded({
      ...parts,
      watchStream: async (connectionId) => watchStream?.(connectionId),
      onOpen,
      onError: report,
    });
    releases.add(guard.close);
    releases.add(surroundings.on('online', guard.renew));
    return guard;
  });

  const session = createSession({
    rpc,
    fetch,
    address,
    clock,
    surroundings,
    signedIn: () => accountBridge().signedIn(),
    onSwitch(to) {
      const isSomebody = to !== NOBODY;
      if (!isSomebody) guard?.rest();
      // Screens that still show the former account are about to close.
      live.forget({ anew: isSomebody });
      sync.resetSync(isSomebody);
      // What the page opened before it knew the account was already the account's.
      if (session.signedOut() === undefined) return;
      if (isSomebody) guard?.renew();
      accountChanges.notify();
    },
    onReturn: surroundings.wake,
  });
  releases.add(
    session.subscribe(() => {
      if (!session.signedOut()) return;
      guard?.rest();
      sync.rest();
    }),
  );

  const live = createQueryStore({
    client,
    transport: {
      subscribe: listen,
      onReconnect: stream.onReconnect,
      isDown: () => !surroundings.online() || streamStatus.doubtful(),
    },
    topics: topicsOf,
    push: (name, input) => (pushable(name) ? (to) => pushTo(name, input, to) : undefined),
    clock,
    surroundings,
  });
  const sync = createChatSync({
    live,
    openSocket,
    address,
    clock,
    surroundings,
    syncFlag,
    onDead: () => guard?.renew(),
    onSignedOut: session.doubt,
  });
  releases.add(() => sync.resetSync(false));

  function topicsOf(name: string, input: unknown) {
    return liveTopics(name, input, session.ids());
  }

  function pushTo(name: string, input: unknown, receiver: Parameters<Push>[0]) {
    return sync.socketQuery({ name, input, topics: topicsOf(name, input) }, receiver);
  }

  /** Hears a topic over the stream and the sync socket, and tells it once. */
  function listen(topic: string, onEvent: () => void): Release {
    const { add, release } = createReleases();
    add(sync.listenTopic(topic, onEvent));
    const hear = () => {
      sync.doubt();
      if (!sync.serves(topic)) onEvent();
    };
    add(
      stream.subscribe(topic, hear, (failure) => {
        release();
        report(failure, topic);
      }),
    );
    return release;
  }

  function accountBridge() {
    if (!bridge) throw new Error("The page isn't connected to the backend yet");
    return bridge;
  }

  const { reauth } = session;
  const account = createAccount({
    bridge: accountBridge,
    clock,
    reauth,
    onSignedOut: () => streamStatus.setStreamDown(false),
  });

  return {
    live,
    rpc,
    session,
    streamStatus,
    sync,
    account: { ...account, ...createAccountCalls({ fetch, address, reauth }) },
    backendUrl: address.backendUrl,

    /** Called once, when the page starts. */
    connect(url: string, nextBridge: AccountBridge, nextWatch?: WatchStream) {
      address.use(url);
      bridge = nextBridge;
      watchStream = nextWatch;
      streamStatus.setStreamDown(false);
      void reauth();
    },

    /** What a socket of its own needs, such as that of a card's text. */
    sockets: {
      openSocket,
      socketUrl: address.socketUrl,
      clock,
      surroundings,
      onAccountChange: accountChanges.add,
    },

    close: releases.release,
  };
}
