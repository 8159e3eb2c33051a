import type { CatchUpAnswer } from '#backend/records/catch-up.ts';
import type { SendPlace } from '#src/chat/sending/outbox-row.ts';
import type { PendingSends } from '#src/chat/sending/pending-sends.ts';
import { sendKind } from '#src/chat/sending/send-kind.ts';
import { rpc } from '#src/lib/backend/link.ts';

/** A finished upload of the composer: `key` is where it is stored, "/" and the file's name. */
export type SentFile = { key: string; width?: number; height?: number };

type Room = {
  channelId: string | undefined;
  /** The newest message's time, where the room shows it. */
  newestAt: number | undefined;
  pending: PendingSends;
  /** Shows an answer to the person alone. */
  askPrivately: (read: () => Promise<CatchUpAnswer>) => Promise<void>;
  /** Leaves the older part of the history that the room may be showing. */
  showPresent: () => void;
};

/**
 * Sends what the person wrote, a message or a command.
 *
 * A plain message goes on by itself, and its row tells how it fares. Anything else is waited for, and
 * its failure reaches the caller.
 */
export function createSend({ channelId, newestAt, pending, askPrivately, showPresent }: Room) {
  return async (text: string, uploads: SentFile[] = [], replyTo?: string, where?: SendPlace) => {
    if (channelId === undefined) return;
    const kind = sendKind(text, uploads.length);
    if (kind === 'plain') {
      // Whoever doesn't see the newest message may have written the same words before.
      const after = newestAt ?? Number.POSITIVE_INFINITY;
      pending.outbox.add({ channelId, text, replyTo, after, where });
      return showPresent();
    }

    const post = () => {
      const files = uploads.map(toFile);
      const attempt = [channelId, text, replyTo ?? null, files.map(({ key }) => key)];
      return pending.outbox.keyed(channelId, JSON.stringify(attempt), (key) =>
        pending.post({ channelId, text, files, key, replyTo }),
      );
    };

    pending.change(channelId, 1);
    try {
      if (kind === 'catch-up') {
        return await askPrivately(() => rpc.catchup.detailed({ channelId }));
      }
      if (kind === 'brief') {
        const read = () => rpc.brief.command({ channelId, text });
        return await askPrivately(async () => ({ text: await read(), bullets: [] }));
      }
      // What was written before may still be waiting for the network.
      await pending.outbox.whenOut(channelId);
      const answer = await (kind === 'bot' ? rpc.bots.command({ channelId, text }) : post());
      showPresent();
      return answer;
    } finally {
      pending.change(channelId, -1);
    }
  };
}

function toFile({ key, width, height }: SentFile) {
  const [stored = '', ...name] = key.split('/');
  return { key: stored, name: name.join('/'), width, height };
}
