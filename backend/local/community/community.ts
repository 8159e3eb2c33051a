/*
 * Fills the tables with residents, one server, its channels and what was said in them. The picture
 * is stored first; then accounts, server, channels and messages are made in that order, as each
 * needs ids from the step before. One record of ids by name ties authors, reactions and the bot to
 * their rows. Threads are filled by the same method as channels, which calls itself for them.
 */
import { newAccount } from '#backend/local/account/accounts.ts';
import dusk from '#backend/local/community/garden-at-dusk.png?inline';
import { type Line, TALKS } from '#backend/local/community/history.ts';
import { BOT, PEOPLE, type Resident } from '#backend/local/community/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { newChannel, newServer } from '#backend/local/shared/membership.ts';
import { post } from '#backend/local/shared/posting.ts';
import { startThread } from '#backend/local/shared/threads.ts';
import { messageFile, storeUpload } from '#backend/local/shared/uploads.ts';
import type { MessageRow, Upload } from '#backend/local/storage/rows.ts';
import type { MessageFile, MessageKind } from '#backend/records/message.ts';

const MINUTE_MS = 60_000;
/**
 * Sixty days, further back than the talk should reach, as everybody's `joined` is set to it.
 */
const FOUNDED_AGO_MS = 60 * 24 * 60 * MINUTE_MS;

/** Who is who, by the names that the history uses. */
type Ids = Record<Resident | 'pip', string>;

type Founding = { backend: Backend; ids: Ids; picture: Upload };

/** Fills an empty backend with people and what they said. */
export async function foundCommunity(backend: Backend) {
  // The one step that has to be awaited, so it comes before the rows: `settle` runs straight
  // through and can't wait for bytes.
  const picture = await storeUpload(backend, {
    name: 'garden-at-dusk.png',
    type: 'image/png',
    owner_id: '',
    bytes: Buffer.from(dusk.slice(dusk.indexOf(',') + 1), 'base64'),
  });
  // All of it or nothing: a start that is cut short begins anew.
  backend.records.together(() => settle(backend, picture));
}

function settle(backend: Backend, picture: Upload) {
  const { tables, now } = backend;
  // Empty at first, whatever its type says. It is whole only after the loop and the line for
  // `pip`, so nobody can be looked up before that.
  const ids = {} as Ids;
  for (const [name, { display, custom }] of Object.entries(PEOPLE)) {
    const account = newAccount({ name, display, custom, resident: true });
    tables.accounts.set(account._id, account);
    ids[name as Resident] = account._id;
  }
  // The bot gets an id but no account: `addBot` files its row under this id, and its lines use it
  // as their author.
  ids.pip = crypto.randomUUID();

  const joined = now() - FOUNDED_AGO_MS;
  const server = newServer(backend, {
    name: 'Harbour Lane Workshop',
    ownerId: ids.ines,
    visibility: 'public',
    for_everybody: true,
    rules: 'Be kind.\n\nPut tools back where you found them.',
    members: Object.keys(PEOPLE).map((name) => ({
      person_id: ids[name as Resident],
      role: name === 'ines' ? 'owner' : name === 'tomas' ? 'admin' : 'member',
      roles: name === 'noor' ? ['moderator'] : [],
      timeout: null,
      joined,
    })),
  });

  for (const { lines = [], ...talk } of TALKS) {
    // A private talk names the moderators of this very server as its viewers, so the server has to
    // exist first.
    const viewers = talk.private ? [`server:${server._id}#moderator`] : [];
    const channel = newChannel(backend, server, { ...talk, viewers });
    if (talk.name === 'workshop') addBot(backend, ids, channel._id);
    say({ backend, ids, picture }, channel._id, lines);
  }
}

function addBot({ tables }: Backend, ids: Ids, channelId: string) {
  const room = tables.channels.get(channelId)?.server_id ?? '';
  tables.bots.set(ids.pip, {
    ...BOT,
    id: ids.pip,
    room,
    channel_id: channelId,
    by_id: ids.tomas,
    by: PEOPLE.tomas.display,
    paused: false,
    canEditModel: false,
  });
}

function say(founding: Founding, channelId: string, lines: Line[]) {
  const { backend, ids } = founding;
  const said: MessageRow[] = [];
  for (const line of lines) {
    // A larger `ago` is earlier: 3 means 180,000 ms before now.
    const at = backend.now() - line.ago * MINUTE_MS;
    const message = post(backend, {
      channel_id: channelId,
      author_id: ids[line.by],
      created_at: at,
      edited_at: line.edited ? at + MINUTE_MS : null,
      reply_to: said[line.answers ?? -1]?._id ?? null,
      pinned: line.pinned ?? false,
      reactions: Object.entries(line.reactions ?? {}).map(([emoji, people]) => ({
        emoji,
        people: people.map((name) => ids[name]),
      })),
      files: line.picture ? [hangPicture(founding, ids[line.by])] : [],
      ...wordsOf(line),
    });
    // `answers` is an index into this list, so each line has to be added, in order. Without
    // `answers` the index is -1, which finds nothing and gives null; so does a line that comes
    // later.
    said.push(message);
    if (line.thread) {
      const { title, tags = [], lines: replies } = line.thread;
      const thread = startThread(backend, message, { title, tags });
      // The replies start a list of their own: 0 is the first reply there, not the message that
      // the thread hangs on.
      say(founding, thread._id, replies);
    }
  }
}

function wordsOf({ by, text }: Line): { text: string } & MessageKind {
  // A bot's words go into the parts of its reply, and its `text` stays empty.
  return by === 'pip'
    ? { text: '', kind: 'bot', data: { status: 'done', parts: [{ type: 'text', text }] } }
    : { text, kind: 'text', data: null };
}

/** The one picture of the community. */
function hangPicture({ backend, picture }: Founding, owner_id: string): MessageFile {
  // Files the upload anew under its own key, now owned by whoever posts it; it was stored without
  // an owner.
  backend.tables.uploads.set(picture.key, { ...picture, owner_id });
  return messageFile(picture, { name: picture.name, width: 800, height: 500 });
}
