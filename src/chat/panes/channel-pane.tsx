/** The pane of one channel, conversation or thread: its room, joined to the view that draws it. */
import { type ReactNode, useCallback, useMemo, useRef } from 'react';
import type { BotReply } from '#backend/records/bot-reply.ts';
import type { CatchUpSource } from '#backend/records/catch-up.ts';
import type { OwnRecord } from '#backend/records/person.ts';
import { MAX_TEXT } from '#common/limits.ts';
import { mentions } from '#common/texts/mentions.ts';
import { currentPath } from '#src/address.ts';
import { useMayStop } from '#src/bots/may-stop.ts';
import { meetBot, startBot } from '#src/bots/talking/start-bot.ts';
import { botMoods } from '#src/chat/lines/bot-mood.ts';
import { usePerson } from '#src/chat/lines/people.ts';
import { useChatLines } from '#src/chat/lines/use-chat-lines.ts';
import { tellPaused, tellUnanswered } from '#src/chat/notices.ts';
import { ForumPane } from '#src/chat/panes/forum-pane.tsx';
import { openForward } from '#src/chat/panes/forward.tsx';
import { inProjectChat } from '#src/chat/panes/in-project-chat.ts';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { isPlain } from '#src/chat/sending/send-kind.ts';
import type { LineAuthor, PaneActions } from '#src/chat/view/actions.ts';
import { ChannelView } from '#src/chat/view/channel-view.tsx';
import type { ChatTickets } from '#src/chat/view/tickets.tsx';
import { offer } from '#src/workspace/features.ts';
import { openPath } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { can, isPrivatePlace, mayAskBots } from '#src/workspace/place-store.ts';
import {
  PaneHeader,
  PaneHeaderTitle,
  PaneHeaderTopic,
} from '#storybook/src/components/app/frame/pane-header.tsx';
import { useKeptEqual } from '#storybook/src/hooks/use-kept-equal.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * With `forum` set, only the channel, the parts of the header and `forum` itself are read; the
 * other props serve the conversation.
 */
export type ChannelPaneProps = {
  me: OwnRecord;
  room: ChatRoom;
  channel: { _id: string; name: string; topic?: string };
  /**
   * `true` stands for a conversation that isn't a group. Both `true` and 'group' are truthy, so
   * `!!dm` covers them together, and a test for 'group' has to come before a plain truth test.
   */
  dm?: boolean | 'group';
  thread?: boolean;
  /** The bot that every plain message here is meant for, by its name. */
  addressedBot?: string;
  forum?:
    | {
        tags: readonly string[];
        activeId?: string | undefined;
        onOpen: (threadId: string) => void;
        onNewPost?: (() => void) | undefined;
      }
    | undefined;
  mentionables?: readonly MemberLook[];
  profile?: (author: LineAuthor) => ReactNode;
  canPin?: boolean;
  moderate?: ((authorId: string) => boolean) | undefined;
  timeout?: number | null | undefined;
  onShowPins?: () => void;
  onThread?: (messageId: string) => void;
  onInvite?: (() => void) | undefined;
  onStartProject?: (() => void) | undefined;
  onTryBot?: (() => void) | undefined;
  welcome?: boolean;
  welcomeDone?: readonly string[];
  serverName?: string | undefined;
  leading?: ReactNode;
  trailing?: ReactNode;
  titleControl?: ReactNode;
  heading?: ReactNode;
  belowHeader?: ReactNode;
  intro?: ReactNode;
  /** The chat with the coordinator of a project. */
  coordinator?: boolean;
  /** The bots of the project do nothing until somebody sends them on. */
  paused?: boolean;
  /** Those of the project that the chat belongs to. */
  tickets?: ChatTickets;
  aboveComposer?: ReactNode;
  /** Leads to the message that a catch-up cites. */
  onCatchupSource?: Parameters<ChatRoom['openCatchupSource']>[1];
};

/**
 * Shared by all renders, so that a pane without mentionables passes on the same array instead of a
 * new one each time.
 */
const NOBODY: readonly MemberLook[] = [];
const NO_STEPS: readonly string[] = [];

export function ChannelPane(props: ChannelPaneProps) {
  const { channel, forum, leading, trailing, titleControl, heading } = props;
  const header = (
    <PaneHeader className="@container/head">
      {leading}
      <span
        className={`grid shrink-0 place-items-center ${leading ? 'not-empty:ms-1.5 empty:me-5.5' : 'me-2.5 w-face'}`}
      >
        {titleControl}
      </span>
      {heading ?? <PaneHeaderTitle>{channel.name}</PaneHeaderTitle>}
      {/* Two words of it would tell nobody anything. */}
      <PaneHeaderTopic
        divider={false}
        className={cn(
          '@container/topic @max-[7rem]/topic:*:invisible max-md:invisible max-md:mx-0',
          !channel.topic && 'mx-0',
        )}
      >
        {channel.topic}
      </PaneHeaderTopic>
      {trailing}
    </PaneHeader>
  );
  // A forum leaves here with the finished header. The hooks of a conversation live in their own
  // component, so this early return doesn't change the order in which hooks run.
  if (forum) return <ForumPane {...forum} channelId={channel._id} header={header} />;
  return (
    <>
      {header}
      {props.belowHeader}
      <Conversation {...props} />
    </>
  );
}

function Conversation(props: ChannelPaneProps) {
  const { me, room, channel, dm = false, addressedBot, serverName, welcome } = props;
  const mentionables = useKeptEqual(props.mentionables ?? NOBODY);
  const { welcomeDone = NO_STEPS, onInvite, onStartProject, onTryBot } = props;
  // Filtering for a project's chat is repeated only when the room's messages or the kind of chat
  // change, so the list stays the same object between other renders.
  const messages = useMemo(
    () => (props.coordinator ? inProjectChat(room.messages) : room.messages),
    [props.coordinator, room.messages],
  );
  // The lines come from the filtered messages, but the moods of the bots are read from all
  // messages of the room.
  const lines = useChatLines(messages, {
    me,
    bots: room.botIdentities,
    moods: botMoods(room.messages),
    dm: !!dm,
  });
  const isPrivate = usePlace(isPrivatePlace);
  const tellSilence = useSilence(props);
  const person = usePerson();
  const typing = useMemo(
    () => room.typing.map(({ id, name }) => person(id, name)),
    [room.typing, person],
  );
  const actions = usePaneActions(props);
  const kind = kindOf(props);
  const onCatchupSource = (source: CatchUpSource) =>
    void room.openCatchupSource(source, (found) => props.onCatchupSource?.(found));

  // Sends what was typed, unless the whole of it is the setup command. `tellSilence` has to get
  // the raw text: `addressed` may put the bot's mention in front, and then every plain message
  // would count as a direct mention and bring the notice again, not just the first.
  const send = async (text: string, files: Parameters<ChatRoom['send']>[1], replyTo?: string) => {
    // Only the bare command counts, in any case and with space around it: " /Setup " opens the
    // setup, while "/setup now" goes on as a message.
    if (/^\/setup$/i.test(text.trim())) return setUpBot(channel._id);
    // Taken before the first await, so that `show` leads back to where the message was written
    // even if another place is open by then. A thread adds its own id, as in "/a?thread=t1".
    const path = props.thread ? `${currentPath()}?thread=${channel._id}` : currentPath();
    tellSilence(text);
    await room.send(addressed(text, addressedBot), files, replyTo, {
      label: placeLabel(channel.name, dm),
      show: () => openPath(path),
    });
  };
  // A bare "/bot" asks for the setup of a new bot. Any other text goes to `meetBot` in a
  // conversation and to `startBot` in a channel.
  const meet = async (text: string) => {
    if (/^\s*\/bot\s*$/i.test(text)) return setUpBot(channel._id);
    await (dm ? meetBot : startBot)(channel._id, text);
  };

  // The key remounts the view when the channel changes, so none of its state carries over to the
  // next one. The hooks above aren't reset by it. With an addressed bot, the maximum length leaves
  // room for the "@", the name and the space that `addressed` may add: a name of 6 letters costs 8
  // characters.
  return (
    <ChannelView
      key={channel._id}
      channelId={channel._id}
      name={channel.name}
      kind={kind}
      isServer={!dm}
      room={room}
      lines={lines}
      actions={actions}
      mentionables={mentionables}
      typing={typing}
      maxLength={addressedBot ? MAX_TEXT - addressedBot.length - 2 : MAX_TEXT}
      isPrivate={isPrivate || !!dm}
      timeout={props.timeout}
      onSend={send}
      onMeet={meet}
      onCatchupSource={onCatchupSource}
      welcome={
        welcome && !dm && serverName !== undefined
          ? { serverName, done: welcomeDone, onInvite, onStartProject, onTryBot }
          : undefined
      }
      intro={props.intro}
      aboveComposer={props.aboveComposer}
    />
  );
}

/**
 * The order decides: a thread is 'thread' even inside a conversation or a project's chat, and the
 * coordinator's chat is 'project' whatever `dm` says.
 */
function kindOf({ thread, coordinator, dm }: ChannelPaneProps) {
  if (thread) return 'thread';
  if (coordinator) return 'project';
  return dm === 'group' ? 'group' : dm ? 'dm' : 'channel';
}

/** In conversations everybody may ask bots, and so in their threads. A chat with a project's bot is none. */
const useMayAsk = ({ dm, addressedBot }: ChannelPaneProps) =>
  usePlace((place) => (!!dm && !addressedBot) || mayAskBots(place));

/** Tells why the bot that somebody writes to says nothing: they may not ask bots, or it rests. */
function useSilence(props: ChannelPaneProps) {
  // The returned function is called with each text before it is sent. It looks for the first
  // silent bot that the text would reach and shows at most one notice; it never holds the message
  // back.
  const { room, channel, coordinator, addressedBot, paused = false } = props;
  const asksBots = useMayAsk(props);
  const isBotChat = usePlace(({ dm }) => !!dm?.bot);
  // The id of the channel where a notice was last shown. It is a ref because changing it needs no
  // new render, and it holds an id rather than a flag because this component can outlive a change
  // of channel.
  const toldIn = useRef('');
  return (text: string) => {
    // Only a project's own bots rest with it.
    const silent = room.bots.filter((bot) => !asksBots || bot.paused || (paused && bot.worker));
    // Some bots hear all that is written in their chats, but people also talk with each other.
    const isFirst = isPlain(text) && toldIn.current !== channel._id;
    // A direct mention brings the notice every time. A bot that merely hears the chat brings it
    // only for a plain message, and only while no notice has been shown here since the last one
    // elsewhere.
    const bot = silent.find(({ id, name, worker }) => {
      // A worker hears by its role: 'coordinator' in the coordinator's chat, 'thread' in the
      // others. A bot that is no worker hears everything in a bot's chat, or where it is the
      // addressed one.
      const hears = worker
        ? worker === (coordinator ? 'coordinator' : 'thread')
        : isBotChat || name === addressedBot;
      return mentions(name, text, id) || (isFirst && hears);
    });
    if (!bot) return;
    // Set after a mention too, so a plain message that follows in the same channel stays without a
    // notice. Texts that reach no silent bot leave it as it was.
    toldIn.current = channel._id;
    // Without the right to ask, all bots count as silent, paused or not, so the missing right is
    // what gets told. With it, only resting bots are left in the list.
    if (asksBots) tellPaused(bot);
    else tellUnanswered(bot.name, getPlace().server?.kind === 'business');
  };
}

function usePaneActions(props: ChannelPaneProps): PaneActions {
  const { me, room, channel, canPin, moderate, profile, onShowPins, onThread } = props;
  const { bots } = room;
  const asksBots = useMayAsk(props);
  // Goes by the name of the room, not by `dm`; the hint about pinning and the right to preview
  // depend on it.
  const isConversation = room.name.startsWith('dm:');
  const report = offer('reportMessage');
  // Beside the open server may stand the chat of a bot, where its rules don't count.
  const mayPreview = usePlace((place) => isConversation || can(place, 'can_preview_apps'));
  const isOwn = (reply: BotReply) => reply.for_id === me.id;
  const botOf = (id: string) => bots.find((bot) => bot.id === id);
  // A reply can be undone by the person it is for and by those who may edit the bot's model. If
  // the bot isn't in the room's list, only the first counts. The callback stays the same until the
  // bots or the own id change.
  const canUndo = useCallback(
    (botId: string, reply: BotReply) =>
      reply.for_id === me.id || !!bots.find(({ id }) => id === botId)?.canEditModel,
    [bots, me.id],
  );
  // Some actions are undefined when they don't apply: `retry` without the right to ask bots, `pin`
  // without `canPin`, `report` where that feature isn't offered.
  return {
    react: room.react,
    edit: room.edit,
    remove: room.remove,
    removeEmbeds: room.removeEmbeds,
    markUnread: room.markUnread,
    stop: room.stop,
    undo: room.undo,
    retry: asksBots ? room.retry : undefined,
    decide: room.decide,
    resend: room.resend,
    discard: room.discard,
    pin: canPin ? room.pin : undefined,
    // Where people talk among themselves, nobody gives permissions.
    pinHint: isConversation ? undefined : 'You need permission to manage messages to pin',
    showPins: onShowPins,
    openThread: onThread,
    forward: (message) => openForward(message, channel._id),
    report: report && ((message) => report({ ...message, room: room.name })),
    openMessage: (id, at) => room.jump(channel._id, id, at),
    moderate,
    tickets: props.tickets,
    profile,
    canStop: useMayStop(bots),
    canUndo,
    // Names those whose decision is awaited, or gives undefined if the reader is one of them. A
    // reply for Ann from a bot that Ben made gives "Ann or Ben"; if Ann made the bot herself, just
    // "Ann". An unknown bot leaves only the person the reply is for.
    waitingOn(botId, reply) {
      const maker = botOf(botId);
      if (isOwn(reply) || maker?.by_id === me.id) return;
      const other = maker && maker.by_id !== reply.for_id ? maker.by : undefined;
      return [reply.for, other].filter(Boolean).join(' or ') || undefined;
    },
    mayPreview,
  };
}

function refuseBots(): never {
  throw new Error("Bots can't be made here yet.");
}

/**
 * Throws when the feature isn't offered, and also when its function returns null or undefined, so
 * that function has to return something, such as a promise. In `send` and `meet`, which are async,
 * the error becomes a rejection.
 */
const setUpBot = (channelId: string) => offer('setUpBot')?.(channelId) ?? refuseBots();

/** In a bot's chat, what isn't a command is said to the bot. */
function addressed(text: string, bot: string | undefined): string {
  return bot && isPlain(text) && !mentions(bot, text) ? `@${bot} ${text}` : text;
}

/**
 * Gives "in Team" for a group, "to Ann" for another conversation and "in #general" for a channel.
 */
function placeLabel(name: string, dm: boolean | 'group'): string {
  if (dm === 'group') return `in ${name}`;
  return dm ? `to ${name}` : `in #${name}`;
}
