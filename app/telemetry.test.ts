/*
 * Runs the shell against prepared answers to check when crash reporting starts and what a report
 * may contain. The first test restarts the shell over one folder, with the reporter replaced by an
 * array that notes its options. The second starts the real reporter and lets a local HTTP server
 * collect what it sends.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { captureException, flush, startSpan } from '@sentry/node';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startCrashReporter } from '#app/telemetry.ts';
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
  expect((await launch('https://a@crash.test/1')).value).toMatchObject({
    dsn: 'https://a@crash.test/1',
    environment: 'production',
    release: 'plenora@1.0.0',
  });
  // The address saved by the previous start wins here, so this launch reports to a and only saves
  // b; the next one gets no answer and starts with the saved b. Hence a, a, b, with nothing from
  // the very first launch.
  await launch('https://b@crash.test/1');
  await launch();
  expect(reporters.map((each) => 'dsn' in each && each.dsn)).toEqual([
    'https://a@crash.test/1',
    'https://a@crash.test/1',
    'https://b@crash.test/1',
  ]);
});

test('a crash report tells neither what was sent to the backend nor what came back', async () => {
  const token = crypto.randomUUID();
  const password = crypto.randomUUID();
  const reports: string[] = [];
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const server = createServer(async (request, response) => {
    const body = await text(request);
    // One server plays both parts: reports come to an envelope address, and the sign-in gets an
    // answer with the token in its header and body.
    if (request.url?.includes('envelope')) reports.push(body);
    response.setHeader('set-auth-token', token).end(JSON.stringify({ token }));
  });
  onTestFinished(() => void server.close());
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;

  let reporter: Promise<void> | undefined;
  const shell = createShellTest(
    {},
    {
      answers: { [CONFIG]: () => ({ body: { data: { sentryDsn: `http://key@${host}/1` } } }) },
      startCrashReporter: (options) => {
        reporter = startCrashReporter(options);
      },
    },
  );
  await shell.plenora.startTelemetry(shell.start());
  // `startCrashReporter` imports its library asynchronously, and `startTelemetry` doesn't wait for
  // it; without this line the error could be captured before `init`.
  await reporter;

  // As the local backend tells of the mails that it can't send.
  const code = crypto.randomUUID();
  console.log(`To ann@example.com: ${code}`);
  await startSpan({ name: 'sign-in' }, async () => {
    await fetch(`http://${host}/api/auth/sign-in/email?app=${token}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify({ password }),
    });
    captureException(new Error('boom'));
  });
  await flush(5_000);

  const told = reports.join();
  // Without any report the three `not` checks below would pass as well, so this first proves that
  // one arrived.
  expect(told).toContain('boom');
  expect(told).not.toContain(password);
  expect(told).not.toContain(token);
  expect(told).not.toContain(code);
});
