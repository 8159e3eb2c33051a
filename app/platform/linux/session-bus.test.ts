import { expect, test } from 'vitest';
import { connectSessionBus } from '#app/platform/linux/session-bus.ts';

test.each(['disabled:', '/dev/null', 'autolaunch:', 'unix:path=/nowhere'])(
  'there is no bus at "%s"',
  async (address) => {
    expect(await connectSessionBus(address)).toBeUndefined();
  },
);
