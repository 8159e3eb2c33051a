import { bookUse } from '#backend/local/billing/book-use.ts';
import { personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

const EVERY_MS = 60_000;
/** What a visit costs, in micros. */
const VISIT = 1_000;

/** Visits since the last booking, by bot. They are booked together: each would be a change on disk. */
const visits = new WeakMap<Backend['tables'], Map<string, number>>();

export function countVisit({ tables }: Pick<Backend, 'tables'>, botId: string) {
  const counted = visits.get(tables) ?? new Map<string, number>();
  visits.set(tables, counted);
  counted.set(botId, (counted.get(botId) ?? 0) + 1);
}

/** Books the visits of apps each minute, and the last of them when it ends. */
export function bookVisits(backend: Backend) {
  const { tables, records, clock, now } = backend;
  let last = now();

  function book() {
    last = now();
    const counted = [...(visits.get(tables) ?? [])];
    if (!counted.length) return;
    records.together(() => {
      catchUp(backend);
      for (const [botId, count] of counted) {
        const app = tables.publishedApps.get(botId);
        if (!app) continue;
        const wallet = app.server_id ? serverWallet(app.server_id) : personWallet(app.by_id);
        const use = { wallet, bot_id: botId, turns: 0, tokens: 0, ai: 0, sandbox: 0 };
        const hosting = count * VISIT;
        bookUse(backend, `visits/${crypto.randomUUID()}`, { ...use, hosting, visits: count });
      }
    });
    visits.delete(tables);
  }

  const release = clock.watch(() => {
    if (now() - last >= EVERY_MS) book();
  });
  return () => {
    release();
    book();
  };
}
