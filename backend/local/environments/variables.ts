/**
 * The variables of environments. Those who are in a project read them, and nobody else does: not even who
 * has the records.
 */
import type { EnvironmentRow } from '#backend/local/environments/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

type Safe = Pick<Backend, 'safe'>;

export const variablesOf = ({ safe }: Safe, { sealed }: EnvironmentRow): string =>
  (sealed && safe.open(sealed)) || '';

/** In place of those that it had. */
export function withVariables({ safe }: Safe, row: EnvironmentRow, text: string): EnvironmentRow {
  const { sealed: _, ...others } = row;
  return text ? { ...others, sealed: safe.seal(text) } : others;
}

/** They once stood in the records as they are. */
export function sealOldVariables(backend: Backend) {
  const { environments } = backend.tables;
  const old = environments.filter((row) => 'variables' in row);
  for (const { variables = '', ...row } of old as (EnvironmentRow & { variables?: string })[]) {
    environments.set(row.id, withVariables(backend, row, variables));
  }
}
