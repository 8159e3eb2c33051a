/**
 * The backend of this machine as a program: `node dist/backend/main.js --port 4321 --folder records`.
 *
 * Its first line is its address. After that come the mails that it can't send.
 */
import { once } from 'node:events';
import { parseArgs } from 'node:util';
import { startBackend } from '#backend/local/start-backend.ts';

const { values } = parseArgs({
  options: { port: { type: 'string', default: '0' }, folder: { type: 'string' } },
});

// Whoever started it as a child may end without a chance to say so, and before it stands.
const asked = Promise.race(['SIGINT', 'SIGTERM', 'disconnect'].map((end) => once(process, end)));
const backend = await startBackend({ port: Number(values.port), folder: values.folder }).catch(
  (failure: Error) => {
    const where = values.folder ? ` with the records in ${values.folder}` : '';
    console.error(`The local backend can't start${where}: ${failure.message}`);
    process.exit(1);
  },
);
console.log(backend.address);

if (process.connected !== false) await asked;
await backend.close();
process.exit();
