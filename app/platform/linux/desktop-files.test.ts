/*
 * Runs the real desktop-file code against a throwaway home folder and reads back the files that it
 * leaves there. A small script takes the place of `xdg-mime` and logs its arguments, so a test can
 * count how often the desktop was asked. `useHome` comes first in a test, because the code looks
 * up its folders through the environment whenever it is called.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { registerLinks, startAtLogin } from '#app/platform/linux/desktop-files.ts';

function useHome() {
  const home = mkdtempSync(join(tmpdir(), 'plenora-home-'));
  vi.stubEnv('XDG_DATA_HOME', home);
  vi.stubEnv('XDG_CONFIG_HOME', home);
  // The system's own would still be writing there when the test has ended.
  const asked = join(home, 'asked');
  writeFileSync(join(home, 'xdg-mime'), `#!/bin/sh\necho "$@" >> '${asked}'\n`, { mode: 0o755 });
  // With nothing else on the path, the spawned `xdg-mime` can only be the script above. It still
  // runs, as it names its shell by full path and `echo` is built in.
  vi.stubEnv('PATH', home);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  });
  return {
    home,
    read: (path: string) => readFileSync(join(home, path), 'utf8'),
    /** The links that the desktop was told to bring to us, as often as it was told. */
    told: (times: number) =>
      expect
        .poll(() => readFileSync(asked, 'utf8').trim().split('\n'))
        .toEqual(Array(times).fill('default plenora.desktop x-scheme-handler/plenora')),
  };
}

test('links of the scheme and the login start the program, whatever its folder is called', async () => {
  const { read, told } = useHome();
  const command = ['/usr/bin/node', '/home/me/50% "new" $stuff/start.mjs'];

  registerLinks('plenora', command, '/icon.png');
  startAtLogin(true, command, '/icon.png');

  const links = read('applications/plenora.desktop').split('\n');
  expect(links).toContain('MimeType=x-scheme-handler/plenora;');
  // A quote is escaped to `\"` and then that backslash is doubled, which gives `\\"`. The percent
  // sign is doubled because a single one begins a field code such as `%u`.
  expect(links).toContain(
    String.raw`Exec="/usr/bin/node" "/home/me/50%% \\"new\\" \\$stuff/start.mjs" %u`,
  );
  expect(read('autostart/plenora.desktop')).toContain('Exec=');

  startAtLogin(false, command, '/icon.png');
  startAtLogin(false, command, '/icon.png');
  expect(() => read('autostart/plenora.desktop')).toThrow();
  await told(1);
});

test('a program with a folder of its own leaves the usual one its links and its login', async () => {
  const { read, told } = useHome();
  const links = () => read('applications/plenora.desktop');
  const own = ['/usr/bin/node', '/start.mjs', '--user-data-dir=/own'];
  registerLinks('plenora', ['usual'], '/icon.png');
  startAtLogin(true, ['usual'], '/icon.png');

  const handBack = registerLinks('plenora', own, '/icon.png', '/own');
  expect(links()).toContain('/own');
  // A folder of its own gives the login entry another file name, so neither call touches the usual
  // `plenora.desktop`.
  startAtLogin(true, own, '/icon.png', '/own');
  startAtLogin(false, own, '/icon.png', '/own');
  handBack();

  expect(links()).toContain('usual');
  expect(read('autostart/plenora.desktop')).toContain('usual');
  // One for each registration; handing back rewrites the file without asking the desktop again.
  await told(2);
});

test('of several programs with folders of their own, those that still run keep the links', () => {
  const { home, read } = useHome();
  const links = () => read('applications/plenora.desktop');
  const open = (name: string) => registerLinks('plenora', [name], '/icon.png', `/${name}`);
  registerLinks('plenora', ['usual'], '/icon.png');
  open('first');
  // It was killed.
  const { pid } = spawnSync(process.execPath, ['--version']);
  const left = links().replace(`Process=${process.pid}`, `Process=${pid}`);
  writeFileSync(join(home, 'applications', 'plenora.desktop'), left);

  // The second finds the dead first and notes the usual entry behind it instead. The third notes
  // the second, whose process id is that of this running test. So the links go back from third to
  // second to usual.
  const endSecond = open('second');
  const endThird = open('third');
  endThird();
  expect(links()).toContain('"second"');
  endSecond();
  expect(links()).toContain('"usual"');

  writeFileSync(join(home, 'applications', 'plenora.desktop'), left);
  registerLinks('plenora', ['usual'], '/icon.png');
  expect(links()).toContain('"usual"');
});

test('where nothing can be read or written, the program starts all the same', async () => {
  const { home, told } = useHome();
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => errors.mockRestore());
  // A folder where the links file belongs and a file where the autostart folder belongs make two
  // writes and one removal fail, hence three errors.
  mkdirSync(join(home, 'applications', 'plenora.desktop'), { recursive: true });
  writeFileSync(join(home, 'autostart'), '');
  registerLinks('plenora', ['usual'], '/icon.png');
  startAtLogin(true, ['usual'], '/icon.png');
  startAtLogin(false, ['usual'], '/icon.png');
  expect(errors).toHaveBeenCalledTimes(3);
  await told(1);
});
