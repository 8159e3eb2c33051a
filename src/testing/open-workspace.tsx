import { expect, onTestFinished } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createRpc } from '#realtime/rpc.ts';
import { features } from '#src/features.ts';
import { connect, reauth, rpc } from '#src/lib/backend/link.ts';
import { Notices } from '#src/notices.tsx';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { setFeatures } from '#src/workspace/features.ts';
import { getPlace } from '#src/workspace/place.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { Workspace } from '#src/workspace/workspace.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import { mount } from '#weftkit/testing/mount.tsx';

type Options = {
  width?: number;
  /** Takes its places also where the program has filled them. */
  further?: Feature;
  /** Channels of a server of Ann's own, which Bob has joined. It opens in place of the community. */
  channels?: string[];
  /** Ann is here for the first time, and has no account of her own yet. */
  guest?: boolean;
};

/** Ann's whole window, and what Bob can do elsewhere. */
export async function openWorkspace(options: Options = {}) {
  const { width = 1440, further = {}, channels = [], guest = false } = options;
  await page.viewport(width, 900);
  const backend = await startPageBackend();
  const [ann, other] = await Promise.all([
    backend.newPerson('ann', { guest }),
    backend.newPerson('bob'),
  ]);
  connect(ann.address, signedInBridge);
  await reauth();
  const bob = createRpc({ baseUrl: other.address });

  location.hash = channels.length ? `/channels/${await ownServer(bob, channels)}` : '';
  setFeatures([...features.map((feature) => leaveRoom(feature, further)), further]);
  // What an earlier test was told would be found in this one.
  toast.dismiss();
  for (const spoken of document.querySelectorAll('[data-weftkit-announcer]')) spoken.remove();
  const { container, unmount } = mount(
    <>
      <Entries of="session" />
      <Workspace />
      <Notices />
    </>,
  );
  container.style.cssText = 'position: fixed; inset: 0';
  onTestFinished(() => setFeatures(features));
  await expect.element(page.getByRole('button', { name: 'Inbox' })).toBeVisible();

  const server = getPlace().server;
  return {
    backend,
    ann,
    bob,
    serverId: server?._id ?? '',
    unmount,

    idOf(name: string) {
      const channel = getPlace().server?.channels.find((each) => each.name === name);
      if (!channel) throw new Error(`No channel "${name}"`);
      return channel._id;
    },
  };
}

function leaveRoom(feature: Feature, { offers: _, ...further }: Feature): Feature {
  const left = Object.entries(further).map(([region, taken]) => {
    const own = Object.entries(feature[region as keyof typeof further] ?? {});
    return [region, Object.fromEntries(own.filter(([name]) => !(name in taken)))];
  });
  return { ...feature, ...Object.fromEntries(left) };
}

async function ownServer(bob: ReturnType<typeof createRpc>, channels: string[]) {
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  for (const name of channels) await rpc.channels.create({ serverId, name, type: 'text' });
  await bob.invites.join({ code: await rpc.invites.create({ serverId }) });
  return serverId;
}
