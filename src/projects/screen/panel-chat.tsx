/** A thread or a bot's chat that was opened in the panel of a project. */
import { Archive, ArchiveRestore, ArrowLeft } from 'lucide-react';
import type { Project } from '#backend/records/project.ts';
import { WithRoom } from '#src/chat/panes/with-room.tsx';
import { ProjectChatPane } from '#src/projects/screen/project-chat-pane.tsx';
import { ThreadModel } from '#src/projects/screen/thread-model.tsx';
import { resolveThread } from '#src/projects/threads/thread-actions.ts';
import { useIsGone } from '#src/projects/use-is-gone.ts';
import { refetchProject, useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { roomHere } from '#src/workspace/place-store.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { threadTitle } from '#storybook/src/lib/project-work/thread-title.ts';
import { threadStateLine } from '#storybook/src/lib/project-work/threads.ts';

/**
 * `chatId` is either a bot's id or a thread's id; `chatIn` finds out which.
 */
type ChatProps = { groupId: string; chatId: string };

/** Where a chat of the panel is, and who works there. Nothing once it is gone. */
function chatIn({ team, threads }: Pick<Project, 'team' | 'threads'>, chatId: string) {
  // Bots are tried first, and a match needs a `threadUrl` too. A bot without one falls through to
  // the search among threads.
  const bot = team.find(({ id, threadUrl }) => id === chatId && threadUrl);
  if (bot) {
    // The channel is picked in the order `threadId`, `channelId`, bot id. A bot with id b1 and
    // neither of the others gives channel b1 and `thread: false`; with `threadId` t1 it gives t1
    // and `thread: true`.
    const { name, threadId, channelId = bot.id, chatName } = bot;
    return {
      worker: bot,
      chat: {
        channelId: threadId ?? channelId,
        name,
        botName: name,
        thread: threadId !== undefined,
        topic: chatName,
      },
    };
  }
  // An id that matches neither a bot nor a thread returns undefined, which `PanelChat` takes as a
  // chat that isn't there.
  const thread = threads.find(({ id }) => id === chatId);
  if (!thread) return;
  // A thread may have no worker. Then the title is made from the thread's name alone and the topic
  // stays undefined.
  const worker = team.find(({ threadId }) => threadId === chatId);
  // `archived` is set in this branch alone. `PanelChat` tells a thread from a bot's chat by it,
  // and offers resolving only where it is defined.
  return {
    worker,
    archived: thread.archived,
    chat: {
      channelId: chatId,
      name: threadTitle(thread.name, worker?.name),
      thread: true,
      topic: worker && threadStateLine(worker),
    },
  };
}

export function PanelChat({ groupId, chatId }: ChatProps) {
  // Undefined both while the project has no data and when the chat isn't found in it, so `isKnown`
  // below has to tell the two apart.
  const open = useProject(groupId, ({ data }) => data && chatIn(data, chatId));
  const canEdit = useProject(groupId, ({ data }) => !!data?.canEdit);
  // While the project's attention lies on this chat, `readOnView` is switched off for its room.
  const attended = useWhere(groupId, ({ attention }) => attention?.channelId === chatId);
  const room = usePlace(roomHere);
  const isKnown = useProject(groupId, ({ data }) => data !== undefined);
  // The id is passed on only when the project has data and the chat isn't in it. During loading it
  // is undefined, so a chat that is merely late isn't asked about as a missing one.
  const isGone = useIsGone(groupId, isKnown && !open ? chatId : undefined);
  // Built before the early return because both outcomes need it: a chat that can't be shown must
  // still offer the way back to the overview.
  const back = (
    <Button
      variant="ghost"
      size="icon"
      aria-label="Back to threads"
      title="Back"
      onClick={() => moveIn(groupId, (where) => choose(where, 'overview'))}
      className="-ms-1.5"
    >
      <ArrowLeft className="rtl:rotate-180" />
    </Button>
  );
  // The status paragraph is rendered from the start and stays empty until `isGone` holds, so
  // loading shows no false message and the later text lands in an existing live region.
  if (!open || room === undefined) {
    return (
      <div className="flex items-center gap-1 p-margin">
        {back}
        <p role="status" className="text-muted-foreground text-note">
          {isGone && 'This chat is no longer available.'}
        </p>
      </div>
    );
  }
  // `archived` false is a real value here, which is why the controls test for undefined and not
  // for truth: an open thread has to show its resolve button.
  const { chat, worker, archived } = open;
  return (
    <div data-channel={chat.channelId} className="flex min-h-0 flex-1 flex-col">
      <WithRoom room={room} channelId={chat.channelId} readOnView={!attended}>
        {(shown) => (
          <ProjectChatPane
            groupId={groupId}
            room={shown}
            chat={chat}
            leading={back}
            belowHeader={
              worker && <Entries of="projectWorker" groupId={groupId} botId={worker.id} />
            }
            trailing={
              canEdit &&
              archived !== undefined && (
                <>
                  {worker?.canEditModel && (
                    <ThreadModel bot={worker} onSaved={() => void refetchProject(groupId)} />
                  )}
                  <ResolveButton groupId={groupId} threadId={chatId} archived={archived} />
                </>
              )
            }
          />
        )}
      </WithRoom>
    </div>
  );
}

type ResolveButtonProps = { groupId: string; threadId: string; archived: boolean };

/**
 * One button for both directions: it sends the opposite of `archived`, so an open thread is sent
 * true and a resolved one false.
 */
function ResolveButton({ groupId, threadId, archived }: ResolveButtonProps) {
  const label = archived ? 'Reopen thread' : 'Resolve thread';
  return (
    <Button
      variant="ghost"
      size="icon"
      label={label}
      data-agent-confirm={`${archived ? 'Reopens' : 'Resolves'} this thread for everybody`}
      onClick={() => void resolveThread(groupId, threadId, !archived)}
    >
      {archived ? <ArchiveRestore /> : <Archive />}
    </Button>
  );
}
