/*
 * Turns the variables of a project's setup into a record by name, line by line. Lines that don't
 * fit are skipped, and a place without a project gives an empty record.
 */
import { setupOf } from '#backend/local/environments/environments.ts';
import { variablesOf } from '#backend/local/environments/variables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { placeOf } from '#backend/local/shared/rights.ts';

/**
 * The closing quote must match the opening one: export A="b c" gives b c.
 */
const LINE = /^\s*(?:export\s+)?([A-Za-z_]\w*)=(["']?)(.*)\2\s*$/;

/** What the shell of bots knows where they work for a project: everybody there may read it. */
export function shellVariables(
  backend: Pick<Backend, 'tables' | 'safe'>,
  placeId: string,
): Record<string, string> {
  const channel = placeOf(backend.tables, placeId)?.channel;
  const setup = channel?.bot_project && setupOf(backend.tables, channel._id);
  const lines = setup ? variablesOf(backend, setup).split('\n') : [];
  return Object.fromEntries(
    lines.flatMap((line) => {
      // An empty value still counts; of two equal names the later wins.
      const [, name = '', , value = ''] = LINE.exec(line) ?? [];
      return name ? [[name, value]] : [];
    }),
  );
}
