import type { ChannelRecord } from '#backend/records/channel.ts';
import { entryOf } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import type { ChannelKind } from '#src/workspace/regions.ts';

type Kinded = Pick<ChannelRecord, 'type' | 'bot_project'>;

const entryFor = ({ type, bot_project }: Kinded) =>
  entryOf('channelKinds', bot_project ? 'project' : type);

/** Whether people can go to it by its name. The one that keeps a server's loose cards has a row of its own. */
export const isListed = (channel: Kinded & Pick<ChannelRecord, 'bot_cards'>) =>
  !channel.bot_cards && !!entryFor(channel);

export function kindOf(channel: Kinded): ChannelKind {
  const kind = entryFor(channel);
  if (!kind) throw new Error(`Nothing shows channels of the kind "${channel.type}"`);
  return kind;
}

type Opening = {
  /** Whoever came by mouse goes on to write; a row that was opened by key keeps the keyboard. */
  write?: boolean;
  /** The person goes on with what they see, where that can be. */
  stay?: boolean;
};

export function openChannel(channel: ChannelRecord, { write = false, stay = false }: Opening = {}) {
  const { open } = kindOf(channel);
  if (open) open(channel, { stay });
  else openPlace({ room: channel.server_id, channelId: channel._id }, { write });
}
