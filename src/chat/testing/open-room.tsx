/*
 * Runs `useChatRoom` against a local backend, without the view that normally draws it. `openRoom`
 * signs Ann in on the app's shared link, lets `before` prepare the channel and then mounts `Room`.
 * That component passes the hook's result to `onDraw` on each draw, and `room()` returns the
 * latest. The promise resolves once the room has loaded.
 */
import { expect } from 'vitest';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createRpc } from '#realtime/rpc.ts';
import { type ChatRoom, useChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { usePendingSends } from '#src/chat/sending/use-pending-sends.ts';
import { connect, reauth, rpc } from '#src/lib/backend/link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { mount } from '#weftkit/testing/mount.tsx';

type Props = {
  room: string;
  channelId: string | undefined;
  hidden?: boolean;
  onDraw: (room: ChatRoom) => void;
};

function Room({ room, channelId, hidden = false, onDraw }: Props) {
  const drawn = useChatRoom({ room, channelId, hidden, pending: usePendingSends() });
  onDraw(drawn);
  return drawn.lifecycle;
}

type Before = { channelId: string; write: (count: number) => Promise<void> };

/**
 * Ann looks at the channel "general" of the community, where Bob writes.
 *
 * @param before what happens before she opens it
 */
export async function openRoom(before?: (there: Before) => Promise<unknown>) {
  const backend = await startPageBackend();
  const [ann, bob] = await Promise.all([backend.newPerson('ann'), backend.newPerson('bob')]);
  // The shared `rpc` and the hooks below all use this link, so it has to be connected before the
  // first call and before the mount.
  connect(ann.address, signedInBridge);
  await reauth();
  const channels = await rpc.servers.channels();
  const idOf = (name: string) => {
    const channel = channels.find((each) => each.name === name);
    if (!channel) throw new Error(`No channel "${name}"`);
    return channel._id;
  };
  const channelId = idOf('general');
  const server = channels[0]?.server_id ?? '';
  const write = (count: number) => backend.writeMessages(channelId, bob.id, count);
  // Awaited before the mount, so what is written here is there when the room first loads.
  await before?.({ channelId, write });

  let drawn: ChatRoom | undefined;
  const draw = (props: Partial<Props> = {}) => (
    <Room
      room={server}
      channelId={channelId}
      onDraw={(room) => {
        drawn = room;
      }}
      {...props}
    />
  );
  const { update, unmount } = mount(draw());
  // A function, because every draw replaces the object; a test that kept one would read old state.
  const room = () => {
    if (!drawn) throw new Error('No room was drawn');
    return drawn;
  };
  await expect.poll(() => room().loaded).toBe(true);

  return {
    backend,
    ann,
    channelId,
    idOf,
    /** Bob writes "Message 1" and so on. */
    write,
    bob: createRpc({ baseUrl: bob.address }),
    /** The room as it was drawn last. */
    room,
    // Props don't add up: after `show({ hidden: true })`, `show({})` draws with `hidden` false
    // again.
    show: (props: Partial<Props>) => update(draw(props)),
    unmount,
  };
}
