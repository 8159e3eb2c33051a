/*
 * Turns stored environments into what people are told, with variables opened and connector
 * addresses passed through toldUrl.
 */
import { toldUrl } from '#backend/local/connectors/own-address.ts';
import type { EnvironmentRow } from '#backend/local/environments/tables.ts';
import { variablesOf } from '#backend/local/environments/variables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { ConnectorLink, Environment } from '#backend/records/environment.ts';

export const toldLinks = (
  backend: Pick<Backend, 'address'>,
  { connectors }: EnvironmentRow,
): ConnectorLink[] => connectors.map(({ name, url }) => ({ name, url: toldUrl(backend, url) }));

/** An environment as the people of its project read it. */
export function toldEnvironment(
  backend: Pick<Backend, 'address' | 'safe'>,
  row: EnvironmentRow,
): Environment {
  // Fields are picked by name, so id, by_id and sealed stay behind. A new field of the row has to
  // be added here to be told.
  const { network, packageManagers, domains, setup, plugins } = row;
  return {
    ...{ network, packageManagers, domains, setup, plugins },
    variables: variablesOf(backend, row),
    connectors: toldLinks(backend, row),
  };
}
