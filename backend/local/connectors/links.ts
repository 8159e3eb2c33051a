/** The connectors of an environment, with all that is known of each. */
import { toldUrl } from '#backend/local/connectors/own-address.ts';
import { tellEnvironment } from '#backend/local/environments/environments.ts';
import type { ConnectorRow, EnvironmentRow } from '#backend/local/environments/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { freeSlug, slugOf } from '#common/slug.ts';

/** One connector, where it stands. */
export type Link = {
  environment: EnvironmentRow;
  name: string;
  url: string;
  /** What calls it in a chat. */
  command: string;
  state: ConnectorRow;
};

type Known = Pick<Backend, 'tables' | 'address'>;

const keyOf = (environmentId: string, name: string) => `${environmentId}/${name}`;

/** "global" for what everybody in a server gets. */
export const levelOf = (
  { tables }: Pick<Backend, 'tables'>,
  { id, server_id, slug }: EnvironmentRow,
) => (tables.attached.get(`server:${server_id}`)?.environment_id === id ? 'global' : slug);

export function linksOf(backend: Known, environment: EnvironmentRow): Link[] {
  const level = levelOf(backend, environment);
  const words = new Set<string>();
  return environment.connectors.map(({ name, url }) => {
    const word = freeSlug(slugOf(name, 'connector'), (other) => words.has(other));
    words.add(word);
    const state = backend.tables.connectors.get(keyOf(environment.id, name));
    return {
      environment,
      name,
      url: toldUrl(backend, url),
      command: `/${level}:${word}`,
      state: state ?? { environment_id: environment.id, status: 'unknown', tools: [] },
    };
  });
}

/** As it stands now: what waited for an answer may be late. */
export function findLink(backend: Known, environmentId: string, name: string): Link | undefined {
  const environment = backend.tables.environments.get(environmentId);
  return environment && linksOf(backend, environment).find((link) => link.name === name);
}

export function requireLink(backend: Known, environmentId: string, name: string): Link {
  const link = findLink(backend, environmentId, name);
  if (!link) throw notFound('connector');
  return link;
}

/**
 * Keeps what was found out about a connector, if it still leads to the same address, and nobody has
 * signed it in or out meanwhile.
 */
export function learn(backend: Backend, link: Link, news: Partial<ConnectorRow>): boolean {
  const { records, tables } = backend;
  return records.together(() => {
    const now = findLink(backend, link.environment.id, link.name);
    if (now?.url !== link.url || now.state.signed_at !== link.state.signed_at) return false;
    const { error: _, ...state } = now.state;
    tables.connectors.set(keyOf(link.environment.id, link.name), { ...state, ...news });
    tellEnvironment(backend, now.environment);
    return true;
  });
}
