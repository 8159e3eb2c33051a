import { toldUrl } from '#backend/local/connectors/own-address.ts';
import type { EnvironmentRow } from '#backend/local/environments/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Environment } from '#backend/records/environment.ts';

/** An environment as the people of its project read it. */
export const toldEnvironment = (
  backend: Pick<Backend, 'address'>,
  { network, packageManagers, domains, variables, setup, plugins, connectors }: EnvironmentRow,
): Environment => ({
  ...{ network, packageManagers, domains, variables, setup, plugins },
  connectors: connectors.map(({ name, url }) => ({ name, url: toldUrl(backend, url) })),
});
