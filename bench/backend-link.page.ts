/*
 * Measures the client's link to the backend in three ways: the time to merge a frame of changes
 * into a long page, the rows that get a new object after an equal answer, and the event streams
 * that many watched queries open. Each starts from `openPage`, which wires a real link to fake
 * sockets, sources and fetch, and waits until the message page has loaded. The figures run one
 * after another, each on pages of its own.
 */
import { type Figure, timePrepared } from '#bench/figure.ts';
import { systemClock } from '#realtime/clock.ts';
import { browserSurroundings } from '#realtime/surroundings.ts';
import { settle } from '#realtime/testing/fake-clock.ts';
import { createFakeLiveBackend } from '#realtime/testing/fake-live-backend.ts';
import { createFakeSockets } from '#realtime/testing/fake-socket.ts';
import { messageRecord } from '#src/chat/testing/records.ts';
import { createLink } from '#src/lib/backend/create-link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

const ROUNDS = 21;
const channelId = 'general';

/**
 * The id and the time both come from the position, so ranges that overlap give the same ids:
 * `written(500, 2_000)` makes m2000 to m2499, which a page of 5,000 already has.
 */
const written = (count: number, from = 0, text = 'Message') =>
  Array.from({ length: count }, (_, index) =>
    messageRecord(`m${from + index}`, { text, created_at: from + index }),
  );

/** A page that shows 5,000 messages, with the backend at its elbow. */
async function openPage() {
  const page = { messages: written(5_000), latest: true, done: true, unreadFrom: null };
  // One text for every `messages.list` request: reading it again gives equal messages, but new
  // objects.
  const answer = JSON.stringify({ data: page });
  const { opened, openSocket } = createFakeSockets();
  const { openSource, sources, fetch: control } = createFakeLiveBackend();
  const { connect, live, sync } = createLink({
    async fetch(url, options) {
      // Live requests go to the fake that also owns the sources; whatever else isn't
      // `messages.list` gets an empty list.
      if (url.endsWith('/live')) return control(url, options);
      return new Response(url.endsWith('messages.list') ? answer : '{"data":[]}');
    },
    openSource,
    openSocket,
    clock: systemClock,
    surroundings: browserSurroundings,
    syncFlag: () => true,
    log: () => {},
  });
  // `signedIn` never settles here, so whatever waits for it stays waiting.
  connect('http://home.test', { ...signedInBridge, signedIn: () => new Promise(() => {}) });

  const query = live.query('messages.list', { channelId, limit: 5_000 });
  query.subscribe(() => {});
  sync.watchChannel(channelId);
  // Read after `watchChannel`. If no socket has been opened by then, this is undefined and the
  // `?.` calls on it do nothing.
  const [socket] = opened;
  socket?.open();
  // Without this wait, callers could start before the 5,000 messages are there to merge into or
  // compare with.
  while (query.getSnapshot().fetching) await settle();
  return { live, query, socket, sources };
}

async function mergeRecords(): Promise<Figure> {
  // Half of the records replace messages of the page, m2000 to m2499, and half are new, m5000 to
  // m5499, so 5,500 messages should result.
  const docs = [...written(500, 2_000, 'Edited'), ...written(500, 5_000, 'New')];
  const group = `channel:${channelId}`;
  const changes = docs.map((doc) => ({ table: 'messages', group, id: doc.id, doc }));
  const data = JSON.stringify({ type: 'changes', seq: 1, changes });

  return {
    name: 'merge 1,000 records into a page of 5,000 messages',
    unit: 'ms',
    ours: await timePrepared(ROUNDS, async () => {
      // A new page for each round: its 500 new messages are still missing, and the frame with
      // `seq` 1 is the first it gets.
      const { socket } = await openPage();
      return () => socket?.onmessage?.({ data });
    }),
    bare: await timePrepared(ROUNDS, () => {
      const page = written(5_000);
      return () => {
        // Parsed inside the returned function, because the link is handed text as well.
        const frame: { changes: typeof changes } = JSON.parse(data);
        const all = [...page, ...frame.changes.map(({ doc }) => doc)];
        // A later entry with the same id takes the earlier one's place, so the edited text wins
        // over the page's.
        const byId = new Map(all.map((message) => [message.id, message]));
        return [...byId.values()].sort((a, b) => a.created_at - b.created_at);
      };
    }),
  };
}

async function askAgain(): Promise<Figure> {
  const { query } = await openPage();
  const messages = () => query.getSnapshot().data?.messages ?? [];
  const before = messages();
  await query.refetch();
  // Compares objects, not contents, place by place: 0 means that each message kept its object,
  // 5,000 that none did.
  const changed = messages().filter((message, index) => message !== before[index]).length;
  return {
    name: 'rows to draw again after an equal answer',
    unit: 'count',
    ours: changed,
    bare: 5_000,
  };
}

async function watchMany(): Promise<Figure> {
  const { live, sources } = await openPage();
  for (let channel = 0; channel < 300; channel++) {
    // Each has another channel, so these are 300 different queries, none of which can share
    // another's answer.
    live.query('messages.typers', { channelId: `c${channel}` }).subscribe(() => {});
  }
  await settle();
  // Counted since the link was made, so a source that `openPage` caused is in the number too.
  return { name: 'event streams for 300 watched answers', unit: 'count', ours: sources.length };
}

export default async function backendLink(): Promise<Figure[]> {
  return [await mergeRecords(), await askAgain(), await watchMany()];
}
