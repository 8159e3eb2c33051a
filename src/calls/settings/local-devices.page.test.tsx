/*
 * Mounts the device settings in a real browser and spies on `getUserMedia` to see which microphone
 * was opened, and how often. Missing and unplugged devices are played by rejected requests and
 * hand-made events.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LocalDevices } from '#src/calls/settings/local-devices.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('the chosen microphone is tried, and the system has another one where it is gone', async () => {
  const { mediaDevices } = navigator;
  const asked = vi.spyOn(mediaDevices, 'getUserMedia');
  onTestFinished(() => void asked.mockRestore());
  // The label of the microphone that was asked for last, once it is open.
  const tried = async () => (await asked.mock.results.at(-1)?.value)?.getAudioTracks()[0]?.label;
  const choose = (input: string) =>
    mount(<LocalDevices input={input} output="" onChange={() => {}} />).unmount;
  const isGone = page.getByText("The microphone you chose isn't there");

  const unmount = choose('gone');
  await expect.element(isGone).toBeVisible();
  const usual = await tried();
  unmount();
  const all = await mediaDevices.enumerateDevices();
  const other = all.findLast(({ kind }) => kind === 'audioinput');
  // The rest proves something only if the browser has two microphones with different labels.
  expect(other?.label).not.toBe(usual);
  choose(other?.deviceId ?? '');
  await expect.poll(tried).toBe(other?.label);
  expect(isGone.query()).toBeNull();

  // The chosen one is open by now, so this refusal waits for the next request, which the ended
  // track sets off.
  asked.mockRejectedValueOnce(new OverconstrainedError('deviceId'));
  const inUse = await asked.mock.results.at(-1)?.value;
  const [track] = inUse.getAudioTracks();
  // The handler is set only after the stream has opened, and an event before that would be lost.
  await expect.poll(() => track.onended).toBeTruthy();
  track.dispatchEvent(new Event('ended'));
  await expect.element(isGone).toBeVisible();
  expect(await tried()).toBe(usual);
});

test('a microphone that is plugged in while the settings show is tried at once', async () => {
  const { mediaDevices } = navigator;
  const asked = vi.spyOn(mediaDevices, 'getUserMedia');
  onTestFinished(() => void asked.mockRestore());
  // This is no `OverconstrainedError`, so the system's own isn't tried and the message shows.
  asked.mockRejectedValueOnce(new DOMException('Nothing there', 'NotFoundError'));
  mount(<LocalDevices input="" output="unplugged" onChange={() => {}} />);
  const problem = page.getByText("Couldn't open your microphone (Nothing there).");
  await expect.element(problem).toBeVisible();

  // Nothing is open after the failure, so a change of devices asks again.
  mediaDevices.dispatchEvent(new Event('devicechange'));
  await expect.element(problem).not.toBeInTheDocument();
  // One that is open stays so, whatever else is plugged in.
  mediaDevices.dispatchEvent(new Event('devicechange'));
  await expect
    .element(page.getByRole('combobox', { name: 'Microphone' }))
    .toHaveTextContent('Fake');
  await expect
    .element(page.getByRole('combobox', { name: 'Speakers' }))
    .toHaveTextContent(/default/i);
  // One refused and one granted: the second change only read the list anew.
  expect(asked).toHaveBeenCalledTimes(2);
});
