/**
 * Which live topics stand behind which answer: the backend fires them, the client then asks again.
 *
 * A topic reads `<kind>:<id>` or `<kind>:<scope>:<id>`.
 */

/** The signed-in person's ids. */
export type SessionIds = {
  profile: string;
  /** The id of the account that is signed in. */
  auth: string;
  name: string;
  /** Everything the person is addressed as when a project waits for somebody. */
  audiences: string[];
};

type Fields = Record<string, unknown>;
type Topics = (input: Fields, ids: SessionIds) => string[];

const ownMembership: Topics = (_, { profile }) => [`members:user:${profile}`];
const ownReads: Topics = (_, { profile }) => [`reads:user:${profile}`];
const ownPrefs: Topics = (_, { profile }) => [`prefs:user:${profile}`];
const ownDms: Topics = (_, { profile }) => [`dms:user:${profile}`];
const ownBots: Topics = (_, { profile }) => [`bots:user:${profile}`];
const online: Topics = () => ['presence:online'];
const threadsBelow: Topics = ({ channelId }) => [`threads:parent:${channelId}`];
const project: Topics = ({ groupId }) => [`project:channel:${groupId}`];

const TOPICS = new Map<string, Topics>([
  ['users.current', (_, { auth }) => [`users:${auth}`]],
  ['users.blocked', ownPrefs],
  ['servers.list', (_, { profile }) => [`members:user:${profile}`, `servers:${profile}`]],
  [
    'servers.get',
    ({ serverId }, { profile }) => [
      `members:server:${serverId}`,
      `channels:server:${serverId}`,
      `servers:${profile}`,
      `grants:server:${serverId}`,
    ],
  ],
  ['servers.channels', ownMembership],
  ['invites.list', ({ serverId }) => [`invites:server:${serverId}`]],
  ['members.auditLog', ({ serverId }) => [`audit:server:${serverId}`]],
  ['members.permissions', ({ serverId }) => [`grants:server:${serverId}`]],
  [
    'members.botAccess',
    ({ serverId, botId }) => [
      `members:server:${serverId}`,
      `grants:server:${serverId}`,
      `grants:user:${botId}`,
    ],
  ],
  ['servers.emailDomains', ({ serverId }) => [`members:server:${serverId}`]],
  ['members.bans', ({ serverId }) => [`members:server:${serverId}`]],
  ['emoji.list', ({ serverId }) => [`emoji:server:${serverId}`]],
  ['reports.list', ({ serverId }) => [`reports:server:${serverId}`]],
  [
    'messages.list',
    ({ channelId }) => [`messages:channel:${channelId}`, `threads:parent:${channelId}`],
  ],
  ['messages.typers', ({ channelId }) => [`typing:channel:${channelId}`]],
  ['pins.list', ({ channelId }) => [`pins:channel:${channelId}`]],
  ['threads.get', ({ threadId }) => [`threads:${threadId}`]],
  ['threads.list', threadsBelow],
  ['threads.forum', threadsBelow],
  ['dms.list', ownDms],
  ['dms.people', ownDms],
  ['unread.list', ownReads],
  ['unread.notices', ownReads],
  ['inbox.mentionsOfMe', (_, { profile }) => [`mentions:user:${profile}`]],
  // Nobody goes on reading what was found in a channel that they may no longer see.
  [
    'search.messages',
    ({ room }) => (String(room).startsWith('dm:') ? [] : [`channels:server:${room}`]),
  ],
  ['notifications.prefs', ownPrefs],
  ['presence.room', online],
  ['presence.friends', online],
  ['voice.mine', ownMembership],
  ['voice.rings', ownDms],
  ['voice.roster', ({ serverId }) => [`voice:server:${serverId}`, `members:server:${serverId}`]],
  ['voice.dm', ({ dmId }, { profile }) => [`voice:dm:${dmId}`, `dms:user:${profile}`]],
  [
    'voice.sfuTracks',
    ({ channelId, serverId }, { profile }) => {
      const conversation = /^dm:(.*)/s.exec(String(channelId))?.[1];
      // Whoever is sent away hears of it by their own topic alone.
      return conversation === undefined
        ? [`voice:server:${serverId}`, `members:user:${profile}`]
        : [`voice:dm:${conversation}`, `dms:user:${profile}`];
    },
  ],
  // Whoever may no longer decide about a server's wallet reads at once that they pay for nothing there.
  [
    'wallet.status',
    ({ walletId }) => (String(walletId).startsWith('server:') ? [`members:${walletId}`] : []),
  ],
  ['keys.status', (_, { profile }) => [`keys:user:${profile}`]],
  ['bots.list', ({ room }) => [`bots:room:${room}`]],
  ['bots.mine', ownBots],
  ['bots.reachable', ownBots],
  ['bots.modelPreferences', ownPrefs],
  ['bots.activity', ({ key }) => [`bots:key:${key}`, `messages:author:${key}`]],
  ['bots.memories', ({ key }) => [`memories:bot:${key}`]],
  ['bots.files', ({ key }) => [`bots:key:${key}`]],
  ['bots.routines', ({ key }) => [`bots:key:${key}`]],
  ['bots.lentScreens', ownPrefs],
  ['bots.screenCalls', (_, { profile }) => [`screen:user:${profile}`]],
  ['environments.attached', ({ target }) => [`environments:target:${target}`]],
  [
    'environments.list',
    ({ serverId }, { profile }) => [
      `environments:user:${profile}`,
      ...(serverId ? [`environments:server:${serverId}`, `grants:server:${serverId}`] : []),
    ],
  ],
  [
    'connectors.list',
    ({ environmentId, serverId }) => [
      `environments:${environmentId}`,
      ...(serverId ? [`environments:server:${serverId}`, `grants:server:${serverId}`] : []),
    ],
  ],
  ['groups.schedules', project],
  ['projects.get', project],
  // A project that is deleted or closed takes its cards along.
  [
    'projects.board',
    ({ serverId }, { profile }) => [`cards:user:${profile}`, `channels:server:${serverId}`],
  ],
  ['projects.files', project],
  ['projects.fileTypes', project],
  ['projects.attention', (_, { audiences }) => audiences.map((one) => `attention:${one}`)],
]);

/** Answers that the backend can send by itself whenever one of their topics fires. */
const PUSHABLE = new Set([
  'users.current',
  'servers.list',
  'servers.get',
  'servers.channels',
  'pins.list',
  'threads.list',
  'threads.forum',
  'dms.list',
  'dms.people',
  'unread.list',
  'unread.notices',
  'notifications.prefs',
  'presence.room',
  'presence.friends',
  'voice.roster',
  'voice.mine',
  'voice.dm',
  'voice.rings',
  'bots.list',
  'bots.activity',
  'bots.memories',
  'bots.files',
  'bots.routines',
  'groups.schedules',
  'projects.get',
  'projects.files',
  'projects.fileTypes',
  'projects.attention',
]);

export const pushable = (name: string) => PUSHABLE.has(name);

/** What has to be listened to for an answer. */
export const liveTopics = (name: string, input: unknown, ids: SessionIds): string[] =>
  TOPICS.get(name)?.(isFields(input) ? input : {}, ids) ?? [];

const isFields = (input: unknown): input is Fields => typeof input === 'object' && input !== null;
