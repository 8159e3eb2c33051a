/*
 * Checks what `activityOf` gives away for each kind of place. The table pairs where the person is
 * with the whole activity expected, and a single server with one open and one private channel
 * serves nearly all rows. Since the comparison is with the whole object, a channel name or server
 * id that slips out fails the row.
 */
import { expect, test } from 'vitest';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { activityOf } from '#src/activity/discord-place.ts';

/**
 * A public text channel unless `more` says otherwise; its fields come last and so win.
 */
const channel = (more: Partial<ChannelRecord>): ChannelRecord => ({
  _id: 'c1',
  server_id: 's1',
  name: 'owls',
  type: 'text',
  topic: '',
  category: '',
  private: false,
  viewers: [],
  mark: null,
  slow_seconds: 0,
  tags: [],
  ...more,
});

const owls = channel({});
const secret = channel({ _id: 'c2', private: true });
/**
 * Both channels are in the list because a call names its channel by id alone, and whether that one
 * is private is looked up here.
 */
const server = {
  server: {
    _id: 's1',
    name: 'Birds',
    owner_id: 'u1',
    kind: 'community' as const,
    kind_ends_at: null,
    visibility: 'private' as const,
    transfer: null,
    icon: 'https://x/i.png',
    banner: null,
    mark: null,
    closed: false,
  },
  channels: [owls, secret],
};
/**
 * What may be told even of a private channel: the server's name and icon.
 */
const place = { server: 'Birds', icon: 'https://x/i.png' };
/**
 * The channel's name is "owls" whatever the id, so the row for the private call `c2` does carry a
 * name that has to be held back. Without a `serverId` it is a direct call.
 */
const callIn = (channelId: string, serverId?: string) => ({
  serverId,
  serverName: 'Birds',
  channelId,
  channelName: 'owls',
});

// The rows also fix the order of precedence: a call wins over an open direct message, and that
// over the open server. For the call in `s9`, which isn't the open server, neither icon nor
// privacy can be looked up, so the server's name is all that is told.
test.each([
  [
    'a channel',
    { server, channel: owls, dm: false },
    { kind: 'text', ...place, channel: 'owls', serverId: 's1' },
  ],
  ['a private channel', { server, channel: secret, dm: false }, { kind: 'text', ...place }],
  [
    'a project',
    { server, channel: channel({ bot_project: true, private: true }), dm: false },
    { kind: 'project', ...place },
  ],
  ['a server alone', { server, dm: false }, { kind: 'text', ...place }],
  ['a direct message', { server, dm: true }, { kind: 'dm' }],
  ['nowhere', { dm: false }, { kind: 'home' }],
  [
    'a call, seen from a direct message',
    { server, dm: true, call: callIn('c1', 's1') },
    { kind: 'voice', ...place, channel: 'owls', serverId: 's1' },
  ],
  ['a private call', { server, dm: false, call: callIn('c2', 's1') }, { kind: 'voice', ...place }],
  [
    'a call elsewhere',
    { server, dm: false, call: callIn('c9', 's9') },
    { kind: 'voice', server: 'Birds' },
  ],
  ['a direct call', { server, dm: false, call: callIn('d1') }, { kind: 'dm' }],
] as const)('%s shows no more than others may see', (_, here, activity) => {
  expect(activityOf(here)).toEqual(activity);
});
