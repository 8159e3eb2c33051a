import { expect, onTestFinished } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createRpc } from '#realtime/rpc.ts';
import { features } from '#src/features.ts';
import { connect, reauth, rpc } from '#src/lib/backend/link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { setFeatures } from '#src/workspace/features.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { Workspace } from '#src/workspace/workspace.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

type Options = { width?: number; further?: Feature };

/** Ann's whole window, in the community where Bob writes. */
export async function openWorkspace({ width = 1440, further = {} }: Options = {}) {
  await page.viewport(width, 900);
  const backend = await startPageBackend();
  const [ann, bob] = await Promise.all([backend.newPerson('ann'), backend.newPerson('bob')]);
  connect(ann.address, signedInBridge);
  await reauth();
  const channels = await rpc.servers.channels();
  const idOf = (name: string) => {
    const channel = channels.find((each) => each.name === name);
    if (!channel) throw new Error(`No channel "${name}"`);
    return channel._id;
  };

  location.hash = '';
  setFeatures([...features, further]);
  const { container, unmount } = mount(<Workspace />);
  container.style.cssText = 'position: fixed; inset: 0';
  onTestFinished(() => setFeatures(features));
  await expect.element(page.getByRole('button', { name: 'Inbox' })).toBeVisible();
  const asBob = createRpc({ baseUrl: bob.address });
  const serverId = channels[0]?.server_id ?? '';
  return { backend, ann, bob: asBob, serverId, idOf, unmount };
}
