/*
 * Draws one entry of a conversation's log, with a day divider above it where newDay is set. Lines
 * marked by joined, mod, pin or event go to SystemLine. The others go to Message, which builds a
 * body, sets it below a header or as a continuation, and adds swiping and a toolbar. What may be
 * done with a line is decided in message-menu.ts, so that toolbar and menu agree.
 */
import { memo, useEffect, useState } from 'react';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { MessageBody } from '#src/chat/view/message-body.tsx';
import { canEdit, isActive, menuOf, reactTo, stopOf } from '#src/chat/view/message-menu.ts';
import { SystemLine } from '#src/chat/view/system-line.tsx';
import { MessageTicketChip } from '#src/chat/view/tickets.tsx';
import { ThreadChip } from '#storybook/src/components/app/message/chips.tsx';
import { MessageActions } from '#storybook/src/components/app/message/message-actions.tsx';
import {
  ChatMessage,
  ChatMessageContinued,
  ChatMessageMeta,
  ChatMessageRow,
} from '#storybook/src/components/app/message/message-layout.tsx';
import { NotSentLine } from '#storybook/src/components/app/message/notes.tsx';
import { ReplyQuote } from '#storybook/src/components/app/message/quotes.tsx';
import { Reactions } from '#storybook/src/components/app/message/reactions.tsx';
import { DayDivider } from '#storybook/src/components/app/message/separators.tsx';
import { MessageSwipeRow } from '#storybook/src/components/app/message-list/message-swipe.tsx';
import { useIsNew } from '#storybook/src/hooks/use-kept.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { time } from '#storybook/src/lib/format-time.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

/** A row that has been on its way for longer shows that it is. */
export const STALL_MS = 5_000;

/**
 * The row is memoized and these are compared one by one by identity. A changed line must therefore
 * come as a new object: one that is changed in place wouldn't be drawn again.
 */
type MessageRowProps = {
  line: ChatLine;
  /** Always the same object: what it holds is read when something is pressed. */
  act: ViewActions;
  newDay: boolean;
  continued: boolean;
  undoable: boolean;
  retryable: boolean;
  editing: boolean;
  flash: boolean;
  replying: boolean;
  /**
   * Stays true for as long as the set of arrivals holds the id, so Message joins it with useIsNew
   * before it lets the row come in.
   */
  arrived: boolean;
  threadArrived: boolean;
  embedsArrived: boolean;
  /**
   * Message doesn't read this itself; it reaches MessageBody with the other props.
   */
  waiting: string | undefined;
};

/** One line of a conversation. Thousands of them pass by while only few change. */
export const MessageRow = memo((props: MessageRowProps) => {
  const { line, act, newDay } = props;
  const { joined, mod, pin, event } = line;
  return (
    <>
      {newDay && <DayDivider at={line.at} />}
      {joined || mod || pin || event ? (
        <SystemLine line={line} act={act} threadArrived={props.threadArrived} />
      ) : (
        <Message {...props} />
      )}
    </>
  );
});

function Message(props: MessageRowProps) {
  const { line, act, continued, editing, flash, replying, arrived, threadArrived } = props;
  const { id, author, at, outgoing, replyTo, thread, reply, reactions, problem } = line;
  const stalled = useStalled(line);
  const isNew = useIsNew();
  const clock = time(at);
  const react = (emoji: string) => void reactTo(act, id, emoji);

  // Both layouts below take this same body. While outgoing is set, the ticket chip and the
  // reactions are left out; once it is 'failed', the line for sending again or discarding joins
  // in.
  const body = (
    // What sets itself a narrower limit keeps that.
    <div className="grid grid-cols-1 justify-items-start gap-2 [:where(&>*)]:max-w-full">
      <MessageBody {...props} />
      {thread && (
        <ThreadChip thread={thread} arrived={threadArrived} onOpen={() => act.openThread?.(id)} />
      )}
      {act.tickets && !outgoing && <MessageTicketChip tickets={act.tickets} messageId={id} />}
      {!outgoing && <Reactions reactions={reactions} onReact={react} />}
      {outgoing === 'failed' && (
        <NotSentLine
          problem={problem}
          onRetry={() => act.resend(id)}
          onDelete={() => act.discard(id)}
        />
      )}
    </div>
  );
  // Stands bare while the line is edited and inside MessageSwipeRow otherwise. That is another
  // element at the same place, so React mounts the content anew when editing begins or ends, and
  // state kept inside it doesn't last.
  const content = (
    <>
      {replyTo && <ReplyQuote reply={replyTo} onJump={() => act.jump(replyTo.id, replyTo.at)} />}
      {continued ? (
        <ChatMessageContinued time={clock}>{body}</ChatMessageContinued>
      ) : (
        <ChatMessage
          author={author}
          time={clock}
          meta={
            isActive(line) &&
            reply?.for && <ChatMessageMeta>Working for {reply.for}</ChatMessageMeta>
          }
          onProfile={act.profile?.(line) ? (anchor) => act.showProfile(line, anchor) : undefined}
        >
          {body}
        </ChatMessage>
      )}
    </>
  );
  // The menu is passed as a function and built when it is called, whereas canEdit and stopOf are
  // asked at every drawing, because they decide which buttons the toolbar has.
  return (
    <div className={cn(!continued && 'pt-3.25')}>
      <ChatMessageRow
        id={`message-${id}`}
        data-message={id}
        sending={stalled}
        arrived={arrived && isNew}
        flash={flash}
        mentioned={line.mentionsMe}
        replying={replying}
      >
        {editing ? (
          content
        ) : (
          <MessageSwipeRow value={id} disabled={!!outgoing}>
            {content}
          </MessageSwipeRow>
        )}
        {!editing && !outgoing && (
          <MessageActions
            continued={continued}
            onReact={react}
            onReply={() => act.reply(line)}
            onThread={act.openThread && (() => act.openThread?.(id))}
            threaded={!!thread}
            onEdit={canEdit(line) ? () => act.startEdit(id) : undefined}
            onStop={stopOf(line, act)}
            more={() => menuOf(line, act)}
          />
        )}
      </ChatMessageRow>
    </div>
  );
}

/**
 * True once a line has been sending for STALL_MS, counted from its own time and not from when the
 * row was mounted.
 */
function useStalled({ outgoing, at }: ChatLine): boolean {
  const sending = outgoing === 'sending';
  // Holds the time of the attempt that stalled and not a mere flag. An attempt with another time
  // no longer equals it, so the sign goes without a reset.
  const [stalledSince, setStalledSince] = useState<number>();
  useEffect(() => {
    if (!sending) return;
    // With at 10,000 and the clock at 12,000 this waits 3,000 ms. A row mounted at 20,000 gets a
    // negative delay, which fires as soon as it can.
    const timer = setTimeout(() => setStalledSince(at), at + STALL_MS - Date.now());
    // Runs when the line is no longer sending, when its time changes and when the row goes, so an
    // old timer can't mark a later attempt.
    return () => clearTimeout(timer);
  }, [sending, at]);
  // One that is tried again begins anew.
  return sending && stalledSince === at;
}
