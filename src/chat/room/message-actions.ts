import type { RoomBot } from '#backend/records/bot.ts';
import { offerUndo } from '#src/chat/notices.ts';
import { rpc } from '#src/lib/backend/link.ts';

/** What can be done to the messages of any room. Failures go to the caller. */
export const messageActions = {
  stop: (messageId: string) => rpc.bots.stop({ messageId }),
  undo: (messageId: string) => rpc.bots.undo({ messageId }),
  retry: (messageId: string) => rpc.bots.retry({ messageId }),

  /** Answers a step that a bot waits with; the person may have to go on in their browser. */
  async decide(messageId: string, key: string, approve: boolean) {
    const answer = await rpc.bots.decide({ messageId, key, approve });
    const url = answer?.url;
    if (url && /^https?:/i.test(url)) window.open(url, '_blank', 'noopener');
    return answer;
  },

  dismiss: ({ channel_id: channelId, name }: RoomBot) =>
    rpc.bots.command({ channelId, text: `/bot dismiss ${name}` }),

  edit: (id: string, text: string) => rpc.messages.edit({ id, text }),

  async remove(id: string) {
    const answer = await rpc.messages.remove({ id });
    offerUndo(id);
    return answer;
  },

  removeEmbeds: (id: string) => rpc.embeds.remove({ id }),
  react: (id: string, emoji: string) => rpc.messages.react({ id, emoji }),
  pin: (id: string, on: boolean) => (on ? rpc.pins.pin({ id }) : rpc.pins.unpin({ id })),
};
