import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';

type Wish = {
  serverId: string;
  name: string;
  /** What is to run with it. */
  target: string;
};

/** Those that were made and couldn't be attached: the next try goes on with them. */
const loose = new Map<string, string>();

/** Makes an environment for a server, and has something run with it. */
export async function attachNewEnvironment({ serverId, name, target }: Wish): Promise<string> {
  const key = JSON.stringify([serverId, name, target]);
  const make = () =>
    makeOnce(['environment', serverId, name], {
      make: async () => (await rpc.environments.create({ serverId, name })).id,
      list: () => rpc.environments.list({ serverId }),
      find: (made) => (made.name === name ? made.id : undefined),
    });
  const id = loose.get(key) ?? (await make());
  loose.set(key, id);
  await rpc.environments.attach({ id, target });
  loose.delete(key);
  return id;
}
