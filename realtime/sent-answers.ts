import { isRecord, keepEqual } from '#realtime/keep-equal.ts';

/** Stands in a list for rows that the other end has: so many of its former list, from the first on. */
type Kept = { kept: [first: number, count: number] };

/**
 * What one end of a socket has sent or heard of the answers that are sent again whenever they change.
 *
 * Mostly one row of a long list is new. So rows that stay as they are go over a socket once: both ends
 * remember each answer until nobody asks for it any more.
 */
export function createSentAnswers() {
  const known = new Map<string, unknown>();

  return {
    /** For sending. Nothing when the other end has that very answer. */
    shorten(id: string, answer: unknown): unknown {
      const before = known.get(id);
      // A copy, since the backend may go on writing into what it has answered.
      const after = keepEqual(before, JSON.parse(JSON.stringify(answer)));
      if (after === before) return;
      known.set(id, after);
      return leaveOut(before, after);
    },

    /** For what has come in. */
    complete(id: string, answer: unknown): unknown {
      const whole = putBack(known.get(id), answer);
      known.set(id, whole);
      return whole;
    },

    forget: (id: string) => known.delete(id),
  };
}

function leaveOut(before: unknown, after: unknown): unknown {
  if (Array.isArray(before) && Array.isArray(after)) return leaveOutRows(before, after);
  return isRecord(after) ? eachField(before, after, leaveOut) : after;
}

function putBack(before: unknown, short: unknown): unknown {
  if (!Array.isArray(short)) return isRecord(short) ? eachField(before, short, putBack) : short;
  const rows = Array.isArray(before) ? before : [];
  return short.flatMap((row) => {
    if (!isKept(row)) return [row];
    const [first, count] = row.kept;
    return rows.slice(first, first + count);
  });
}

function leaveOutRows(before: unknown[], after: unknown[]) {
  const places = new Map(before.map((row, place) => [row, place]));
  const short: unknown[] = [];
  let run: Kept['kept'] | undefined;
  for (const row of after) {
    const place = places.get(row);
    if (place === undefined) {
      run = undefined;
      short.push(row);
    } else if (run && place === run[0] + run[1]) run[1]++;
    else {
      run = [place, 1];
      short.push({ kept: run } satisfies Kept);
    }
  }
  return short;
}

const eachField = (
  before: unknown,
  answer: Record<string, unknown>,
  change: (before: unknown, value: unknown) => unknown,
) =>
  Object.fromEntries(
    Object.entries(answer).map(([name, value]) => [
      name,
      change(isRecord(before) ? before[name] : undefined, value),
    ]),
  );

const isKept = (row: unknown): row is Kept => isRecord(row) && Array.isArray(row.kept);
