/*
 * Mounts AuditExport in a browser with the last day set to 2026-03-09 and tries four first days: a
 * later one and an empty one leave the button disabled, while the same day and one from the year
 * before export exactly the two days chosen.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AuditExport } from '#storybook/src/components/app/servers/server-audit-log.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('the log is exported from one day to the same or a later one', async () => {
  const exported: string[] = [];
  mount(<AuditExport exporting={false} onExport={(...days) => exported.push(days.join(' '))} />);
  const download = page.getByRole('button', { name: 'Download CSV' });
  await page.getByLabelText('To').fill('2026-03-09');
  for (const [from, days] of [
    ['2026-03-10', []],
    ['', []],
    ['2026-03-09', ['2026-03-09 2026-03-09']],
    ['2025-12-31', ['2025-12-31 2026-03-09']],
  ] as const) {
    // The array outlives each round, so it is emptied first; else an earlier export would count
    // again.
    exported.length = 0;
    await page.getByLabelText('From').fill(from);
    if (days.length) await press(download);
    else await expect.element(download).toBeDisabled();
    expect(exported).toEqual(days);
  }
});
