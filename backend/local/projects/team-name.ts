import { workersIn } from '#backend/local/projects/team.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What the bots of projects are called. Those that people make have other names. */
const NAMES =
  'Ink Ledger Tinker Pebble Biscuit Plume Thimble Cricket Nutmeg Bramble Saffron Magpie Tinder Cobalt Marble Linnet Barley Fennel Gravel Lantern'.split(
    ' ',
  );

export const COORDINATOR = 'Heron';

/** One that no other bot of the project has. */
export function teamName(tables: Tables, groupId: string): string {
  const taken = new Set(
    workersIn(tables, groupId).map(({ bot_id }) => tables.bots.get(bot_id)?.name),
  );
  for (let round = 1; ; round++) {
    const names = round === 1 ? NAMES : NAMES.map((name) => `${name} ${round}`);
    const free = names.find((name) => !taken.has(name));
    if (free) return free;
  }
}
