/** One conversation: its log, and the composer over its end. */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import type { Unsent } from '#app/stores/unsent.ts';
import type { CatchUpSource } from '#backend/records/catch-up.ts';
import { formatReference } from '#common/texts/references.ts';
import {
  ChannelComposer,
  type ComposerActions,
  type ComposerHandle,
} from '#src/chat/composer/channel-composer.tsx';
import { uploads } from '#src/chat/composer/uploads.ts';
import { type SendingActions, takeOutArrived } from '#src/chat/composer/use-sending.ts';
import { rowsOf } from '#src/chat/lines/rows.ts';
import type { CatchUp } from '#src/chat/room/catch-up.ts';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import type { LineAuthor, PaneActions, ViewActions } from '#src/chat/view/actions.ts';
import {
  type ConversationKind,
  ConversationStart,
  MessageListLoader,
  type Welcome,
} from '#src/chat/view/conversation-start.tsx';
import { DropPane } from '#src/chat/view/drop-pane.tsx';
import { LineText } from '#src/chat/view/mention-pattern.tsx';
import { canEdit, menuOf } from '#src/chat/view/message-menu.ts';
import { Names } from '#src/chat/view/names.tsx';
import { startPoll } from '#src/chat/view/polls.ts';
import { type ProfileHandle, ProfilePopover } from '#src/chat/view/profile-popover.tsx';
import { timeline } from '#src/chat/view/timeline.tsx';
import { useArrivals } from '#src/chat/view/use-arrivals.ts';
import { useFinishedReplies } from '#src/chat/view/use-finished-replies.ts';
import { useJump } from '#src/chat/view/use-jump.ts';
import { thinking, useReplies } from '#src/chat/view/use-replies.ts';
import { getUnsent, saveUnsent, useUnsent } from '#src/drafts/drafts.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { syncFlag } from '#src/sync/sync-flags.ts';
import { isOwnPlace } from '#src/workspace/focus-composer.ts';
import { isLetter } from '#src/workspace/type-ahead.ts';
import { ComposerOlderBar } from '#storybook/src/components/app/composer/composer-bars.tsx';
import { ComposerDock } from '#storybook/src/components/app/composer/composer-dock.tsx';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { CatchUpMessage } from '#storybook/src/components/app/message/catch-up-message.tsx';
import { ChatMessageSkeleton } from '#storybook/src/components/app/message/message-layout.tsx';
import { MessageContextMenu } from '#storybook/src/components/app/message/message-menu.tsx';
import { ROW } from '#storybook/src/components/app/message-list/list-rows.ts';
import { MessageList } from '#storybook/src/components/app/message-list/message-list.tsx';
import { MessageListFindable } from '#storybook/src/components/app/message-list/message-list-findable.tsx';
import { MessageSwipe } from '#storybook/src/components/app/message-list/message-swipe.tsx';
import { OPEN } from '#storybook/src/components/app/message-list/open-popups.ts';
import { TypingLine } from '#storybook/src/components/app/typing-line.tsx';
import { LeavingContext } from '#storybook/src/components/ui/dialog.tsx';
import { time } from '#storybook/src/lib/format-time.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { offerWords } from '#storybook/src/lib/offer-words.ts';
import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';

type ChannelViewProps = {
  channelId: string;
  name: string;
  kind: ConversationKind;
  /** It stands in a server. */
  isServer: boolean;
  room: ChatRoom;
  /**
   * Oldest first: `isGone` takes the first line for the start of the loaded part, and `onEditLast`
   * searches from the end.
   */
  lines: readonly ChatLine[];
  actions: PaneActions;
  mentionables: readonly MemberLook[];
  typing: readonly MemberLook[];
  maxLength: number;
  /** Not everybody of the server reads it, and no bot at the person's screen either. */
  isPrivate?: boolean;
  timeout?: number | null | undefined;
  onSend: SendingActions['onSend'];
  onMeet: SendingActions['onMeet'];
  onCatchupSource?: ((source: CatchUpSource) => void) | undefined;
  /**
   * `bots` and `onAsk` are added below, from `mentionables` and the composer's handle.
   */
  welcome?: Omit<Welcome, 'onAsk' | 'bots'> | undefined;
  /** In place of the usual words where the conversation begins. */
  intro?: ReactNode;
  aboveComposer?: ReactNode;
};

/** So many messages stay of a channel in which thousands were written since it was opened. */
const KEPT = 500;

/** Also what opens there, which may not have the focus yet. */
const TAKES_LETTERS = `${EDITABLE}, ${OPEN}, [popover], dialog`;

/**
 * Chosen once, as the module loads. A component type that changed between draws would make React
 * mount the list anew.
 */
const ChatList = syncFlag('chat.list') ? MessageListFindable : MessageList;

/**
 * Turns `lines` into rows, the rows into the memoised `log`, and gives that to the list above the
 * composer. What is being answered or corrected lives in the drafts under `channelId`, not in
 * React state. The list and the composer get `act` and `compose`, two objects that stay the same
 * while their functions are replaced on every draw.
 */
export function ChannelView(props: ChannelViewProps) {
  const { channelId, name, kind, room, lines, actions, mentionables, typing, welcome } = props;
  const composer = useRef<ComposerHandle>(null);
  const profile = useRef<ProfileHandle>(null);
  const scroller = useRef<HTMLDivElement>(null);
  const { replying, edit } = useUnsent(channelId, begunIn);
  const editing = edit?.id;
  const [deleting, setDeleting] = useState<ChatLine>();
  // A counter rather than a flag, so that each send is a new value for the list's `toEnd`, also
  // when two follow each other.
  const [sent, setSent] = useState(0);
  const toEnd = () => setSent((count) => count + 1);
  // Put off until the current event and its draw are over, so nothing that they focus takes the
  // focus back.
  const focusComposer = () => void setTimeout(() => composer.current?.focus());

  const { openMessage } = actions;
  const { jump, target, flash } = useJump({ lines, focus: room.focus, openMessage });
  // Rows keep this one object, and read from it what holds when something is pressed.
  const act = useRef({} as ViewActions).current;
  // Refilled on each draw: the functions see the latest `lines` and `room`, while `act` itself
  // never changes and so never rebuilds `log`. `actions` is spread first, so the view's own
  // functions win over any of the same name.
  Object.assign(act, {
    ...actions,
    jump,
    focusComposer,
    reply({ id, at, author }: ChatLine) {
      // Asks the store at the moment of the press, because the `edit` of this draw comes without
      // its words.
      const { edit: open } = getUnsent(channelId);
      saveUnsent(channelId, {
        // A correction that has begun waits for its author.
        edit: open?.words === undefined ? undefined : open,
        replyTo: { id, at, name: author.name },
      });
      focusComposer();
    },
    startEdit(id: string | undefined) {
      const { edit: open } = getUnsent(channelId);
      // Saving again would replace the open correction with one that has no words.
      if (id && id === open?.id) {
        // Its box stands there already, with what was changed so far.
        document.getElementById(`message-${id}`)?.querySelector('textarea')?.focus();
        return;
      }
      // The save below replaces the other correction, so its words are offered back first. Without
      // an `id` the person is closing the box, and nothing is offered.
      if (id && open?.words) offerWords('You were changing another message', open.words);
      const line = lines.find((each) => each.id === id);
      // An `id` that is undefined or not among the lines closes the box. `at` is kept because
      // `isGone` needs it when the message is no longer loaded.
      saveUnsent(channelId, { edit: line && { id: line.id, at: line.at } });
    },
    editedWords: () => getUnsent(channelId).edit?.words,
    keepWords(words: string) {
      const { edit: now } = getUnsent(channelId);
      // Words that come after the correction has ended are dropped; saving them would open it
      // again.
      if (now) saveUnsent(channelId, { edit: { ...now, words } });
    },
    askDelete(line: ChatLine, now: boolean) {
      if (now) void attempt(actions.remove(line.id), "Couldn't delete that.");
      else setDeleting(line);
    },
    loadOlder: room.loadOlder,
    loadNewer: () => room.loadNewer?.(),
    dismissCatchUp: room.dismissCatchUp,
    openSource: (source) => props.onCatchupSource?.(source),
    say: (text: string) => composer.current?.say(text),
    showProfile: (author: LineAuthor, anchor: Element) => profile.current?.show(author, anchor),
  } satisfies ViewActions);

  const isProject = kind === 'project';
  const replies = useReplies(lines);
  useFinishedReplies(replies);
  // Holds a key only for what has to be cleared: a deleted message that was being answered gives
  // `{ replyTo: undefined }`, and `edit` isn't touched by the save. That is also why the effect
  // asks with `in`.
  const gone = {
    ...(replying && isGone(replying, lines, room) && { replyTo: undefined }),
    ...(edit && isGone(edit, lines, room) && { edit: undefined }),
  };
  // `gone` is a new object on each draw and would run the effect every time; this boolean changes
  // only when something goes or has been cleared.
  const isAnyGone = Object.keys(gone).length > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is gone is looked up as it goes
  useEffect(() => {
    if (!isAnyGone) return;
    // Read before the save below, which clears them.
    const words = 'edit' in gone && getUnsent(channelId).edit?.words;
    if (words) offerWords('The message you were changing was deleted', words);
    saveUnsent(channelId, gone);
  }, [isAnyGone, channelId]);

  const { sending } = room;
  useEffect(() => {
    // Nothing is taken out while `sending` holds. The effect runs again when that ends or when
    // lines arrive.
    if (!sending) takeOutArrived(channelId, lines);
  }, [sending, channelId, lines]);

  const { loaded, done, failed, unreadFrom, catchUp, loadNewer, jumpToPresent } = room;
  const arrivals = useArrivals(lines, loaded);
  // Memoised because `log` depends on it: a new array on each draw would build the whole log each
  // time.
  const bots = useMemo(() => mentionables.filter(({ bot }) => bot), [mentionables]);
  const rows = useMemo(
    () => rowsOf(lines, { done, canUndo: actions.canUndo, pending: isProject }, replies),
    [lines, replies, done, actions.canUndo, isProject],
  );
  const { intro } = props;
  const replyingTo = replying?.id;
  // The log only needs to know whether there is something newer. With the function itself as a
  // dependency, a new function would rebuild it.
  const hasNewer = !!loadNewer;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the welcome differs by what is offered and done
  const log = useMemo(() => {
    // Changes when lines come in at either end: older ones bring another first id, newer ones
    // another count.
    const part = `${lines[0]?.id} ${lines.length}`;
    const loader = (onLoad: () => void) => (
      <MessageListLoader onLoad={onLoad} part={part} failed={failed} />
    );
    const start = () =>
      intro ?? (
        <ConversationStart
          name={name}
          kind={kind}
          welcome={
            welcome && {
              ...welcome,
              bots,
              // The composer is looked up when a bot is pressed, not when the log is built.
              onAsk: (bot) => composer.current?.add(callOf(bot)),
            }
          }
        />
      );
    // Stands in place of the lines until the first page is there: a failed load shows the panel, a
    // running one the skeleton.
    const unloaded = () =>
      failed ? <LoadFailedPanel what="messages" className="py-16" /> : <ChatMessageSkeleton />;
    const bottom = [];
    if (catchUp) bottom.push({ key: '~catchup', element: drawCatchUp(catchUp, act) });
    if (loaded && hasNewer) {
      // Goes through `act`, so a log built earlier still calls the `loadNewer` of the latest draw.
      bottom.push({ key: '~newer', element: loader(() => act.loadNewer()) });
    }
    // The top has three cases: the placeholder before the first load, the start of the
    // conversation once `done`, and otherwise a loader for older lines. A `done` from before the
    // load would not count, as `loaded` is asked first.
    return timeline({
      rows,
      act,
      arrivals,
      unreadFrom,
      done,
      editing,
      flash,
      replying: replyingTo,
      top: !loaded ? unloaded() : done ? start() : loader(() => act.loadOlder()),
      bottom,
    });
  }, [
    rows,
    act,
    arrivals,
    unreadFrom,
    editing,
    flash,
    replyingTo,
    loaded,
    done,
    failed,
    hasNewer,
    catchUp,
    intro,
    bots,
    name,
    kind,
    welcome?.done.length,
    welcome?.serverName,
    !!welcome?.onInvite,
    !!welcome?.onStartProject,
    !!welcome?.onTryBot,
  ]);
  // The target may not be among the rows yet. The index is -1 then, and the list gets no target
  // until a later draw finds it.
  const targetIndex = target ? log.indexOf(target.id) : -1;
  const lineOf = (element: Element) =>
    log.lineAt(element.closest(`[${ROW}]`)?.getAttribute(ROW) ?? '');

  const compose = useRef({} as ComposerActions).current;
  // Refilled on each draw like `act`, so the composer can keep the object.
  Object.assign(compose, {
    isCurrent: room.sendCurrent,
    onSend: props.onSend,
    onMeet: props.onMeet,
    onSent(replyTo) {
      toEnd();
      // While the message was on its way the person may have chosen another one to answer. If it
      // went out as an answer to `a` and they now answer `b`, `b` stays.
      if (getUnsent(channelId).replyTo?.id === replyTo) {
        saveUnsent(channelId, { replyTo: undefined });
      }
    },
    onStartPoll: (poll) => startPoll(channelId, poll),
    onCancelReply: () => saveUnsent(channelId, { replyTo: undefined }),
    onType: room.notifyTyping,
    // Moves the focus to the log; `preventScroll` keeps the place that is being read.
    onSilenced: () => scroller.current?.focus({ preventScroll: true }),
    onEditLast() {
      // A line that is still going out is passed over, so the newest message that has arrived and
      // can be edited opens.
      const last = lines.findLast((line) => canEdit(line) && !line.outgoing);
      if (last) act.startEdit(last.id);
    },
  } satisfies ComposerActions);
  const mark = MARKS[kind];
  const place = mark + name;

  return (
    <Names mentionables={mentionables} profile={actions.profile}>
      <DropPane
        title={`Drop to upload to ${place}`}
        onFiles={(files) => {
          uploads.attach(channelId, files);
          focusComposer();
        }}
      >
        <MessageSwipe
          onReply={(id) => {
            const line = lines.find((each) => each.id === id);
            if (line) act.reply(line);
          }}
          className="contents"
        >
          <MessageContextMenu
            menuAt={(element) => {
              // Whoever edits wants the browser's menu, with its words and "Paste".
              if (element.closest('textarea')) return;
              const line = lineOf(element);
              // As with the textarea, nothing is returned and no menu of ours opens: not for a row
              // still on its way, nor for the parts of a row outside its message.
              if (!line || line.outgoing || !element.closest('[data-message]')) return;
              return {
                label: `${line.author.name}’s message at ${time(line.at)}`,
                items: menuOf(line, act),
              };
            }}
            // Whoever has pressed a reaction, or deleted something, goes on writing.
            onKeyDown={(event) => {
              // This `log` is the element that holds the handler, not the memoised rows above.
              const { currentTarget: log, target } = event;
              // React passes on keys from popups that are drawn elsewhere in the document but
              // belong to this tree. `contains` leaves those out.
              if (!isLetter(event) || !(target instanceof Element) || !log.contains(target)) return;
              // The whole conversation may stand in a dialog, which takes none.
              const isTaken = log.contains(target.closest(TAKES_LETTERS));
              // Without a match, `closest` gives null and `contains(null)` is false, so the letter
              // isn't taken. Focus moves during keydown, so the letter itself already lands in the
              // composer.
              if (!isTaken && isOwnPlace(target)) composer.current?.focus();
            }}
            data-agent-hidden={props.isPrivate ? '' : undefined}
            className="contents"
          >
            {!loaded && failed && !lines.length ? (
              <LoadFailedPanel what="messages" className="flex-1" />
            ) : (
              <ChatList
                scrollRef={scroller}
                rows={log}
                head={lines[0]?.id}
                reset={channelId}
                toEnd={sent}
                target={
                  target && targetIndex >= 0 ? { index: targetIndex, n: target.n } : undefined
                }
                keep={editing}
                onLong={() => room.forgetOlder(KEPT)}
                onPresent={jumpToPresent}
              />
            )}
          </MessageContextMenu>
        </MessageSwipe>
        <ComposerDock isPrivate={props.isPrivate}>
          {props.aboveComposer}
          <TypingLine who={isProject ? typing : [...typing, ...thinking(replies)]} />
          <ComposerOlderBar
            open={!!jumpToPresent}
            onJump={() => {
              // The bar goes with what it led out of.
              scroller.current?.focus({ preventScroll: true });
              toEnd();
              jumpToPresent?.();
            }}
          />
          <ChannelComposer
            ref={composer}
            channelId={channelId}
            maxLength={props.maxLength}
            pending={room.sending}
            act={compose}
            {...composerWords(kind, name, props.isPrivate)}
            mentionables={mentionables}
            isServer={props.isServer}
            timeout={props.timeout}
            replyTo={replying}
            reading={catchUp?.text === null}
          />
        </ComposerDock>
      </DropPane>
      <ProfilePopover ref={profile} profile={actions.profile} />
      {deleting && (
        <LeavingContext value={isGone(deleting, lines, room)}>
          <ConfirmDialog
            title="Delete message?"
            description="It's deleted for everyone, with its files. Hold Shift when you click delete to skip this."
            action="Delete"
            onConfirm={() => attempt(actions.remove(deleting.id), "Couldn't delete that.")}
            onClose={() => setDeleting(undefined)}
          />
        </LeavingContext>
      )}
    </Names>
  );
}

/**
 * A `text` of null means that the catch-up is still being read; the body then stays empty.
 */
const drawCatchUp = (catchUp: CatchUp, act: ViewActions) => (
  <CatchUpMessage
    reading={catchUp.text === null}
    bullets={catchUp.bullets}
    onSource={act.openSource}
    onDismiss={act.dismissCatchUp}
  >
    {catchUp.text && <LineText text={catchUp.text} />}
  </CatchUpMessage>
);

const MARKS = { channel: '#', thread: '#', dm: '@', group: '', project: '' } as const;

/**
 * The placeholder is what is seen in the empty field and may be shortened; the label names the
 * field in full.
 */
function composerWords(kind: ConversationKind, name: string, isPrivate = false) {
  if (kind === 'thread') {
    // Most threads are called after a message, and bots may hear what a field is called.
    const label = isPrivate ? 'Reply in thread' : `Reply in thread ${name}`;
    return { placeholder: 'Reply in thread', label };
  }
  if (kind === 'project') {
    return { placeholder: 'Message the coordinator', label: 'Message the coordinator' };
  }
  // Threads and projects have returned by now, so this gives `Message #general` for a channel and
  // `Message @` before a name in a direct chat; a group has no mark.
  const to = `Message ${MARKS[kind]}`;
  return { placeholder: to + cut(name), label: to + name };
}

const MAX_NAME = 32;

/**
 * The ellipsis counts towards the limit: a name of 32 characters stays whole, one of 40 becomes
 * its first 31 and `…`. Spaces before the cut go, so the result may be shorter.
 */
const cut = (name: string) =>
  name.length > MAX_NAME ? `${name.slice(0, MAX_NAME - 1).trimEnd()}…` : name;

const callOf = ({ name, seed }: MemberLook) =>
  `${seed ? formatReference({ kind: 'bot', id: seed, label: name }) : `@${name}`} `;

/** The words of a correction draw nothing here. */
const begunIn = ({ replyTo, edit }: Unsent) => ({
  replying: replyTo,
  edit: edit && { id: edit.id, at: edit.at },
});

/** The message was deleted: the loaded part would hold it. */
function isGone(
  line: NonNullable<Unsent['edit']>,
  lines: readonly ChatLine[],
  room: ChatRoom,
): boolean {
  // Before the first load a missing line says nothing, and one that is there isn't gone.
  if (!room.loaded || lines.some(({ id }) => id === line.id)) return false;
  const [first] = lines;
  // Missing counts only if the loaded part reaches back to the line's time. With lines from 100 to
  // 200, one at 50 may just not be loaded, unless `done` says that nothing older exists. Without
  // any lines only `done` can tell.
  const reachesBack = room.done || (!!first && first.at <= line.at);
  // The same for the other end: of those lines, one at 150 is gone, while one at 250 is gone only
  // if `latest` holds.
  return reachesBack && (room.latest || lines.some(({ at }) => at >= line.at));
}
