/*
 * Opens event streams and keeps the topics that each one listens to. A GET registers a connection
 * under the id its window chose; POSTs with that id then add or remove topics. When the hub tells
 * its news, each connection goes through its own subscriptions and writes one event for each that
 * fired and may still be heard. The map of connections joins the two requests, so the stream has
 * to be open before topics can be named.
 */
import type { ServerResponse } from 'node:http';
import { mayHear } from '#backend/local/lines/listeners.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { signedOut } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { type Answer, json, readInput, type Visit } from '#backend/local/web/answer.ts';
import {
  type LiveControlAnswer,
  type LiveEvent,
  type LiveOperation,
  liveControl,
} from '#realtime/live-protocol.ts';

/** What a window listens to: topics by the ids of its subscriptions. */
type Connection = { person_id: string; topics: Map<string, string> };

/** The live stream: tells each window which of its topics fired. */
export function createLive(backend: Backend) {
  const connections = new Map<string, Connection>();

  function tell(response: ServerResponse, me: Account, session: string, id: string) {
    // Once set, writes are dropped while the response itself stays open.
    let silent = false;
    const write = (text: string) => {
      if (!silent) response.write(text);
    };
    const connection: Connection = { person_id: me._id, topics: new Map() };
    connections.set(id, connection);

    const leave = backend.hub.listen(({ topics }) => {
      for (const [subscriptionId, topic] of connection.topics) {
        // Asked again at each firing, not just on subscribing, as rights may have been lost in
        // between.
        if (topics.has(topic) && mayHear(backend.tables, me, topic)) {
          write(`data: ${JSON.stringify({ subscriptionId, topic } satisfies LiveEvent)}\n\n`);
        }
      }
    });
    const forget = backend.lines.add({
      kind: 'live',
      session,
      // This leads to the response's `close` event, whose handler below does the clearing up.
      close: () => response.destroy(),
      silence: () => {
        silent = true;
      },
    });
    response.on('close', () => {
      leave();
      forget();
      // A window may have opened a new stream under the same id before the old one closed. Without
      // the comparison, the old one's end would remove its successor.
      if (connections.get(id) === connection) connections.delete(id);
    });
    // The browser counts the stream as open once something arrives.
    write(':\n\n');
  }

  return {
    /** Answers the GET that opens a stream. */
    open({ me, session, url }: Visit): Answer {
      const id = url.searchParams.get('connectionId');
      if (!me || !session || !id) throw signedOut();
      return {
        status: 200,
        headers: { 'content-type': 'text/event-stream', 'cache-control': 'no-store' },
        stream: (response) => tell(response, me, session, id),
      };
    },

    /** Answers the POST that names a connection's topics. */
    async control({ me, request }: Visit): Promise<Answer> {
      if (!me) throw signedOut();
      const control = liveControl.safeParse(await readInput(request)).data;
      const connection = control && connections.get(control.connectionId);
      // A body that doesn't parse, an unknown id and somebody else's connection all get the same
      // answer, which doesn't reveal that the id is in use.
      if (!control || connection?.person_id !== me._id) {
        const error = { code: 'CONNECTION_NOT_FOUND', message: 'No such connection' };
        return json({ accepted: false, error } satisfies LiveControlAnswer, 404);
      }
      // The results keep the order of the operations, and one that is forbidden doesn't stop the
      // rest.
      const results = control.operations.map((operation) =>
        carryOut(backend, me, connection, operation),
      );
      return json({ accepted: true, results } satisfies LiveControlAnswer);
    },

    /** The streams stay open, but nobody knows any more whose they are. */
    forget() {
      // The hub's listeners hold on to these maps, so taking the connections out of the list alone
      // wouldn't end the events.
      for (const { topics } of connections.values()) topics.clear();
      connections.clear();
    },
  };
}

/**
 * Subscribing under an id already in use replaces its topic, and ending an unknown subscription
 * counts as done. A refused topic leaves an earlier one under that id as it was.
 */
function carryOut(
  { tables }: Backend,
  me: Account,
  { topics }: Connection,
  operation: LiveOperation,
) {
  const { id, kind } = operation;
  if (operation.kind === 'unsubscribe') {
    topics.delete(id);
  } else if (mayHear(tables, me, operation.topic)) {
    topics.set(id, operation.topic);
  } else {
    return { id, kind, ok: false, error: { code: 'FORBIDDEN', message: 'Forbidden' } };
  }
  return { id, kind, ok: true };
}
