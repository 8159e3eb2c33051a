/*
 * Tests followPlace by plain values: a memory and a place go in, and the next memory, an address
 * and a notice come out. The table starts from NO_MEMORY and looks at the address alone. The tests
 * after it pass the memory of one step into the next, since a loss shows only against what was
 * open before. The last test is about remembering a place per person.
 */
import { expect, test } from 'vitest';
import type { ChannelRecord } from '#backend/records/channel.ts';
import type { ServerRecord } from '#backend/records/server.ts';
import { followPlace, NO_MEMORY } from '#src/workspace/keep-place.ts';
import { lastPlace, rememberPlace } from '#src/workspace/last-place.ts';
import type { OpenServer, Place } from '#src/workspace/place-store.ts';

const servers = ['s1', 's2'].map((_id) => ({ _id, name: `Server ${_id}` }) as ServerRecord);

/**
 * The order matters: the forum stands first, yet talk is where people are expected to land.
 */
const channels = [
  { _id: 'forum', name: 'ideas', type: 'forum' },
  { _id: 'talk', name: 'talk', type: 'text' },
  { _id: 'bench', name: 'bench', type: 'voice' },
] as ChannelRecord[];

/** The first server, loaded, at a channel. */
function at(cid?: string, more: Partial<Place> = {}): Place {
  const server = { ...servers[0], channels } as OpenServer;
  // A voice channel leaves this undefined although cid is set, so for followPlace at('bench') is
  // like an id that isn't in the list.
  const channel = channels.find(({ _id, type }) => _id === cid && type !== 'voice');
  return {
    sid: 's1',
    cid,
    servers,
    server,
    channel,
    gone: false,
    arriving: false,
    failed: false,
    ...more,
  };
}

/**
 * A text channel by its type, so only bot_project tells it from talk; placed first, it has to be
 * passed over.
 */
const project = { _id: 'p', name: 'Roof', type: 'text', bot_project: true } as ChannelRecord;

const nowhere = (more: Partial<Place> = {}): Place => ({
  gone: false,
  arriving: false,
  failed: false,
  servers,
  ...more,
});

/**
 * The address still names s1, which is how lossOf can tell that the remembered server is the one
 * that went.
 */
const gone = at('talk', { server: undefined, channel: undefined, gone: true });

// An undefined address means staying: either the place is fine or it can't be judged yet. So an
// empty list of servers leads to the direct messages, while one that is still loading leads
// nowhere.
test.each<[string, Place, string | undefined]>([
  ['no address', nowhere(), '/channels/s1'],
  ['no server at all', nowhere({ servers: [] }), '/channels/dms'],
  ['servers that are still loading', nowhere({ servers: undefined }), undefined],
  ['a server without a channel', at(), '/channels/s1/talk'],
  ['a server that is still loading', at('talk', { server: undefined }), undefined],
  ['a voice channel', at('bench'), '/channels/s1/talk'],
  ['a channel that nobody knows', at('new'), '/channels/s1/talk'],
  ['a channel that was just made', at('new', { arriving: true }), undefined],
  [
    'a server whose projects come first',
    at(undefined, { server: { ...servers[0], channels: [project, ...channels] } as OpenServer }),
    '/channels/s1/talk',
  ],
  ['the board of cards', at('cards'), undefined],
  ['a server that is gone', gone, '/'],
])('%s leads on as it should', (_, place, go) => {
  expect(followPlace(NO_MEMORY, place).go).toBe(go);
});

test('who is removed from a server is told so, and lands on the next one', () => {
  // The memory now holds s1 and talk. The next step adds s1 to the unavailable ones, so the search
  // for a first server skips it and finds s2.
  const before = followPlace(NO_MEMORY, at('talk')).memory;
  const lost = followPlace(before, gone);
  expect(lost).toMatchObject({ tell: "You're no longer in Server s1", go: '/' });
  // The list of servers is a moment behind.
  expect(followPlace(lost.memory, nowhere())).toMatchObject({ go: '/channels/s2' });
  // Nobody is left with nothing on screen.
  const onlyOne = nowhere({ servers: servers.slice(0, 1) });
  // The only server listed is an unavailable one, which leaves the direct messages.
  expect(followPlace(lost.memory, onlyOne)).toMatchObject({ go: '/channels/dms' });
  // Whoever is let in again finds it open again.
  const later = followPlace(lost.memory, nowhere({ servers: servers.slice(1) })).memory;
  // The list without s1 has removed it from the unavailable ones, so it comes first again.
  expect(followPlace(later, nowhere()).go).toBe('/channels/s1');
});

test('a channel that vanishes is named once, and not at all by who deleted it', () => {
  const before = followPlace(NO_MEMORY, at('talk')).memory;
  const without = at('talk', { channel: undefined });
  // Reporting the loss also clears what was remembered, so the same place gives no second notice.
  const lost = followPlace(before, without);
  expect(lost.tell).toBe('#talk is gone: it was deleted or made private');
  expect(followPlace(lost.memory, without).tell).toBeUndefined();

  // The id in quiet equals the lost one, which holds the notice back. It is used up by that, and
  // the next loss is told again.
  const own = followPlace({ ...before, quiet: 'talk' }, without);
  expect(own.tell).toBeUndefined();
  expect(own.memory.quiet).toBeUndefined();
});

test('whoever comes back is where they were, and not where somebody else was', () => {
  rememberPlace('ann', '/channels/s1/talk');
  expect(['ann', 'bob'].map(lastPlace)).toEqual(['/channels/s1/talk', undefined]);
});
