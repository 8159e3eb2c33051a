/** Messages that nobody knows to be stored, as they outlive the page. */
import type { UnsentMessage } from '#app/stores/unsent.ts';
import type { Clock } from '#realtime/clock.ts';
import type { Attempts } from '#src/chat/sending/outbox.ts';
import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';
import type { Drafts } from '#src/drafts/create-drafts.ts';

export type UnsentPlaces = Pick<Drafts, 'getUnsent' | 'saveUnsent' | 'placesUnsent' | 'kept'>;

type Places = Omit<UnsentPlaces, 'kept'>;

/** They are there again as not sent, also what was just being sent. */
export const keptRows = ({ placesUnsent, getUnsent }: Places): Omit<OutboxRow, 'key'>[] =>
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

export function keepRows({ placesUnsent, saveUnsent }: Places, rows: readonly OutboxRow[]) {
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

/** Whoever sends the same words later than this wants to say them again. */
const SAME_MS = 600_000;

/** Only the last one of each channel: what couldn't be sent goes back to where it was written. */
export const keepAttempts = (
  { getUnsent, saveUnsent }: Places,
  { now }: Pick<Clock, 'now'>,
): Attempts => ({
  keyOf(channelId, of) {
    const { attempt } = getUnsent(channelId);
    return attempt?.of === of && now() - attempt.at < SAME_MS ? attempt.key : undefined;
  },
  note(channelId, of, key) {
    if (key) saveUnsent(channelId, { attempt: { of, key, at: now() } });
    else if (getUnsent(channelId).attempt?.of === of) saveUnsent(channelId, { attempt: undefined });
  },
});
