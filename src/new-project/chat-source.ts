import { linkToChannel } from '#common/texts/chat-dialect/channel-link.ts';
import { DMS, type OpenChannel, type Place } from '#src/workspace/place-store.ts';

const MAX_NAME = 100;

/** A chat that is handed over to a project. */
export type ChatSource = {
  channelId: string;
  /** As sentences name it. */
  name: string;
  /** The app's link to it. */
  link: string;
  /** What a project that starts from it is called first. */
  projectName: string;
  /** Conversations belong to none. */
  server?: { id: string; name: string };
};

type Chat = {
  channelId: string;
  /** The channel's, the group's or the other person's. */
  name: string;
} & ({ server: { id: string; name: string } } | { dm: 'person' | 'group' });

export function chatSource(chat: Chat): ChatSource {
  const { channelId, name } = chat;
  const linkIn = (room: string) => linkToChannel(room, channelId);
  const cut = (text: string) => [...text].slice(0, MAX_NAME).join('');
  if ('server' in chat) {
    const { server } = chat;
    return { channelId, name: `#${name}`, link: linkIn(server.id), projectName: cut(name), server };
  }
  const isGroup = chat.dm === 'group';
  return {
    channelId,
    name: isGroup ? `the group chat ${name}` : `my chat with ${name}`,
    link: linkIn(DMS),
    projectName: cut(isGroup ? name : `Chat with ${name}`),
  };
}

/** That of a place, where it can be handed over. */
export function sourceOf(
  { dms = [], server }: Place,
  { _id: channelId, name }: Pick<OpenChannel, '_id' | 'name'>,
): ChatSource | undefined {
  const dm = dms.find(({ id }) => id === channelId);
  if (dm) return chatSource({ channelId, name, dm: dm.group ? 'group' : 'person' });
  return server && chatSource({ channelId, name, server: { id: server._id, name: server.name } });
}
