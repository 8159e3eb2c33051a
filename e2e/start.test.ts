import { expect, onTestFinished, test } from 'vitest';
import { createHome, createProgram } from '#e2e/plenora.ts';

test('a start shows a guest and their servers, and the next start the same person', async () => {
  const home = createHome();
  onTestFinished(home.remove);
  // Without a display the window is there all the same, only nobody sees it.
  const program = createProgram(home.folder, { DISPLAY: '', WAYLAND_DISPLAY: '' });

  onTestFinished(async () => void (await program.quit()));

  const first = await program.start();
  const server = first.page.getByText('Harbour Lane Workshop');
  await server.waitFor();
  const guest = await first.page.getByText(/^guest-\d+$/).textContent();

  expect(await program.startAgain('plenora://channels/x/y')).toBe(0);
  await expect.poll(() => first.page.url()).toMatch(/#\/channels\/x\/y$/);
  expect(await program.quit()).toBe(0);

  const second = await program.start();
  await second.page.getByText(guest ?? '').waitFor();
  expect(await program.quit()).toBe(0);
});
