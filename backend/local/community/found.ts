/*
 * Turns two settlements, written as plain data, into accounts, servers, channels, messages and a
 * bot. Pictures are stored first, as that has to be awaited; all rows then follow in one
 * synchronous step. A `Founding` is handed down through it, with the ids of people and what was
 * said so far, so that lines can name people, channels and earlier lines by name or index. `say`
 * posts the lines of a channel or thread, and a few small methods each add one part of a message.
 */
import { newAccount } from '#backend/local/account/accounts.ts';
import { BIRDWATCH } from '#backend/local/community/birdwatch.ts';
import mallet from '#backend/local/community/emoji/mallet.png?inline';
import soup from '#backend/local/community/emoji/soup.png?inline';
import sprout from '#backend/local/community/emoji/sprout.png?inline';
import dusk from '#backend/local/community/garden-at-dusk.png?inline';
import { BOT, PEOPLE, type Resident } from '#backend/local/community/people.ts';
import { storePicture } from '#backend/local/community/store-picture.ts';
import type { Line, Settlement } from '#backend/local/community/talk.ts';
import { WORKSHOP } from '#backend/local/community/workshop.ts';
import { passOn } from '#backend/local/messages/message-records.ts';
import { post } from '#backend/local/messages/posting.ts';
import { startPost, startThread } from '#backend/local/messages/threads.ts';
import { newChannel, newServer } from '#backend/local/servers/membership.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { messageFile, uploadUrl } from '#backend/local/shared/uploads.ts';
import type { MessageRow, ServerRow, Upload } from '#backend/local/storage/rows.ts';
import type { MessageFile, MessageKind } from '#backend/records/message.ts';
import { formatReference } from '#common/texts/references.ts';

const MINUTE_MS = 60_000;
const FOUNDED_AGO_MS = 60 * 24 * 60 * MINUTE_MS;
/**
 * The keys become the names of the emoji.
 */
const EMOJI = { mallet, soup, sprout };

/**
 * What the steps share. `said` is one map for both settlements and grows as channels are filled,
 * while each settlement gets its own `channels`.
 */
type Founding = {
  backend: Backend;
  /** Who is who, by the names that the talks use. */
  ids: Record<Resident | 'pip', string>;
  picture: Upload;
  /** What was said so far, by channel. */
  said: Map<string, MessageRow[]>;
  /** The ids of the channels, by their names: a text that names one leads there. */
  channels: ReadonlyMap<string, string>;
};

/** Fills an empty backend with people and what they said. */
export async function foundCommunity(backend: Backend) {
  const picture = await storePicture(backend, 'garden-at-dusk', dusk);
  // Uploads only; their rows in the emoji table need the id of the workshop, which doesn't exist
  // yet.
  const emoji = await Promise.all(
    Object.entries(EMOJI).map(async ([name, drawn]) => ({
      name,
      upload: await storePicture(backend, name, drawn),
    })),
  );

  // All of it or nothing: a start that is cut short begins anew.
  backend.records.together(() => {
    // `settlePeople` runs while this is built, so the accounts exist before a server names its
    // members.
    const founding = {
      backend,
      ids: settlePeople(backend),
      picture,
      said: new Map(),
      channels: new Map(),
    };
    const workshop = settle(founding, WORKSHOP);
    for (const { name, upload } of emoji) {
      // Stored again with `open` set, as `looks.ts` does for the pictures it shows to everybody.
      backend.tables.uploads.set(upload.key, { ...upload, open: true });
      const row = { id: crypto.randomUUID(), server_id: workshop._id, name };
      backend.tables.emoji.set(row.id, { ...row, url: uploadUrl(upload, upload.name) });
    }
    settle(founding, BIRDWATCH);
    // Records without any seed are taken for older ones, which have more than this.
    backend.tables.seeds.set('community', { at: backend.now() });
  });
}

function settlePeople({ tables }: Backend): Founding['ids'] {
  // The cast hides that only `pip` is there yet; the loop adds the residents.
  const ids = { pip: crypto.randomUUID() } as Founding['ids'];
  for (const [name, { display, custom }] of Object.entries(PEOPLE)) {
    const account = newAccount({ name, display, custom, resident: true });
    tables.accounts.set(account._id, account);
    ids[name as Resident] = account._id;
  }
  return ids;
}

function settle(founding: Founding, settlement: Settlement): ServerRow {
  const { backend, ids } = founding;
  // What remains in `words` is the name, the description and the rules, which go to the server as
  // they are.
  const { owner, admin, moderator, members, talks, forEverybody, ...words } = settlement;
  // A role that nobody has is undefined and drops out of the members, like the admin of the
  // birdwatch. Names aren't checked for doubles: somebody listed twice would get two entries.
  const server = newServer(backend, {
    ...words,
    ownerId: ids[owner],
    visibility: 'public',
    listed: !forEverybody,
    for_everybody: forEverybody,
    members: [owner, admin, moderator, ...members].flatMap((name) =>
      name
        ? {
            person_id: ids[name],
            role: name === owner ? 'owner' : name === admin ? 'admin' : 'member',
            roles: name === moderator ? ['moderator'] : [],
            timeout: null,
            joined: backend.now() - FOUNDED_AGO_MS,
          }
        : [],
    ),
  });
  // Opens all channels before anything is said, so that a text can link to a channel further down:
  // the first line of "welcome" names #ideas, which comes four places later.
  const opened = talks.map(({ lines = [], ...talk }) => {
    const viewers = talk.private ? [`server:${server._id}#moderator`] : [];
    const { _id } = newChannel(backend, server, { ...talk, viewers });
    return { name: talk.name, id: _id, lines };
  });
  const channels = new Map(opened.map(({ name, id }) => [name, id]));
  for (const { name, id, lines } of opened) {
    // Has to match a channel's name exactly. Only the workshop has such a channel, so the bot is
    // added once.
    if (name === BOT.home) addBot(founding, id);
    // The copy has its own `channels` but the same `said` map. A channel is entered only once it
    // is done, so a line can forward from channels above it, not from its own or a later one.
    founding.said.set(name, say({ ...founding, channels }, id, lines));
  }
  return server;
}

function withLinks({ channels }: Founding, text: string): string {
  // Takes small letters only, so #Workbench would stay plain text. In "#ideas." the full stop
  // stays outside the link, and a name without a channel is left as it was.
  return text.replace(/#([a-z]+)/g, (word, label) => {
    const id = channels.get(label);
    return id ? formatReference({ kind: 'channel', id, label }) : word;
  });
}

function addBot({ backend: { tables }, ids }: Founding, channelId: string) {
  const { name, prompt } = BOT;
  tables.bots.set(ids.pip, {
    id: ids.pip,
    name,
    prompt,
    room: tables.channels.get(channelId)?.server_id ?? '',
    channel_id: channelId,
    by_id: ids.tomas,
    by: PEOPLE.tomas.display,
    paused: false,
  });
}

function say(founding: Founding, channelId: string, lines: Line[]): MessageRow[] {
  const { backend, ids } = founding;
  const said: MessageRow[] = [];
  const isForum = backend.tables.channels.get(channelId)?.type === 'forum';
  for (const line of lines) {
    const at = backend.now() - line.ago * MINUTE_MS;
    if (isForum) {
      // In a forum each line is a post with its own thread. Nothing is added to `said`, so there
      // is no line in a forum to forward.
      sayPost(founding, channelId, line, at);
      continue;
    }
    // The parts spread in at the end add their fields only where the line has them, apart from the
    // kind, which each message gets.
    const message = post(backend, {
      channel_id: channelId,
      author_id: ids[line.by],
      text: line.by === 'pip' ? '' : withLinks(founding, line.text ?? ''),
      created_at: at,
      edited_at: line.edited ? at + MINUTE_MS : null,
      reply_to: said[line.answers ?? -1]?._id ?? null,
      pinned: line.pinned ?? false,
      reactions: Object.entries(line.reactions ?? {}).map(([emoji, people]) => ({
        emoji,
        people: people.map((name) => ids[name]),
      })),
      files: line.picture ? [hangPicture(founding, ids[line.by])] : [],
      ...pollOf(founding, line),
      ...forwardOf(founding, line),
      ...kindOf(line, said),
    });
    said.push(message);
    if (line.thread) {
      const { title, tags = [], lines: replies } = line.thread;
      const thread = startThread(backend, message, { title, tags, at });
      say(founding, thread._id, replies);
    }
  }
  return said;
}

/**
 * Takes `thread` off the line, or `say` would open a second thread on the starter.
 */
function sayPost(founding: Founding, forumId: string, { thread, ...line }: Line, at: number) {
  const { title = '', tags = [], lines = [] } = thread ?? {};
  const { _id } = startPost(founding.backend, forumId, { title, tags, at });
  const [starter] = say(founding, _id, [line, ...lines]);
  // The starter can be named only now: its message needs the id of the post, so the post comes
  // first.
  if (starter) founding.backend.tables.threads.patch(_id, { starter_id: starter._id });
}

/**
 * The first that fits wins: an event, then a pin, then plain words or a bot's reply.
 */
function kindOf({ by, text = '', steps = [], event, pins }: Line, said: MessageRow[]): MessageKind {
  if (event) return event;
  // Finds only lines above this one. A `pins` that leads nowhere makes the line an ordinary text.
  const pinned = said[pins ?? -1];
  if (pinned && by !== 'pip') {
    const data = { by: PEOPLE[by].display, message_id: pinned._id, at: pinned.created_at };
    return { kind: 'pinned', data };
  }
  if (by !== 'pip') return { kind: 'text', data: null };
  // The steps come before the words, in the order in which the bot went.
  return { kind: 'bot', data: { status: 'done', parts: [...steps, { type: 'text', text }] } };
}

function pollOf({ ids }: Founding, { poll }: Line): Pick<MessageRow, 'poll'> {
  if (!poll) return {};
  // Each pick is wrapped in a list, though only one is allowed here: `amara: 1` becomes her id
  // with `[1]`, the second answer.
  const votes = Object.entries(poll.votes).map(([name, pick]) => [ids[name as Resident], [pick]]);
  return {
    poll: { answers: poll.answers, multi: false, closed: false, votes: Object.fromEntries(votes) },
  };
}

function forwardOf({ said }: Founding, { forwards }: Line): Pick<MessageRow, 'forwarded'> {
  // Without `forwards`, or when the channel or line isn't found, the message is posted without
  // anything passed on.
  const row = forwards && said.get(forwards.channel)?.[forwards.line];
  return row ? { forwarded: passOn(row) } : {};
}

/** The one picture of the community. */
function hangPicture({ backend, picture }: Founding, owner_id: string): MessageFile {
  backend.tables.uploads.set(picture.key, { ...picture, owner_id });
  return messageFile(picture, { name: picture.name, width: 800, height: 500 });
}
