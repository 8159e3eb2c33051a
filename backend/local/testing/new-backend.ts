import { onTestFinished } from 'vitest';
import { type BackendOptions, startBackend } from '#backend/local/start-backend.ts';
import { createRpc } from '#realtime/rpc.ts';

/** A backend for one test in Node.js, which ends with it. */
export async function newBackend(options?: BackendOptions) {
  const backend = await startBackend({ test: true, mail: () => {}, ...options });
  onTestFinished(() => backend.close());

  return {
    ...backend,

    /** Somebody new, with their procedures. */
    join(name: string) {
      const person = backend.newPerson(name);
      return { ...person, rpc: createRpc({ baseUrl: person.address }) };
    },

    /** The id of a channel of the community. */
    channel(name: string): string {
      const found = backend.tables.channels.find((channel) => channel.name === name);
      if (!found) throw new Error(`No channel "${name}"`);
      return found._id;
    },
  };
}
