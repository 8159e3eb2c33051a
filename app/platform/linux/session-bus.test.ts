/*
 * Checks both ways a session bus can be missing: addresses with nothing usable behind them, and a
 * socket that accepts connections but stays silent.
 */
import { createServer } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { connectSessionBus, leaveDeafBus } from '#app/platform/linux/session-bus.ts';
import { testFolder } from '#app/testing/launch.ts';

test.each(['disabled:', '/dev/null', 'autolaunch:', 'unix:path=/nowhere'])(
  'there is no bus at "%s"',
  async (address) => {
    expect(await connectSessionBus(address)).toBeUndefined();
  },
);

test('a bus that never answers is as good as none, for all that we start', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => void vi.unstubAllEnvs());
  const path = join(testFolder(), 'bus');
  // With no connection listener the server accepts the socket and never writes a byte, which is
  // just the silence wanted here.
  const server = createServer().listen(path);
  onTestFinished(() => void server.close());
  const address = `unix:path=${path}`;
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', address);
  // Side by side, both wait out the same three seconds. The first call also reads the variable
  // before the second replaces it.
  const [bus] = await Promise.all([connectSessionBus(), leaveDeafBus()]);
  expect(bus).toBeUndefined();
  expect(process.env.DBUS_SESSION_BUS_ADDRESS).toBe('disabled:');
  expect(errors).toHaveBeenCalled();
});
