/** What can be done with the connectors of an environment, bound to the backend. */
import type { Connector } from '#backend/records/connector.ts';
import type { ConnectorLink } from '#backend/records/environment.ts';
import { saying } from '#src/lib/backend/failures.ts';
import { backendUrl, rpc } from '#src/lib/backend/link.ts';
import type {
  ConnectorActions,
  ConnectorLevel,
  OAuthClient,
} from '#storybook/src/components/app/project-connectors/connector-actions.ts';

type Links = { connectors: ConnectorLink[] };

type Given = {
  environmentId: string;
  /** Finds the environment, or makes it. */
  findId?: () => Promise<string>;
  /** Changes what is kept, as it is by then. */
  edit?: (change: (now: Links) => Links) => Promise<unknown>;
  items: readonly Connector[] | undefined;
  level?: ConnectorLevel | undefined;
  global?: ConnectorActions['global'];
  /** Reads anew all that the caller shows. */
  refresh: () => Promise<unknown>;
};

/** Where the browser comes back to after a sign-in. */
export const callbackUrl = () =>
  new URL(backendUrl('/connectors/callback'), globalThis.location?.href).href;

export const linkOf = ({ name, url }: ConnectorLink): ConnectorLink => ({ name, url });

export function projectConnectors({
  environmentId,
  findId = async () => '',
  edit = async () => {},
  items,
  level,
  global,
  refresh,
}: Given): ConnectorActions {
  const idOf = async () => environmentId || (await findId());

  async function list(id: string): Promise<readonly Connector[]> {
    return id ? (await rpc.connectors.list({ environmentId: id })).connectors : [];
  }

  const change = (next: (links: ConnectorLink[]) => ConnectorLink[]) =>
    saying(edit(({ connectors }) => ({ connectors: next(connectors) })).then(refresh));

  async function signIn(id: string, name: string, client: OAuthClient | undefined) {
    const { url } = await rpc.connectors.signIn({
      environmentId: id,
      name,
      callbackUrl: callbackUrl(),
      ...(client?.clientId && { clientId: client.clientId }),
      ...(client?.clientSecret && { clientSecret: client.clientSecret }),
    });
    if (url) window.open(url, '_blank', 'noopener');
    await refresh();
    return true;
  }

  async function connect(name: string, client: OAuthClient | undefined): Promise<boolean> {
    const id = await idOf();
    if (!id) throw new Error('Save the connector first.');
    const found = (await list(id)).find((one) => one.name === name);
    if (client || found?.status === 'needs_sign_in' || found?.signedIn) {
      return signIn(id, name, client);
    }
    const { status, error } = await rpc.connectors.check({ environmentId: id, name });
    if (status !== 'ready' && status !== 'failed') return signIn(id, name, undefined);
    await refresh();
    if (status === 'failed') throw new Error(`Couldn’t reach it: ${error ?? 'no answer'}`);
    return false;
  }

  return {
    items,
    level,
    global,
    onSearch: (query) => saying(rpc.connectors.search({ query })),
    onAdd: (link) =>
      change((links) => {
        // The answer to the first try may have got lost.
        const isThere = links.some(({ name, url }) => name === link.name && url === link.url);
        return isThere ? links : [...links, linkOf(link)];
      }),
    onConnect: (name, client) => saying(connect(name, client)),
    onCheck: (name) =>
      saying(
        idOf()
          .then((id) => rpc.connectors.check({ environmentId: id, name }))
          .then(refresh),
      ),
    onDisconnect: (name) =>
      saying(
        idOf()
          .then((id) => rpc.connectors.signOut({ environmentId: id, name }))
          .then(refresh),
      ),
    onRemove: (name) => change((links) => links.filter((link) => link.name !== name)),
    async onRefresh() {
      const now = await list(await idOf());
      void refresh();
      return now;
    },
  };
}

/** "<environment>:<name>" of all that were tried since this window opened. */
const checking = new Set<string>();

/** Tries what nobody has tried yet, each once, so that it tells whether it needs a sign-in. */
export async function checkUnknownConnectors(
  environmentId: string,
  items: readonly Connector[] | undefined,
  refresh: () => Promise<unknown>,
) {
  if (!environmentId || !items) return;
  const fresh = items.filter(
    ({ name, status }) => status === 'unknown' && !checking.has(`${environmentId}:${name}`),
  );
  if (!fresh.length) return;
  for (const { name } of fresh) checking.add(`${environmentId}:${name}`);
  await checkAll(
    environmentId,
    fresh.map(({ name }) => name),
  );
  await refresh();
}

/** Resolves when each has answered, or has not. */
export const checkAll = (environmentId: string, names: readonly string[]) =>
  Promise.allSettled(names.map((name) => rpc.connectors.check({ environmentId, name })));
