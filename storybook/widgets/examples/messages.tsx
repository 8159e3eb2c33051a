/*
 * Renders messages and what surrounds them: rows with text, files, reactions and quotes, then
 * embeds and chips, system lines, and the start of a conversation. No state is held here and the
 * handlers do nothing, so each component shows exactly the state its props describe. The people
 * defined at the top serve as authors, while PICTURE and file supply attachments and embed images
 * without a network request.
 */
import type { MessageFile } from '#backend/records/message.ts';
import { CatchUpMessage } from '#storybook/src/components/app/message/catch-up-message.tsx';
import { ThreadChip, TicketChip } from '#storybook/src/components/app/message/chips.tsx';
import { EditBox } from '#storybook/src/components/app/message/edit-box.tsx';
import { Files } from '#storybook/src/components/app/message/files.tsx';
import { ChannelIntro, ThreadIntro } from '#storybook/src/components/app/message/intros.tsx';
import { LinkEmbed } from '#storybook/src/components/app/message/link-embed.tsx';
import { MessageActions } from '#storybook/src/components/app/message/message-actions.tsx';
import {
  ChatMessage,
  ChatMessageContinued,
  ChatMessageMeta,
  ChatMessageRow,
  ChatMessageSkeleton,
} from '#storybook/src/components/app/message/message-layout.tsx';
import { MessageText } from '#storybook/src/components/app/message/message-text.tsx';
import { NotSentLine } from '#storybook/src/components/app/message/notes.tsx';
import { ForwardedQuote, ReplyQuote } from '#storybook/src/components/app/message/quotes.tsx';
import { Reactions } from '#storybook/src/components/app/message/reactions.tsx';
import { SavedBotRequest } from '#storybook/src/components/app/message/saved-bot-request.tsx';
import { DayDivider, NewMessagesLine } from '#storybook/src/components/app/message/separators.tsx';
import {
  BotEventLine,
  JoinLine,
  ModLine,
  PinLine,
} from '#storybook/src/components/app/message/system-lines.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * The look is spelled out instead of computed. Both tints share lightness 0.65, chroma 0.085 and
 * alpha 0.3 and differ only in hue, 30 here and 220 for yusuf, so neither person stands out more
 * strongly. The alpha lets the background show through.
 */
const maud: MemberLook = {
  name: 'Maud Okafor',
  initials: 'MO',
  tint: 'oklch(0.65 0.085 30 / 0.3)',
};
/**
 * A name written right to left, to show how it sits next to a left-to-right time.
 */
const yusuf: MemberLook = {
  name: 'يوسف حداد',
  initials: 'يح',
  tint: 'oklch(0.65 0.085 220 / 0.3)',
};
/**
 * A bot carries a seed where a person carries initials and a tint.
 */
const pip: MemberLook = { name: 'Pip', bot: true, seed: 'pip' };
const nothing = () => {};

/**
 * The drawing travels inside the address itself, so it loads without a request. Encoding is needed
 * because the markup contains # in its colours: left as it is, the first one would start the URL's
 * fragment and cut the drawing off there.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="600" height="320"><rect width="600" height="320" fill="#e3d9c2"/><path d="M60 250h480M120 250V90h360v160" stroke="#7a6a48" stroke-width="8" fill="none"/></svg>')}`;
/**
 * Describes the picture by default; fields is spread last, so a caller names only what differs.
 * Width and height repeat the 600 by 320 of PICTURE and should change with it. Whatever is not
 * overridden stays: the PDF in Messages replaces name, type and url but keeps the default size,
 * width and height.
 */
const file = (fields: Partial<MessageFile>): MessageFile => ({
  key: 'k',
  name: 'shelf.svg',
  url: PICTURE,
  type: 'image/png',
  size: 48_200,
  width: 600,
  height: 320,
  ...fields,
});

/**
 * A year of 365 days in milliseconds: 365 × 86,400,000 = 31,536,000,000. Leap days are not
 * counted, so going back by it across a 29 February lands one calendar day later than the same
 * date a year before.
 */
const YEAR = 31_536_000_000;

/**
 * Several components appear twice to show them with and without their optional parts: a ticket
 * chip with and without title and status, a join line with and without reactions, a catch-up still
 * reading and one with bullets. The forwarded quote has an empty text and gets its words as
 * children instead. The saved bot request is passed open as false with a handler that does
 * nothing, so nothing here ever changes that prop to true.
 */
export const examples: Examples = {
  // Row order matters. ChatMessageContinued takes a time but no author, so it reads as a further
  // message from whoever is above: the 09:49 row follows Maud's at 09:48. Whole-row states such as
  // mentioned and replying are set on ChatMessageRow, and the action bar and reply quote are
  // siblings of the message inside it. Each reaction's count equals the length of its names, 6 and
  // 3, so change both together. more is a function, so the menu entries are built when it is
  // called and not with the row.
  Messages: () => (
    <div data-wide="">
      <ChatMessageRow>
        <ChatMessage author={maud} time="09:48" onProfile={nothing}>
          <div className="grid grid-cols-1 gap-1.5">
            <MessageText text="The band saw is back, with new tyres on both wheels. It tracks straight again, so the shelf for the planes is my first job." />
            <Files
              files={[
                file({}),
                file({ name: 'cutting list.pdf', type: 'application/pdf', url: 'data:,list' }),
              ]}
            />
            <Reactions
              reactions={[
                {
                  emoji: '👍',
                  count: 6,
                  mine: true,
                  names: ['Ann', 'Bob', 'Eve', 'Joe', 'Kim', 'Lu'],
                },
                { emoji: '🪚', count: 3, mine: false, names: ['Ann', 'Bob', 'Eve'] },
              ]}
              onReact={nothing}
            />
          </div>
        </ChatMessage>
        <MessageActions
          continued={false}
          onReact={nothing}
          onReply={nothing}
          onThread={nothing}
          more={() => [
            { label: 'Copy text', onSelect: nothing },
            { label: 'Delete', destructive: true, onSelect: nothing },
          ]}
        />
      </ChatMessageRow>
      <ChatMessageRow>
        <ChatMessageContinued time="09:49">
          <MessageText text="Tell me if anything is off before I cut." edited />
        </ChatMessageContinued>
      </ChatMessageRow>
      <NewMessagesLine />
      <ChatMessageRow mentioned className="mt-3">
        <ReplyQuote
          reply={{ id: 'm', author: 'Maud Okafor', text: 'The **band saw** is back', files: 0 }}
          onJump={nothing}
        />
        <ChatMessage author={yusuf} time="09:55">
          <MessageText text="سأحضر لوح البلوط غداً." />
          <ThreadChip
            thread={{
              id: 't',
              name: 'Damp in the tool store',
              count: 4,
              archived: false,
              unread: true,
              last_at: Date.now(),
              latest: {
                author: maud,
                text: 'Dehumidifier is on the back wall now',
                at: Date.now(),
              },
            }}
            onOpen={nothing}
          />
        </ChatMessage>
      </ChatMessageRow>
      <ChatMessageRow replying className="mt-3">
        <ChatMessage
          author={pip}
          time="11:04"
          meta={<ChatMessageMeta>Working for you</ChatMessageMeta>}
        >
          <MessageText text="Four tools are over" caret />
        </ChatMessage>
      </ChatMessageRow>
      <ChatMessageRow>
        <ChatMessageContinued time="11:06">
          <MessageText text="Not sent at all" />
          <NotSentLine problem="Check your connection." onRetry={nothing} onDelete={nothing} />
        </ChatMessageContinued>
      </ChatMessageRow>
      <ChatMessageRow>
        <ChatMessageContinued time="11:07">
          <EditBox text="Being changed" maxLength={100} onDone={nothing} />
        </ChatMessageContinued>
      </ChatMessageRow>
    </div>
  ),
  'What a message carries': () => (
    <div className="grid grid-cols-1 gap-3">
      <ForwardedQuote
        forwarded={{
          author: 'Maud Okafor',
          at: Date.now(),
          from: '#repairs',
          files: ['a.pdf'],
          text: '',
        }}
      >
        <MessageText text="The humidity logger has read 0 since Sunday." />
      </ForwardedQuote>
      <LinkEmbed
        embed={{
          url: 'https://a.test/b',
          site: 'Harbour Lane Workshop',
          title: 'You are invited',
          description: 'Maud Okafor invited you to join 22 people.',
          image: PICTURE,
          color: '#1f5f67',
        }}
        onRemove={nothing}
      />
      <LinkEmbed
        embed={{ url: 'https://a.test/c', title: 'A large one', image: PICTURE, large: true }}
      />
      <TicketChip
        ticketKey="HL-12"
        title="Damp in the tool store"
        status="Doing"
        onOpen={nothing}
      />
      <TicketChip ticketKey="HL-12" onOpen={nothing} />
    </div>
  ),
  'Lines of the system': () => (
    <div className="grid grid-cols-1">
      <DayDivider at={Date.now()} />
      <DayDivider at={Date.now() - YEAR} />
      <PinLine pin={{ by: 'Maud', messageId: 'm', at: 1 }} onOpen={nothing} onShowPins={nothing} />
      <JoinLine name="Ann" text="" mine={false} reactions={[]} onReact={nothing} />
      <JoinLine
        name="Ann"
        text=""
        mine={false}
        reactions={[{ emoji: '👋', count: 2, mine: false, names: ['Bob', 'Eve'] }]}
        onReact={nothing}
      />
      <ModLine mod={{ by: 'Maud', action: 'timeout', target: 'Joe', minutes: 60 }} />
      <BotEventLine
        event={{
          kind: 'spawned',
          member: pip,
          by: 'Maud',
          bot: 'Pip',
          prompt: 'keeps the tool list',
        }}
      >
        <SavedBotRequest text="/bot keeps the tool list" open={false} onOpenChange={nothing} />
      </BotEventLine>
    </div>
  ),
  'Where a conversation begins': () => (
    <div>
      <ChannelIntro
        title="Welcome to #tool-library"
        description="This is the start of the channel."
      />
      <ThreadIntro name="Damp in the tool store" archived gone />
      <CatchUpMessage reading onSource={nothing} onDismiss={nothing} />
      <CatchUpMessage
        reading={false}
        bullets={[{ text: 'The band saw is back', sources: [{ handle: '1' }] }]}
        onSource={nothing}
      />
      <ChatMessageSkeleton rows={2} />
    </div>
  ),
};
