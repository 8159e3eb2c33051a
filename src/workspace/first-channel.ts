import type { ChannelRecord } from '#backend/records/channel.ts';

/**
 * Where a server opens: at its first channel for talk. Projects are channels, too, and stand first in the
 * order that moving any channel saves.
 */
export function firstChannel(channels: readonly ChannelRecord[]): ChannelRecord | undefined {
  const spoken = channels.filter(({ type, bot_cards }) => type !== 'voice' && !bot_cards);
  const texts = spoken.filter(({ type }) => type === 'text');
  return texts.find(({ bot_project }) => !bot_project) ?? texts[0] ?? spoken[0];
}
