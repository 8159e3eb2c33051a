/** What a bot wants to do in the program, made out before somebody is asked. */
import { z } from 'zod';
import type { logAct } from '#backend/local/audit/log-act.ts';
import { audienceOf, homeOf, knownTo } from '#backend/local/bot-things/audience.ts';
import { textOf } from '#backend/local/messages/message-records.ts';
import { createAcquaintance } from '#backend/local/people/acquaintance.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Account, ChannelRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import { placeName } from '#backend/procedures/inputs.ts';
import { MAX_TEXT } from '#common/limits.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';

/**
 * The longest quote of a message that a question shows, in UTF-16 units as slice counts them.
 */
const QUOTED = 200;

/**
 * One flat shape serves all the actions, so the schema can't tell which fields go together. Nearly
 * everything is optional here, and settle refuses an action whose own field is missing.
 */
export const wish = z.object({
  action: z.enum([
    'channels.create',
    'channels.rename',
    'channels.remove',
    'channels.setTopic',
    'dms.open',
    'messages.send',
    'messages.react',
    'messages.edit',
    'pins.pin',
    'pins.unpin',
    'threads.create',
    'invites.create',
  ]),
  channel: z.string().max(200).optional().describe('The name or id of a channel'),
  person: z.string().max(200).optional().describe('The account name of somebody'),
  message: z.string().max(200).optional().describe('The id of a message'),
  name: placeName.optional().describe('What a new or renamed channel is called'),
  type: z.enum(['text', 'voice', 'forum']).default('text').describe('Of a new channel'),
  text: z.string().max(MAX_TEXT).optional().describe('The words of a message or topic'),
  emoji: z.string().max(64).optional(),
  max_uses: z.int().min(1).max(1_000).optional().describe('How many may join by a link'),
});

/**
 * The output side of the schema, after defaults are filled in: "type" is there even when the bot
 * left it out.
 */
type Wish = z.output<typeof wish>;

/** What exactly somebody agrees to: in words, and as it is then done. */
export type Deed = {
  /**
   * The question put to the person. The input below goes to backend.run under the same action
   * name, so a change to one has to be made in the other, or people agree to something else than
   * what is done.
   */
  what: string;
  input: object;
  /** What the bot has to be allowed itself. */
  permission?: PermissionName;
  /** What the server's log says of it. */
  log?: Parameters<typeof logAct>[2];
  /** What the bot hears of it. */
  done?: (answer: unknown) => string;
};

/** Who and what is meant, as it is now. */
export function settle(asked: Wish, at: ToolCall): Deed {
  // Runs twice for one wish: app_do calls it for the question and again after the yes. So it may
  // only look things up, never change them. A channel or message that is gone by the second time
  // is refused there, before anything is logged or run.
  const { action, type, max_uses: maxUses } = asked;
  const serverId = at.bot.room;
  const permission = 'can_manage_channels';
  // These are functions so that a field is demanded only by the cases that use it. As plain values
  // they would refuse "dms.open" for want of a name.
  const name = () => need(asked, 'name');
  const text = () => need(asked, 'text');
  // The cases cover each action of the schema and all return, so there is no default. With strict
  // null checks, a new action without a case fails to compile, as the function could then end
  // without a Deed.
  switch (action) {
    case 'channels.create':
      return {
        what: `Make the ${type} channel "${name()}"`,
        input: { serverId, name: name(), type },
        permission,
        log: { kind: 'made_a_channel', targetName: name() },
        // Gets what backend.run answered, here used as the id of the new channel, so that the bot
        // can link to it.
        done: (id) => `Made: [#${name()}](channel:${id})`,
      };
    case 'channels.rename': {
      const channel = channelOf(asked, at);
      return {
        what: `Rename #${channel.name} to "${name()}"`,
        input: { serverId, channelId: channel._id, name: name() },
        permission,
        log: { kind: 'renamed_a_channel', targetName: name() },
      };
    }
    // The name for the log is taken here, while the channel still exists; app_do logs before it
    // runs the deed.
    case 'channels.remove': {
      const channel = channelOf(asked, at);
      return {
        what: `Delete #${channel.name} with all its messages`,
        input: { serverId, channelId: channel._id },
        permission,
        log: { kind: 'deleted_a_channel', targetName: channel.name },
      };
    }
    case 'channels.setTopic': {
      const channel = channelOf(asked, at);
      return {
        what: `Set the topic of #${channel.name} to "${text()}"`,
        input: { serverId, channelId: channel._id, topic: text() },
        permission,
        log: { kind: 'changed_a_topic', targetName: channel.name },
      };
    }
    case 'invites.create':
      return {
        what: `Make a link that lets ${maxUses ?? 'any number of'} people in for a week`,
        input: { serverId, maxUses },
        permission: 'can_invite',
        log: { kind: 'made_an_invite_link' },
        done: (code) => `${at.backend.address()}/i/${code}`,
      };
    case 'dms.open': {
      const person = personOf(asked, at);
      return {
        what: `Open a conversation with ${person.name}`,
        input: { userId: person._id },
        done: (id) => `Its id is ${id}`,
      };
    }
    // No permission is named, so requireBot lets this through without asking what the bot may do.
    // The deed then runs as the person who agreed.
    case 'messages.send': {
      const { id, label } = placeFor(asked, at);
      return {
        what: `Write in ${label}, signed by whoever agrees: "${text()}"`,
        input: { channelId: id, text: text() },
      };
    }
    case 'messages.react': {
      const message = messageOf(asked, at);
      const emoji = need(asked, 'emoji');
      return {
        what: `React with ${emoji} to ${quote(at, message)}`,
        input: { id: message._id, emoji },
      };
    }
    case 'messages.edit': {
      const message = messageOf(asked, at);
      return {
        what: `Change ${quote(at, message)} to "${text()}"`,
        input: { id: message._id, text: text() },
      };
    }
    case 'pins.pin':
    case 'pins.unpin': {
      const message = messageOf(asked, at);
      const verb = action === 'pins.pin' ? 'Pin' : 'Unpin';
      return { what: `${verb} ${quote(at, message)}`, input: { id: message._id } };
    }
    case 'threads.create': {
      const message = messageOf(asked, at);
      return {
        what: `Start a thread at ${quote(at, message)}`,
        input: { messageId: message._id },
        done: (id) => `Its id is ${id}`,
      };
    }
  }
}

function need<Field extends 'name' | 'text' | 'emoji' | 'person' | 'message'>(
  asked: Wish,
  field: Field,
): string {
  // An empty string is refused like a missing one. For "channels.rename" without a name the bot
  // reads: "channels.rename" needs "name".
  const value = asked[field];
  if (value) return value;
  throw new Refusal(400, 'BAD_REQUEST', `"${asked.action}" needs "${field}".`);
}

/** A channel that everybody here knows of: the question names it before all of them. */
function channelOf({ channel = '' }: Wish, at: ToolCall): ChannelRow {
  const { tables } = at.backend;
  const placed = knownTo(tables, audienceOf(tables, at.placeId));
  // "#general" and "general" mean the same. With nothing left after the "#", homeOf picks the
  // channel from the place where the bot is asked.
  const wanted = channel.replace(/^#/, '') || homeOf(tables, at.placeId);
  // Id or name will do, but only within the bot's own server, so a channel of the same name
  // elsewhere doesn't match.
  const found = tables.channels.find(
    ({ _id, name, server_id }) =>
      (_id === wanted || name === wanted) && server_id === at.bot.room && placed(_id).isKnown,
  );
  // A channel that not everybody here knows gets the same answer as one that doesn't exist, so the
  // refusal doesn't give it away.
  if (!found) throw notFound('channel');
  return found;
}

/** Here, in another channel, or in a conversation of who asks. */
function placeFor(asked: Wish, at: ToolCall): { id: string; label: string } {
  const { channel } = asked;
  if (!channel) return { id: at.placeId, label: 'this conversation' };
  // The conversation is looked up by the id exactly as given. If the asker isn't one of its
  // people, the value is tried as a channel below, and is usually refused there as not found.
  const conversation = at.backend.tables.conversations.get(channel);
  if (conversation?.people.includes(at.asker._id)) {
    const others = conversation.people.filter((id) => id !== at.asker._id);
    const names = others.map((id) => authorName(at.backend.tables, id)).join(', ');
    return { id: channel, label: `the conversation with ${names}` };
  }
  const { _id, name } = channelOf(asked, at);
  return { id: _id, label: `#${name}` };
}

function personOf(asked: Wish, { backend, asker }: ToolCall): Account {
  const name = need(asked, 'person').replace(/^@/, '').toLowerCase();
  const found = createAcquaintance({ ...backend, me: asker });
  const person = backend.tables.accounts.find((one) => one.name === name);
  // Somebody the asker may not write to is refused just like a name that nobody has. It is the
  // asker's acquaintance that counts, not the bot's.
  if (!person || !found.mayWriteTo(person)) throw notFound('person');
  return person;
}

/** One of those that stand here. */
function messageOf(asked: Wish, { backend: { tables }, placeId }: ToolCall): MessageRow {
  const message = tables.messages.get(need(asked, 'message'));
  // The message has to stand in the very place where the bot was asked. An id from another channel
  // is refused like a removed message, so its words never get into a question.
  if (!message || message.removed_at || message.channel_id !== placeId) throw notFound('message');
  return message;
}

function quote({ backend: { tables } }: ToolCall, message: MessageRow): string {
  // Shortened only after snippet has made its version of the text, so the limit counts what is
  // shown. 200 units stay whole; of 201, the first 200 are kept and "…" is added.
  const words = snippet(textOf(message));
  const said = words.length > QUOTED ? `${words.slice(0, QUOTED)}…` : words;
  return `${authorName(tables, message.author_id)}'s message "${said}"`;
}
