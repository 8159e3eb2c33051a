/*
 * Measures how much slower a server's audit log gets as it grows, both to read and to write to.
 * `openLogged` starts a backend of its own, makes one person and one server there, fills the log
 * and hands back the calls to time. The benchmark opens a short log and a long one, compares the
 * same call on both, and closes the two backends once both comparisons are through.
 */
import { startBackend } from '#backend/local/start-backend.ts';
import { compare, type Figure } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';

const MANY = 50_000;
const ROUNDS = 100;

/** Somebody's server, in whose log so many acts stand. */
async function openLogged(count: number) {
  const backend = await startBackend({ test: true, mail: () => {} });
  const ann = backend.newPerson('ann');
  const rpc = createRpc({ baseUrl: ann.address });
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  const act = { server_id: serverId, kind: 'joins', by: 'ann', byId: ann.id };
  for (let index = 0; index < count; index++) {
    const id = String(index);
    // Straight into the table, without a request for each act. `at` rises with the index, so the
    // act put in last is the newest.
    backend.tables.audit.set(id, { ...act, id, at: index });
  }
  let isPaused = false;
  return {
    read: () => rpc.members.auditLog({ serverId, limit: 50 }),
    write() {
      // Calls alternate between 1 hour and 0, so none asks for what the call before it has just
      // set.
      isPaused = !isPaused;
      return rpc.invites.pauseJoins({ serverId, hours: isPaused ? 1 : 0 });
    },
    close: backend.close,
  };
}

/** What the backend of this machine takes for a server's log, as it becomes long. */
export default async function benchAuditLog(): Promise<Figure[]> {
  const few = await openLogged(50);
  const many = await openLogged(MANY);
  const read = await compare(ROUNDS, many.read, few.read);
  const written = await compare(ROUNDS, many.write, few.write);
  await Promise.all([few.close(), many.close()]);
  return [
    { name: 'read the newest 50 of 50,000 acts, beside 50', unit: 'ms', ...read },
    { name: 'do what the log tells of, with 50,000 acts in it, beside 50', unit: 'ms', ...written },
  ];
}
