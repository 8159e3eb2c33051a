/** A thread beside the channel that it started in. */
import { Archive, ArchiveRestore, MessagesSquare, X } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { MessageRecord } from '#backend/records/message.ts';
import type { OwnRecord } from '#backend/records/person.ts';
import type { ThreadDetail } from '#backend/records/thread.ts';
import { useAuthor } from '#src/chat/lines/people.ts';
import { tellSourceMissing } from '#src/chat/notices.ts';
import { ChannelPane, type ChannelPaneProps } from '#src/chat/panes/channel-pane.tsx';
import { WithRoom } from '#src/chat/panes/with-room.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { wordsBegun } from '#src/drafts/drafts.ts';
import { attempt, NOT_THROUGH, succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { PinsButton } from '#src/pins/pins-button.tsx';
import { cardProps } from '#src/search/card-props.ts';
import { ThreadProject } from '#src/threads/thread-project.tsx';
import { entryOf } from '#src/workspace/features.ts';
import { focusComposer, focusMessages } from '#src/workspace/focus-composer.ts';
import { JumpOnOpen } from '#src/workspace/jump-on-open.ts';
import { usePlace } from '#src/workspace/place.ts';
import { mayAskBots } from '#src/workspace/place-store.ts';
import type { MessageTarget } from '#src/workspace/side-panel.ts';
import { MarkButton } from '#storybook/src/components/app/mark-picker/mark-button.tsx';
import { ThreadIntro } from '#storybook/src/components/app/message/intros.tsx';
import { MessageCard } from '#storybook/src/components/app/panels/message-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { type Mark, markRecord } from '#storybook/src/lib/marks.ts';
import { offerWords } from '#storybook/src/lib/offer-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * What the place decides for the pane. The panel sets the rest itself, such as the channel, the
 * title and the introduction.
 */
type GivenProps = Pick<
  ChannelPaneProps,
  'mentionables' | 'canPin' | 'moderate' | 'timeout' | 'profile' | 'onCatchupSource'
>;

type ThreadPanelProps = {
  /** What the place gives to the pane of a room. */
  paneProps: (room: ChatRoom) => GivenProps;
  me: OwnRecord;
  /** That of the channel. */
  room: string;
  /**
   * Serves as a channel id too: the thread's messages, pins and drafts are all kept under it.
   */
  threadId: string;
  /**
   * The message to jump to on opening. Its `exact` also decides whether a missing thread is told
   * of.
   */
  focus?: MessageTarget | undefined;
  /**
   * Only takes the panel away. Where the keyboard focus goes next is up to whoever calls it.
   */
  onClose: () => void;
  /** Shows the message that the thread started from in its channel. */
  onJump: (message: MessageRecord) => void;
};

/**
 * Draws the thread as a channel pane of its own. The messages don't wait for the thread's details:
 * until those arrive the title is "Thread", and the introduction, the mark and the buttons for
 * managing are left out.
 */
export function ThreadPanel({
  room,
  threadId,
  focus,
  onClose,
  onJump,
  me,
  paneProps,
}: ThreadPanelProps) {
  // Undefined until there is an answer, and null when the thread is gone. Only null closes the
  // panel.
  const { data: thread } = useQuery('threads.get', { threadId });
  const asksBots = usePlace(mayAskBots);
  // Kept here because two places open the pins: the pane itself and the button in its header.
  const [pinsOpen, setPinsOpen] = useState(false);
  // Taken once, on the first render, before anything in the panel can take the focus. Later
  // renders keep this first element.
  const [openedFrom] = useState(() => document.activeElement);
  // For the close button only. ThreadAvailability gets the plain onClose, since it moves the focus
  // by itself.
  const close = () => {
    onClose();
    const isThere = openedFrom instanceof HTMLElement && openedFrom.isConnected;
    // The body is the active element when nothing has the focus, and an element may have left the
    // page since. In both cases the composer takes the focus.
    if (isThere && openedFrom !== document.body) openedFrom.focus();
    else focusComposer();
  };

  // The project button needs `manage` and a registered project kind. A moved thread then shows it
  // to people who may not ask bots too, so that they can take it back. One with `project` set but
  // `moved` false doesn't get it. The key on JumpOnOpen joins id and time, so another target
  // mounts it again and jumps again.
  return (
    <section aria-label="Thread" data-channel={threadId} className="flex h-full min-h-0 flex-col">
      <ThreadAvailability
        threadId={threadId}
        info={thread}
        exact={focus?.exact}
        onClose={onClose}
      />
      <WithRoom room={room} channelId={threadId}>
        {(shown) => (
          <>
            {focus && (
              <JumpOnOpen
                key={`${focus.id} ${focus.at}`}
                room={shown}
                channelId={threadId}
                to={focus}
              />
            )}
            <ChannelPane
              {...paneProps(shown)}
              me={me}
              room={shown}
              channel={{ _id: threadId, name: thread?.name ?? 'Thread' }}
              thread
              titleControl={thread && <ThreadMark threadId={threadId} thread={thread} />}
              onShowPins={() => setPinsOpen(true)}
              intro={<Intro threadId={threadId} thread={thread} onJump={onJump} />}
              trailing={
                <>
                  {thread?.manage &&
                    (thread.moved || (asksBots && !thread.project)) &&
                    hasProjects() && (
                      <ThreadProject threadId={threadId} serverId={room} moved={thread.moved} />
                    )}
                  {thread?.manage && (
                    <ArchiveButton threadId={threadId} archived={thread.archived} />
                  )}
                  <PinsButton
                    channelId={threadId}
                    open={pinsOpen}
                    onOpenChange={setPinsOpen}
                    onJump={({ id, created_at }) => shown.jump(threadId, id, created_at)}
                  />
                  <Button variant="ghost" size="icon" label="Close thread" onClick={close}>
                    <X />
                  </Button>
                </>
              }
            />
          </>
        )}
      </WithRoom>
    </section>
  );
}

/**
 * Asked at render rather than on import, so it follows the features that are set at that time.
 */
const hasProjects = () => entryOf('channelKinds', 'project') !== undefined;

type ThreadAvailabilityProps = {
  threadId: string;
  /**
   * Undefined while the answer is awaited, which must not count as gone.
   */
  info: ThreadDetail | null | undefined;
  exact: boolean | undefined;
  onClose: () => void;
};

/** A thread that is gone, or that the person may no longer see, closes. */
function ThreadAvailability({ threadId, info, exact, onClose }: ThreadAvailabilityProps) {
  const gone = info === null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: told once, when it is gone
  useEffect(() => {
    // The effect also runs on mount, when the answer is usually still awaited.
    if (!gone) return;
    // Words begun come before the notice about a missing source: they are offered back even when
    // `exact` is set. With neither, the panel closes without a word.
    const words = wordsBegun(threadId);
    if (words) offerWords('That thread is gone: it was deleted or made private', words);
    else if (exact) tellSourceMissing();
    // The focus moves after the close, to the messages, as the composer of this thread goes away
    // with the panel.
    onClose();
    focusMessages();
  }, [gone]);
  return null;
}

type ThreadMarkProps = { threadId: string; thread: ThreadDetail };

/**
 * Shows the thread's mark to everybody who sees the thread. Without `manage` the button gets no
 * onChange.
 */
function ThreadMark({ threadId, thread }: ThreadMarkProps) {
  const change = (mark: Mark | null) =>
    attempt(rpc.threads.setMark({ threadId, ...markRecord(mark) }), NOT_THROUGH);
  return (
    <MarkButton
      key={threadId}
      mark={thread.mark}
      fallback={MessagesSquare}
      label="Change the thread's icon and color"
      onChange={thread.manage ? change : undefined}
    />
  );
}

function ArchiveButton({ threadId, archived }: { threadId: string; archived: boolean }) {
  const label = archived ? 'Unarchive thread' : 'Archive thread';
  // Sends the state that is wanted, not a switch, so sending it twice asks for the same thing.
  const set = (next: boolean) => rpc.threads.archive({ threadId, archived: next });
  const toggle = async () => {
    // Nothing is announced unless the change went through. For a thread that isn't archived, the
    // click sends true and Undo sends false: `archived` is the value from the render that was
    // clicked, even if the thread has been drawn anew since.
    if (!(await succeeds(set(!archived)))) return;
    toast(archived ? 'Thread unarchived' : 'Thread archived', {
      action: { label: 'Undo', onClick: () => succeeds(set(archived)) },
    });
  };
  return (
    <Button
      variant="ghost"
      size="icon"
      label={label}
      data-agent-confirm={`${archived ? 'Unarchives' : 'Archives'} this thread for everybody`}
      onClick={toggle}
    >
      {archived ? <ArchiveRestore /> : <Archive />}
    </Button>
  );
}

type IntroProps = {
  threadId: string;
  thread: ThreadDetail | null | undefined;
  onJump: (message: MessageRecord) => void;
};

/** Nothing until it is known what the thread is about: the chat would greet people to one called "Thread". */
function Intro({ threadId, thread, onJump }: IntroProps): ReactNode {
  const authorOf = useAuthor();
  // Covers both the awaited answer and a thread that is gone.
  if (!thread) return null;
  const { name, archived, starter } = thread;
  // A forum's post begins with its message, which follows at once.
  const isElsewhere = starter?.channel_id !== threadId;
  // Without a starter the introduction says that it is gone, and there is no card.
  return (
    <ThreadIntro name={name} archived={archived} gone={!starter}>
      {starter && isElsewhere && (
        <MessageCard {...cardProps(starter, authorOf)} onClick={() => onJump(starter)} />
      )}
    </ThreadIntro>
  );
}
