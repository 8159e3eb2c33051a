import { expect, test } from 'vitest';
import { createShellTest, testFolder } from '#app/testing/launch.ts';

const CONFIG = '/rpc/telemetry.config';

test('crashes are reported as the backend said last time, and at the first start as it says now', async () => {
  const userData = testFolder();
  const reporters: object[] = [];
  const launch = async (dsn?: string) => {
    const shell = createShellTest(
      { userData },
      {
        answers: dsn ? { [CONFIG]: () => ({ body: { data: { sentryDsn: dsn } } }) } : {},
        startCrashReporter: (options) => reporters.push(options),
      },
    );
    await shell.plenora.startTelemetry(shell.start());
    return (await shell.page().call('shell.crashReports')) as { value: object | null };
  };

  expect((await launch()).value).toBeNull();
  expect((await launch('https://a@crash.test/1')).value).toEqual({
    dsn: 'https://a@crash.test/1',
    environment: 'production',
    release: 'plenora@1.0.0',
  });
  await launch('https://b@crash.test/1');
  await launch();
  expect(reporters.map((each) => 'dsn' in each && each.dsn)).toEqual([
    'https://a@crash.test/1',
    'https://a@crash.test/1',
    'https://b@crash.test/1',
  ]);
});
