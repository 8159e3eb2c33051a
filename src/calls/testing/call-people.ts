import { onTestFinished } from 'vitest';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createRpc } from '#realtime/rpc.ts';
import type { SfuRoom } from '#src/calls/media/types.ts';
import { createCaller, giveVoices } from '#src/calls/testing/caller.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';

/**
 * A server with a voice channel, whose people are all in one page. Each microphone is a steady tone.
 *
 * ```ts
 * const { enter } = await openHall();
 * const ann = await enter('ann', 440);
 * const ben = await enter('ben', 660);
 * const { hear } = ann.listen();
 * await expect.poll(() => hear(660)).toBeGreaterThan(-50);
 * ```
 */
export async function openHall() {
  // Chromium keeps a page silent that nobody has touched.
  await pressKeys('a');
  const devices = giveVoices();
  onTestFinished(devices.restore);
  const backend = await startPageBackend();
  const owner = await backend.newPerson('owner');
  const rpc = createRpc({ baseUrl: owner.address });
  const { serverId } = await rpc.servers.create({ name: 'Choir' });
  const code = await rpc.invites.create({ serverId });
  const channelId = await rpc.channels.create({ serverId, name: 'Hall', type: 'voice' });
  const room: SfuRoom = { channelId, serverId };

  async function invite(name: string) {
    const person = await backend.newPerson(name);
    await createRpc({ baseUrl: person.address }).invites.join({ code });
    return person;
  }

  async function meet(name: string, pitch: number) {
    const person = createCaller(await invite(name), room, pitch);
    onTestFinished(person.close);
    return {
      ...person,
      listen() {
        const speakers = person.listen();
        onTestFinished(speakers.close);
        return speakers;
      },
    };
  }

  return {
    backend,
    /** Who may moderate. */
    rpc,
    room,
    devices,
    /** Somebody who is on the server. */
    invite,
    /** Somebody who may join, but hasn't. */
    meet,
    async enter(name: string, pitch: number) {
      const person = await meet(name, pitch);
      await person.join();
      return person;
    },
  };
}
