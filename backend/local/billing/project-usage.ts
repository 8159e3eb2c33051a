/*
 * Adds up what a project's bots have used, by thread and by model, for those who can see the
 * project. `usage` goes through the ledger once and feeds each use to `count` twice, and `sorted`
 * then turns both maps into rows.
 */
import { usedIn, usesSince } from '#backend/local/billing/ledger.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { placeOf, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { ProjectUsage } from '#backend/records/billing.ts';

type Counts = { turns: number; tokens: number };

export const usageProcedure: Router<'projects'> = {
  usage({ groupId }, { me, tables }): ProjectUsage {
    const channel = tables.channels.get(groupId);
    // A channel that is no project and one the person can't see get the same answer, which doesn't
    // tell whether it exists.
    if (!channel?.bot_project || !sees(tables, me._id, groupId)) throw notFound('project');
    const [threads, models] = [new Map<string, Counts>(), new Map<string, Counts>()];
    let total = 0;
    // Starts at 0, so it covers all time and not just this month. Uses without a place count for
    // the project itself.
    for (const { place_id = groupId, model = 'default', turns, tokens } of usesSince(
      tables.ledger,
      usedIn(groupId),
      0,
    )) {
      total += tokens;
      count(threads, place_id, { turns, tokens });
      count(models, model, { turns, tokens });
    }
    const nameOf = (id: string) => {
      if (id === groupId) return channel.name;
      const thread = placeOf(tables, id)?.thread;
      return thread?.name ?? 'A deleted thread';
    };
    return {
      tokens: total,
      threads: sorted(threads).map((row) => ({ ...row, name: nameOf(row.id) })),
      models: sorted(models),
    };
  },
};

function count(rows: Map<string, Counts>, id: string, { turns, tokens }: Counts) {
  const before = rows.get(id) ?? { turns: 0, tokens: 0 };
  rows.set(id, { turns: before.turns + turns, tokens: before.tokens + tokens });
}

/** What took most comes first. */
const sorted = (rows: Map<string, Counts>) =>
  [...rows]
    .map(([id, counts]) => ({ id, ...counts }))
    .sort((a, b) => b.tokens - a.tokens || b.turns - a.turns);
