import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';

/** What the send queue reads of a stored message. */
export type StoredMessage = { id: string; author_id: string; created_at: number; text: string };

/** Message id to the key of the row that it was. */
export type Matches = ReadonlyMap<string, string>;

/**
 * Finds the stored message of each row of one channel: by the id that the send answered, else the
 * first new one with the same words by the same person.
 *
 * @param messages the channel's page, oldest first
 * @param me absent while the signed-in person is unknown
 */
export function matchRows(
  rows: readonly OutboxRow[],
  messages: readonly StoredMessage[],
  me: string | undefined,
  known: Matches,
): { matches: Matches; done: ReadonlySet<OutboxRow> } {
  const done = new Set<OutboxRow>();
  if (!rows.length) return { matches: known, done };

  const matches = new Map(known);
  const present = new Set(messages.map(({ id }) => id));
  const claimed = new Set(rows.map(({ id }) => id));
  const held = new Set(known.values());
  // What shows may be one of these, rather than an equal one whose answer was lost.
  const underWay = new Set(
    rows.filter(({ id, state }) => state === 'sending' && id === undefined).map(({ text }) => text),
  );
  const forget = (row: OutboxRow) => {
    for (const [id, key] of matches) if (key === row.key) matches.delete(id);
  };

  for (const row of rows) {
    if (row.id !== undefined) {
      if (!present.has(row.id)) continue;
      // Equal words may have led the row to another message before its answer came.
      forget(row);
      matches.set(row.id, row.key);
      done.add(row);
    } else if (row.state === 'failed' && !row.lost) {
      // Refused, so that an equal message seen meanwhile was another one.
      forget(row);
    } else if (!held.has(row.key) && !(row.lost && underWay.has(row.text))) {
      const match = messages.find(
        (message) =>
          message.author_id === me &&
          message.created_at > row.after &&
          message.text === row.text &&
          !claimed.has(message.id) &&
          !matches.has(message.id),
      );
      if (!match) continue;
      matches.set(match.id, row.key);
      if (row.lost) done.add(row);
    }
  }
  return { matches, done };
}
