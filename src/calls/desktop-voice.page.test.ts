/*
 * Runs push-to-talk from the desktop's command to the microphone's gate, across two calls in a
 * row. A bridge with stubs stands in for the desktop, and `commands` plays the part of its keys.
 * The key goes down in the first call and up between the two, so the second has to begin with the
 * gate closed.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { DesktopCommand } from '#app/desktop-command.ts';
import { createWatchers } from '#common/watchers.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { joinDesktop } from '#src/calls/desktop-voice.ts';
import { giveVoices } from '#src/calls/testing/caller.ts';
import { type DesktopBridge, setBridge } from '#src/desktop.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { savePrefs } from '#src/voice-prefs.ts';
import { getPlace } from '#src/workspace/place.ts';

test('a key that is let go after the call lets nothing through in the next one', async () => {
  const devices = giveVoices();
  const { serverId } = await openWorkspace({ channels: ['boats'] });
  const channelId = getPlace().server?.channels.find(({ type }) => type === 'voice')?._id ?? '';
  const target = { serverId, serverName: 'Rowing', channelId, channelName: 'Lounge' };
  const commands = createWatchers<DesktopCommand>();
  const desktop: Partial<DesktopBridge> = {
    prefs: { watch: () => () => {}, save() {}, note() {} },
    setVoice() {},
    setActivity() {},
    onCommand: commands.add,
  };
  setBridge(desktop as DesktopBridge);
  onTestFinished(joinDesktop());
  const hold = (down: boolean) => commands.notify({ type: 'push-to-talk', down });
  savePrefs({ inputMode: 'push-to-talk', pushToTalkDelay: 0 });

  await voice.join(target);
  hold(true);
  await expect.poll(() => voice.gate()?.sent()).toBeGreaterThan(-100);
  voice.leave();
  // No call is joined now, so this gets through `obey` only because a key let go skips its check
  // for a call.
  hold(false);
  await voice.join(target);
  const spoken: boolean[] = [];
  voice.gate()?.onLevel((level, open) => level > -100 && spoken.push(open));
  // An empty list would pass the next check too, so it waits for more than ten levels above -100
  // first.
  await expect.poll(() => spoken.length).toBeGreaterThan(10);
  expect(spoken).not.toContain(true);
  voice.leave();
  await devices.restore();
});
