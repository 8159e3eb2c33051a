/*
 * Checks the two small pieces between shell and client: the commands that are kept until somebody
 * listens, and the screen picker whose outcomes become browser errors. A fake shell records the
 * calls made to it, which shows when a link counts as opened.
 */
import { expect, test } from 'vitest';
import { createFakeShell } from '#app/testing/fake-shell.ts';
import { createCommands } from '#app/windows/main/commands.ts';
import { screenSource } from '#app/windows/main/screen-source.ts';

test('a link waits for the first listener, and the shell hears once that it was opened', () => {
  const shell = createFakeShell().install();
  const commands = createCommands();
  const heard: object[] = [];
  commands.setLink('/channels/a');
  // Without a listener the link stays kept, and the shell must not hear that it was opened.
  expect(shell.calls).toEqual([]);

  commands.listen((command) => heard.push(command));
  commands.listen((command) => heard.push(command));
  commands.setLink('/channels/b');

  const to = (path: string) => ({ type: 'navigate', path });
  // The first listener empties what was kept, so the second hears nothing of the first link. Both
  // hear the next one, hence its two entries.
  expect(heard).toEqual([to('/channels/a'), to('/channels/b'), to('/channels/b')]);
  expect(shell.calls).toEqual([
    ['shell.opened', '/channels/a'],
    ['shell.opened', '/channels/b'],
  ]);
});

test('what the shell says before the client is there reaches it, and only once', () => {
  createFakeShell().install();
  const commands = createCommands();
  const heard: object[] = [];
  const settings = { type: 'settings', page: 'shortcuts' } as const;
  commands.send(settings);

  commands.listen((command) => heard.push(command));
  commands.listen((command) => heard.push(command));
  expect(heard).toEqual([settings]);
});

test.each([
  [{ status: 'cancelled' }, 'NotAllowedError', 'Permission denied'],
  [{ status: 'denied' }, 'NotAllowedError', 'Permission denied by system'],
  [undefined, 'Error', "Couldn't open the screen picker"],
] as const)('the picked screen %o fails as %s', async (value, name, message) => {
  // A call that throws and one that answers without success end in the same plain error.
  const source = screenSource(async () => {
    if (!value) throw new Error('The shell is gone');
    return { ok: true, value };
  });
  await expect(source()).rejects.toMatchObject({ name, message });
});
