/** Copies a message into another conversation or channel. */
import { isListed } from '#src/channels/channel-kinds.ts';
import { dmLabel, dmMember } from '#src/chat/lines/member-look.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { openDialog, useCloseWithout } from '#src/workspace/dialogs.tsx';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { ForwardPicker } from '#storybook/src/components/app/finding/forward-picker.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * A message's own time, and the time of its source if it was itself forwarded, are what later
 * identify a copy.
 */
type Message = Pick<ChatLine, 'id' | 'at' | 'forwarded'>;

/** @param from the channel or thread that it is forwarded from: the person goes on there */
export const openForward = (message: Message, from: string) =>
  openDialog(ForwardDialog, { message, from });

/** Several may have come at the same moment. */
const AROUND = 10;

type ForwardDialogProps = { message: Message; from: string; onClose: () => void };

/**
 * Waits for both lists before anything can be picked, and shows a failure only while one of them
 * is still missing, so a failed refresh doesn't hide lists already there.
 */
export function ForwardDialog({ message, from, onClose }: ForwardDialogProps) {
  const dms = useQuery('dms.list');
  const channels = useQuery('servers.channels');
  const { failed, ...retry } = useRetry(dms, channels);
  const loading = !dms.data || !channels.data;
  // Asks for the messages from this one's time onwards, just to learn whether it still exists.
  const { data: around } = useQuery('messages.list', {
    channelId: from,
    since: message.at,
    limit: AROUND,
  });
  // Used for closing by hand and for a message that has vanished, so that either way typing goes
  // on where the person was.
  const leave = () => {
    onClose();
    focusComposer(from);
  };
  // An answer that hasn't come counts as present; otherwise the dialog would take a slow load for
  // a deleted message.
  useCloseWithout(!around || around.messages.some(({ id }) => id === message.id), leave);
  return (
    <ForwardPicker
      loading={loading}
      failure={
        loading &&
        failed && (
          <LoadFailedLine what="conversations and channels" {...retry} className="px-4.5 py-2" />
        )
      }
      dms={(dms.data ?? []).map((dm) => ({ id: dm.id, member: dmMember(dm), label: dmLabel(dm) }))}
      channels={(channels.data ?? [])
        .filter((channel) => channel.type === 'text' && isListed(channel))
        .map(({ _id: id, name, mark, server_name: server }) => ({ id, name, mark, server }))}
      onPick={(to, label) => void forward(message, to, label)}
      onClose={leave}
    />
  );
}

/**
 * How many messages of the target are read to find a copy that has already arrived.
 */
const LOOK_BACK = 50;

/**
 * Failures end in a toast here, which is why the caller may drop the promise.
 */
async function forward({ id, at, forwarded: source }: Message, to: string, label: string) {
  try {
    // The key holds message and target, so the same message sent to another place is a separate
    // act.
    await makeOnce(['forward', id, to], {
      async make() {
        await rpc.messages.forward({ id, to });
        return true;
      },
      // A copy is known by its source's time. If a message written at 100 was forwarded here at
      // 200, passing it on gives a copy with 100, which matches the source's time and not its own.
      list: async () =>
        (await rpc.messages.list({ channelId: to, limit: LOOK_BACK }))?.messages ?? [],
      // What was only passed on itself still comes from where it was written.
      find: ({ forwarded }) => (forwarded && [at, source?.at].includes(forwarded.at)) || undefined,
    });
    toast(`Forwarded to ${label}`);
  } catch (error) {
    toast.error(sayError(error));
  }
}
