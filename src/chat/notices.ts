/** What the chat tells the person in toasts. */
import type { RoomBot } from '#backend/records/bot.ts';
import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { DISMISS, toast } from '#storybook/src/lib/toast.ts';

/** A message failed where nobody saw it. A later one of the same channel takes the notice over. */
export function tellNotSent({ channelId, where }: OutboxRow) {
  toast.error(`Your message ${where?.label ?? 'in another chat'} wasn't sent.`, {
    id: `not-sent:${channelId}`,
    ...(where && { action: { label: 'Show', onClick: where.show } }),
  });
}

/** Somebody called a bot that works for others only: it says nothing to them. */
export function tellUnanswered(bot: string, takesSeat: boolean) {
  toast(`${bot} won't answer you here`, {
    id: 'bot-unanswered',
    description: takesSeat
      ? 'In this server, people with a seat ask bots.'
      : 'You need permission to ask bots.',
    ...(takesSeat && {
      action: { label: 'See seats', onClick: () => openSettings('server-people', 'server-seats') },
    }),
  });
}

/** It rests by itself, or with all bots of its project. */
export function tellPaused({ name, paused }: Pick<RoomBot, 'name' | 'paused'>) {
  toast(`${name} won't answer you now`, {
    id: 'bot-unanswered',
    description: paused
      ? 'It is paused. Ask it again once it works.'
      : 'Bot work is paused in this project. What you write waits until it resumes.',
  });
}

export function tellSourceMissing() {
  toast.error('Source unavailable', { id: 'catchup-source-unavailable' });
}

export function tellBackendUpdated() {
  toast('The backend was updated.', {
    id: 'backend-updated',
    duration: Number.POSITIVE_INFINITY,
    action: { label: 'Reload', onClick: () => location.reload() },
    cancel: DISMISS,
  });
}

/** A message was deleted, and can be brought back for a while. */
export function offerUndo(id: string) {
  toast('Message deleted', { action: { label: 'Undo', onClick: () => restore(id) } });
}

async function restore(id: string) {
  try {
    const restored = await rpc.messages.restore({ id });
    if (!restored?.id) toast.error("It's too late to bring that message back");
  } catch (error) {
    toast.error(sayError(error));
  }
}
