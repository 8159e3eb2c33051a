import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { tryEverything } from '#src/bot-screen/testing/try-everything.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { giveVoices } from '#src/calls/testing/caller.ts';
import { openVoiceSettings } from '#src/calls/voice-settings-open.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { getPrefs } from '#src/voice-prefs.ts';

test('a call goes on undisturbed, whatever it tries', async () => {
  const devices = giveVoices();
  const { serverId, unmount } = await openWorkspace({ channels: ['boats'] });
  const channels = (await rpc.servers.get({ serverId }))?.channels;
  const channelId = channels?.find(({ type }) => type === 'voice')?._id ?? '';
  const target = { serverId, serverName: 'Rowing', channelId, channelName: 'Lounge' };
  await voice.join(target, { callOpen: true });
  const controls = page.getByRole('toolbar', { name: 'Call controls' });
  await expect.element(controls).toBeVisible();
  // Only what is picked here is compared: who hears and sees the person, where, and with which
  // microphone settings.
  const call = () => {
    const { target: place, connected, selfMuted, deafened, sharing } = voice.get();
    const { videoEnabled } = voice.meeting()?.self ?? {};
    const { inputMode, inputDevice, autoSensitivity } = getPrefs();
    const heard = { inputMode, inputDevice, autoSensitivity };
    return { place, connected, selfMuted, deafened, sharing, videoEnabled, heard };
  };
  const before = call();
  const { doings, tried, vain, missing } = await tryEverything([() => {}, openVoiceSettings], {
    // The footer and the voice card count wherever they stand. Anything else counts unless it lies
    // in the list of places, a log or a dialog's navigation.
    isMeant: (element) =>
      !!element?.closest('[data-slot=sidebar-footer], [data-voice-card]') ||
      !element?.closest('[aria-label="Places"], [role=log], [role=dialog] nav'),
  });
  // An untouched call proves nothing unless its own controls were among the things tried.
  expect([...tried].filter((step) => /Mute|Turn on camera|Leave call/.test(step))).not.toEqual([]);
  expect.soft(vain).toEqual([]);
  expect.soft(missing).toEqual([]);
  // Who is in a call says so again and again.
  expect(doings.filter((doing) => !doing.startsWith('voice.joined'))).toEqual([]);
  expect(call()).toEqual(before);
  unmount();
  // The devices are polled, as they may be let go shortly after the unmount.
  await expect.poll(devices.live).toBe(0);
  await devices.restore();
});
