/** Messages that nobody knows to be stored, as they outlive the page. */
import type { UnsentMessage } from '#app/stores/unsent.ts';
import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';
import type { Drafts } from '#src/drafts/create-drafts.ts';

export type UnsentPlaces = Pick<Drafts, 'getUnsent' | 'saveUnsent' | 'placesUnsent'>;

/** They are there again as not sent, also what was just being sent. */
export const keptRows = ({ placesUnsent, getUnsent }: UnsentPlaces): Omit<OutboxRow, 'key'>[] =>
  placesUnsent()
    .flatMap((channelId) =>
      (getUnsent(channelId).sends ?? []).map(({ key, after, refused, ...message }) => ({
        ...message,
        channelId,
        sendKey: key,
        after: after ?? Number.POSITIVE_INFINITY,
        state: 'failed' as const,
        problem: refused ?? '',
        lost: refused === undefined,
      })),
    )
    .sort((a, b) => a.at - b.at);

export function keepRows({ placesUnsent, saveUnsent }: UnsentPlaces, rows: readonly OutboxRow[]) {
  const unanswered = rows.filter(({ id }) => id === undefined);
  const places = new Set([...placesUnsent(), ...unanswered.map(({ channelId }) => channelId)]);
  for (const place of places) {
    const sends = unanswered.filter(({ channelId }) => channelId === place).map(toKept);
    saveUnsent(place, { sends });
  }
}

const toKept = ({ sendKey, text, replyTo, at, after, ...row }: OutboxRow): UnsentMessage => ({
  ...{ key: sendKey, text, at },
  ...(replyTo !== undefined && { replyTo }),
  ...(Number.isFinite(after) && { after }),
  ...(row.state === 'failed' && !row.lost && { refused: row.problem ?? '' }),
});
