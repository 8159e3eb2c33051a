import { setupOf } from '#backend/local/environments/environments.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What the bots of a project say where its environment asks for more than their computer has here. */
export function unusedSetup(tables: Tables, groupId: string): string | undefined {
  const { setup = '', plugins = [] } = setupOf(tables, groupId) ?? {};
  const missing = [
    setup && 'its setup script hasn’t run',
    plugins.length && 'its plugins aren’t there',
  ];
  const said = missing.filter(Boolean).join(' and ');
  return said ? `The computer of this project’s bots has no network here: ${said}.` : undefined;
}
