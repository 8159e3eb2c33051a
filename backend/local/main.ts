/**
 * The backend of this machine as a program: `node dist/backend/main.js --port 4321 --folder records`.
 *
 * Its first line is its address. After that come the mails that it can't send.
 */
import { parseArgs } from 'node:util';
import { startBackend } from '#backend/local/start-backend.ts';

const { values } = parseArgs({
  options: { port: { type: 'string', default: '0' }, folder: { type: 'string' } },
});

const backend = await startBackend({ port: Number(values.port), folder: values.folder });
console.log(backend.address);

// Whoever started it as a child has ended, perhaps without a chance to say so.
for (const end of ['SIGINT', 'SIGTERM', 'disconnect'] as const) {
  process.once(end, () => void backend.close().then(() => process.exit()));
}
