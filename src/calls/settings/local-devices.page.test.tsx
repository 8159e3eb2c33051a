import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LocalDevices } from '#src/calls/settings/local-devices.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('a microphone that is plugged in while the settings show is tried at once', async () => {
  const { mediaDevices } = navigator;
  const asked = vi.spyOn(mediaDevices, 'getUserMedia');
  onTestFinished(() => void asked.mockRestore());
  asked.mockRejectedValueOnce(new DOMException('Nothing there', 'NotFoundError'));
  mount(<LocalDevices input="" output="unplugged" onChange={() => {}} />);
  const problem = page.getByText("Couldn't open your microphone (Nothing there).");
  await expect.element(problem).toBeVisible();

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
  expect(asked).toHaveBeenCalledTimes(2);
});
