/**
 * One stream of live events, whatever number of topics it listens to.
 *
 * The topics are named by requests beside the stream, many in one. A stream that broke comes back
 * with all of its topics.
 */

import { createReleases } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import { type OpenSource, SOURCE_OPEN, type StreamSource } from '#realtime/event-source.ts';
import { askControl } from '#realtime/live-control.ts';
import {
  connectionLost,
  isRetryable,
  type LiveEvent,
  type LiveOperation,
  LiveStreamError,
  liveEvent,
} from '#realtime/live-protocol.ts';
import { connectionEnded, createLiveSource, streamClosed } from '#realtime/live-source.ts';
import { readJson } from '#realtime/read-json.ts';
import type { Fetch } from '#realtime/rpc.ts';
import type { Surroundings } from '#realtime/surroundings.ts';

type LiveStreamOptions = {
  openSource: OpenSource;
  fetch: Fetch;
  clock: Clock;
  surroundings: Surroundings;
  onError: (failure: unknown) => void;
  headers?: () => Record<string, string>;
  /** Stays open while nothing is subscribed. */
  keepOpen?: boolean;
  /** The first wait after a failure; each further one is twice as long. */
  retryDelay?: number;
};

/**
 * The id is the subscription's identity: a later wish with the same id takes the place of the
 * former one.
 */
export type Subscribe = {
  id: string;
  topic: string;
  lastEventId?: string;
  /** Without an event, something may have been missed. */
  onEvent: (event?: LiveEvent) => void;
};

export type LiveStream = {
  connectionId: string;
  /** Resolves when the backend has confirmed it. */
  subscribe(options: Subscribe): Promise<() => Promise<void>>;
  close(): void;
};

type Pending = { operation: LiveOperation; resolve: () => void; reject: (why: unknown) => void };

const MAX_RETRY_DELAY_MS = 30_000;

/**
 * `subscribe` queues operations through `ask`, `flush` sends them batch by batch, and `carryOut`
 * settles each with its result. Events come in by `receive`. `connectionId` stays the same for
 * every stream opened anew.
 */
export function connectLiveStream(url: string, options: LiveStreamOptions): LiveStream {
  const { clock, surroundings, keepOpen = false, retryDelay = 1000 } = options;
  if (!Number.isFinite(retryDelay) || retryDelay < 0) {
    throw new Error('live: retryDelay must be a non-negative finite number.');
  }
  const connectionId = crypto.randomUUID();
  // The newest wish for each id. `confirmed` is true once the backend took it on; `resubscribe`
  // asks again for those alone, since the others still try by themselves in `subscribe`.
  const subscriptions = new Map<string, Subscribe & { confirmed: boolean }>();
  const releases = createReleases();
  const pauses = new Set<() => void>();
  let pending: Pending[] = [];
  let flushing = false;
  let closed = false;

  // With 1000 the waits are 1000, 2000, 4000, 8000 and 16000 ms, then 30000 instead of 32000. A
  // `retryDelay` above the limit, such as 45000, stays the wait throughout.
  const backoff = (attempt: number) =>
    Math.min(retryDelay * 2 ** attempt, Math.max(retryDelay, MAX_RETRY_DELAY_MS));
  const report = (failure: unknown) => {
    if (!closed) options.onError(failure);
  };

  const source = createLiveSource({
    url: `${url}?connectionId=${connectionId}`,
    openSource: options.openSource,
    clock,
    backoff,
    wanted: () => keepOpen || subscriptions.size > 0,
    onOpen: resubscribe,
    onData: receive,
    onError: report,
  });

  function receive(data: string) {
    const event = readJson(liveEvent, data);
    if (!event) return report(new SyntaxError(`live: unreadable event ${data}`));
    const subscription = subscriptions.get(event.subscriptionId);
    // Drops events for an unknown id, and those of a topic that had this id before its
    // subscription was replaced.
    if (subscription?.topic !== event.topic) return;
    if (event.eventId) subscription.lastEventId = event.eventId;
    subscription.onEvent(event);
  }

  /** Puts what was confirmed on an earlier connection in front of what waits. */
  function resubscribe() {
    // An id that already waits is left out: its own operation settles what becomes of it.
    const waiting = new Set(pending.map(({ operation }) => operation.id));
    const former = [...subscriptions.values()].filter(
      ({ id, confirmed }) => confirmed && !waiting.has(id),
    );
    if (!former.length) return;
    pending.unshift(
      ...former.map((subscription) => ({
        operation: subscribeOperation(subscription),
        // Nobody awaits these: the subscription stays confirmed, and a failure is only reported.
        resolve() {},
        reject: report,
      })),
    );
    void flush();
  }

  const ask = (operation: LiveOperation) =>
    new Promise<void>((resolve, reject) => {
      if (closed) return reject(streamClosed());
      pending.push({ operation, resolve, reject });
      void flush();
    });

  async function flush() {
    // The running loop takes along whatever is added meanwhile, so requests go out one after
    // another.
    if (flushing) return;
    flushing = true;
    // What is asked in one turn goes out together.
    await null;
    while (pending.length) await flushBatch();
    flushing = false;
  }

  async function flushBatch() {
    const open = source.open();
    // Only waits here; the failure is met again in the `try` below, where it rejects the batch.
    await open.catch(() => {});
    // Taken after the wait, so that it holds what `resubscribe` put in front as the stream opened.
    const batch = pending;
    pending = [];
    // Remembered before the request, since the stream may be replaced before the answer comes.
    const known = source.current();
    try {
      await open;
      await carryOut(batch, known);
    } catch (failure) {
      for (const { reject } of batch) reject(failure);
      if (connectionLost(failure)) source.lost(known);
    }
  }

  async function carryOut(batch: Pending[], connection: StreamSource | undefined) {
    const operations = batch.map(({ operation }) => operation);
    const control = { connectionId, operations };
    const { ok, status, statusText, answer } = await askControl({ ...options, url }, control);
    if (!answer) throw new SyntaxError(`live: unreadable answer with status ${status}.`);
    if (!ok || !answer.accepted) {
      const { message = statusText, code } = answer.error ?? {};
      throw new LiveStreamError(message, { code, status });
    }

    // A copy to take results from: two operations with the same id and kind each get their own, in
    // order.
    const results = [...(answer.results ?? [])];
    for (const { operation, resolve, reject } of batch) {
      const at = results.findIndex(
        ({ id, kind }) => id === operation.id && kind === operation.kind,
      );
      const result = at < 0 ? undefined : results.splice(at, 1)[0];
      // Fails this operation alone. Without a code, a successful status isn't retried.
      if (!result?.ok) {
        const missing = `live: missing control result for ${operation.id}.`;
        const { message, code } = result?.error ?? { message: missing };
        reject(new LiveStreamError(message, { code, status }));
      } else if (operation.kind === 'subscribe' && source.current() !== connection) {
        // Taken on for a stream that has ended since: the present one may know nothing of it.
        reject(connectionEnded());
      } else resolve();
    }
  }

  /** Waits, but no longer than until the machine is back. */
  const pause = (ms: number) =>
    new Promise<void>((resolve) => {
      const end = () => {
        cancel();
        pauses.delete(end);
        resolve();
      };
      const cancel = clock.after(ms, end);
      pauses.add(end);
    });

  const endPauses = () => {
    for (const end of [...pauses]) end();
  };

  function restIfIdle() {
    if (!keepOpen && !subscriptions.size) source.rest();
  }

  // Enters the wish at once, so events can reach it before it is confirmed, then asks until it is
  // confirmed, replaced, refused for good or the stream is closed.
  async function subscribe(wish: Subscribe) {
    if (closed) throw streamClosed();
    const { id } = wish;
    const previous = subscriptions.get(id);
    // A copy: `receive` writes `lastEventId` to it, and its identity tells it from a successor
    // under the same id.
    const subscription = { ...wish, confirmed: false };
    subscriptions.set(id, subscription);
    const isCurrent = () => subscriptions.get(id) === subscription;

    for (let attempt = 0; !subscription.confirmed; attempt++) {
      try {
        await ask(subscribeOperation(subscription));
        subscription.confirmed = true;
      } catch (failure) {
        if (isCurrent() && isRetryable(failure)) {
          report(failure);
          await pause(backoff(attempt));
          // During the pause it may have been replaced, or `close` may have emptied the map.
          if (isCurrent()) continue;
        }
        if (closed) throw streamClosed();
        if (isCurrent()) {
          // Nothing was asked to end the former one, so it takes its id back.
          if (previous) subscriptions.set(id, previous);
          else subscriptions.delete(id);
          restIfIdle();
        }
        throw failure;
      }
    }
    if (closed) throw streamClosed();

    let stopped = false;
    return async () => {
      // Another one may have taken its place under the same id.
      if (stopped || !isCurrent()) return;
      // Set before the request, so that a second call meanwhile sends nothing.
      stopped = true;
      await ask({ kind: 'unsubscribe', id });
      // A new subscription may have taken the id during the request and must stay.
      if (!isCurrent()) return;
      subscriptions.delete(id);
      restIfIdle();
    };
  }

  /** The network or the person is back. */
  function wake() {
    endPauses();
    source.wake();
    // The backend may have forgotten the connection meanwhile; its answer then opens a new one.
    if (source.current()?.readyState === SOURCE_OPEN) {
      // The id is none of a subscription's own. The failure can be dropped here, as `flushBatch`
      // already acts on a lost connection.
      ask({ kind: 'unsubscribe', id: `live-probe:${connectionId}` }).catch(() => {});
    }
  }
  releases.add(surroundings.on('online', wake));
  releases.add(surroundings.on('focus', wake));

  return {
    connectionId,
    subscribe,

    close() {
      if (closed) return;
      // Set first: from here on `report` is silent and `ask` refuses.
      closed = true;
      releases.release();
      subscriptions.clear();
      source.close();
      // Comes after the map is emptied, so that waiting subscriptions find themselves no longer
      // current and end with `streamClosed`.
      endPauses();
      for (const { reject } of pending.splice(0)) reject(streamClosed());
    },
  };
}

/**
 * An empty or missing `lastEventId` is left out altogether.
 */
const subscribeOperation = ({ id, topic, lastEventId }: Subscribe): LiveOperation => ({
  kind: 'subscribe',
  id,
  topic,
  ...(lastEventId && { lastEventId }),
});
