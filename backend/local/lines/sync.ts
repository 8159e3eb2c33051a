/*
 * Keeps one window up to date over its socket. Requests pass from the socket through readJson to
 * receive, which fills three collections: watched groups, heard topics and standing queries. The
 * listener at the hub reads the same collections and sends whatever of the news concerns them.
 * Rights are checked when a group or topic is asked for, and again at each piece of news, since
 * they can be lost in between. All of this state lives as long as the connection.
 */
import type { Change, News } from '#backend/local/lines/hub.ts';
import { mayHear, mayWatch } from '#backend/local/lines/listeners.ts';
import { hold, type Visitor } from '#backend/local/lines/socket.ts';
import { messageRecord } from '#backend/local/messages/message-records.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ProcedureRunner } from '#backend/local/routers/procedures.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { audiencesOf, sees } from '#backend/local/shared/rights.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { liveTopics, pushable } from '#realtime/live-topics.ts';
import { readJson } from '#realtime/read-json.ts';
import { createSentAnswers } from '#realtime/sent-answers.ts';
import { createSentParts } from '#realtime/sent-parts.ts';
import {
  type SyncChange,
  type SyncFrame,
  type SyncRequest,
  syncRequest,
} from '#realtime/sync-protocol.ts';

/**
 * The topics are worked out once, when the query comes in, and decide which news makes it run
 * again.
 */
type Query = { name: string; input: unknown; topics: string[] };

/** Tells one window what changed in what it watches. */
export function serveSync(backend: Backend, procedures: ProcedureRunner, visitor: Visitor) {
  const { tables, hub } = backend;
  const { socket, me } = visitor;
  const send = hold<SyncFrame>(backend, 'sync', visitor);
  const groups = new Set<string>();
  const heard = new Set<string>();
  const queries = new Map<string, Query>();

  const sent = createSentParts();
  const answers = createSentAnswers();

  // An empty list stands for nothing to tell, and flatMap makes it vanish. Of three changes, one
  // in a group that isn't watched and one refused by syncChange, a single one is left.
  const told = (changes: readonly Change[]) =>
    changes.flatMap((change) => (groups.has(change.group) ? tell(change) : []));

  function tell(change: Change): SyncChange | [] {
    const news = syncChange(backend, me, change);
    // Looking for 'table' tells a change from the empty list. A removed message has no doc, so
    // there is nothing to shorten and it goes out as it is.
    if (!('table' in news) || news.table !== 'messages' || !news.doc) return news;
    return { ...news, doc: sent.shorten(news.doc) };
  }

  function receive(request: SyncRequest) {
    switch (request.type) {
      case 'watch': {
        const allowed = request.groups.filter((group) => mayWatch(tables, me, group));
        for (const group of allowed) groups.add(group);
        const { after } = request;
        // Without a position the window starts afresh and has missed nothing. If the hub gives
        // undefined for the position, the changes stay empty and `more` is set, so the window
        // knows that this isn't the whole story.
        const missed = after === undefined ? [] : hub.since(after);
        // Only the groups of this request catch up. A window that already watches A and now adds B
        // with a position gets what it missed in B, as news of A has been reaching it all along.
        const changes = told((missed ?? []).filter(({ group }) => allowed.includes(group)));
        const more = missed ? undefined : true;
        // Nothing is awaited between reading what was missed and the position sent here, so no
        // other event can put a change between the two.
        send({ type: 'watching', groups: allowed, ...hub.position(), more, changes });
        break;
      }
      case 'unwatch':
        for (const group of request.groups) groups.delete(group);
        break;
      case 'listen': {
        const allowed = request.topics.filter((topic) => mayHear(tables, me, topic));
        for (const topic of allowed) heard.add(topic);
        send({ type: 'listening', topics: allowed });
        break;
      }
      case 'unlisten':
        for (const topic of request.topics) heard.delete(topic);
        break;
      case 'query': {
        const { id, name } = request;
        // JSON has no undefined, so null counts as no input.
        const input = request.input ?? undefined;
        // Whatever changes something is not for asking again and again.
        if (!pushable(name) || !procedures.answersNow(name, input)) {
          // A result without a value says that there is no answer to be had this way.
          send({ type: 'result', id });
          break;
        }
        const query = { name, input, topics: topicsOf(backend, me, name, input) };
        // Kept before it is answered, so a query that fails now is tried again when one of its
        // topics changes. The same id asked again replaces the former query.
        queries.set(id, query);
        answer(id, query);
        break;
      }
      case 'unquery':
        for (const id of request.ids) {
          queries.delete(id);
          answers.forget(id);
        }
    }
  }

  function answer(id: string, { name, input }: Query) {
    let value: unknown;
    try {
      // The account is read anew, as it may have changed since the window connected. An answer of
      // undefined becomes null, which leaves undefined below to mean that there is nothing new to
      // send.
      value = procedures.run(tables.accounts.get(me._id), name, input) ?? null;
    } catch {
      // Asked for over HTTP it says what is wrong.
      answers.forget(id);
      return send({ type: 'result', id });
    }
    const news = answers.shorten(id, value);
    if (news !== undefined) send({ type: 'result', id, value: news });
  }

  const leave = hub.listen(({ topics, changes }: News) => {
    // Rights come before changes: told looks at the groups, so a group has to be out of them
    // before this same news is handed on.
    const lost = [...groups].filter((group) => !mayWatch(tables, me, group));
    for (const group of lost) groups.delete(group);
    if (lost.length) send({ type: 'removed', removed: lost });

    const unheard = [...heard].filter((topic) => !mayHear(tables, me, topic));
    for (const topic of unheard) heard.delete(topic);
    if (unheard.length) send({ type: 'unheard', topics: unheard });

    const news = told(changes);
    // The position is that of the last change in the news, even if this person isn't told of it.
    // With 7, 8 and 9, of which only 7 is told, it is 9.
    if (news.length) send({ type: 'changes', seq: changes.at(-1)?.seq ?? 0, changes: news });
    const fired = [...topics].filter((topic) => heard.has(topic));
    if (fired.length) send({ type: 'topics', topics: fired });
    // Who may no longer hear of something is refused it, and doesn't go on with what was sent last.
    const isOld = (topic: string) =>
      unheard.includes(topic) || (topics.has(topic) && mayHear(tables, me, topic));
    // A query runs once for each piece of news, however many of its topics are in it. It needs no
    // listening to those topics.
    for (const [id, query] of queries) if (query.topics.some(isOld)) answer(id, query);
  });

  socket.on('message', (data) => {
    const request = readJson(syncRequest, String(data));
    if (request) receive(request);
  });
  // Without this the hub would go on calling the listener for a window that is gone.
  socket.on('close', leave);
}

/** What makes this person's answer out of date. */
function topicsOf({ tables }: Backend, me: Account, name: string, input: unknown): string[] {
  const audiences = audiencesOf(tables, me);
  const ids = { profile: me._id, auth: me.auth_id, name: me.name, audiences };
  return liveTopics(name, input, ids);
}

/** A change as this person is told it, or nothing. */
function syncChange(
  { tables, typing }: Backend,
  me: Account,
  { table, group, id }: Change,
): SyncChange | [] {
  if (table === 'messages') {
    // A message that is gone or removed is still told, but without a doc. Whether the person may
    // see its channel was settled by the groups.
    const message = tables.messages.get(id);
    const doc = message && !message.removed_at ? messageRecord(tables, message, me._id) : undefined;
    return { table, group, id, doc };
  }
  if (table === 'typing') {
    if (id === me._id) return [];
    // The group 'channel:abc' gives 'abc'. Somebody who has stopped typing has no time there, and
    // is told without a doc.
    const until = typing.in(group.slice('channel:'.length)).get(id);
    const doc = until === undefined ? undefined : { id, name: authorName(tables, id), until };
    return { table, group, id, doc };
  }
  // Of other tables only the id goes out, so the window learns that something changed but not
  // what.
  return sees(tables, me._id, id) ? { table, group, id, doc: { id } } : [];
}
