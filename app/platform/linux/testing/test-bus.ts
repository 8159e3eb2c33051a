/*
 * Starts a private `dbus-daemon` for one test and connects to it the way the program does.
 * Connections and daemon end with the test.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { onTestFinished } from 'vitest';
import { connectSessionBus } from '#app/platform/linux/session-bus.ts';

/** A message bus of the test's own; each connection is another program on it. */
export async function openTestBus() {
  const daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address=1'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(() => void daemon.kill());
  // The daemon prints its address on descriptor 1, so the first output is the address plus a line
  // break.
  const [output] = await once(daemon.stdout, 'data');
  const address = String(output).trim();

  return {
    address,
    async connect() {
      const session = await connectSessionBus(address);
      if (!session) throw new Error('The test bus takes no connection');
      onTestFinished(() => session.bus.disconnect());
      return session;
    },
  };
}
