import { onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

test('whoever comes back is where they were, with what they were writing', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const program = createPerson(backend.address);

  const open = async () => {
    const { page } = await program.start();
    const field = page.getByRole('textbox', { name: /^Message #/ });
    await field.waitFor();
    return { page, field };
  };
  let { page, field } = await open();
  await page.getByRole('button', { name: 'garden' }).click();
  await page.getByRole('textbox', { name: 'Message #garden' }).click();
  await page.keyboard.type('Half a');
  await page.reload();
  await page.getByText('Half a').waitFor();
  await field.click();
  await page.keyboard.press('End');
  await page.keyboard.type(' word');
  // The program ends before the page comes to anything else.
  await page.evaluate(() =>
    setTimeout(() => {
      const end = performance.now() + 1_000;
      while (performance.now() < end);
    }),
  );
  await program.quit();
  ({ page, field } = await open());
  await page.getByText('Half a word').waitFor();
});
