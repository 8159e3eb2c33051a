/*
 * Tries the Files pane in a browser: which typed paths reach onRead, how a file's text is shown
 * and coloured, and what appears while a read is pending or after it failed. Tab plays the parent
 * that holds the path, and showFiles mounts it with the reader that a test gives, which decides
 * the outcome.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { Files } from '#storybook/src/components/app/bot-computer/files.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * The name looks like a tag, so finding it on the page proves that it is shown as text. Its size
 * is 1.5 times 1,024 bytes, which appears rounded as "2 KB".
 */
const FILES = [{ path: '/workspace/<b>.TSX', size: 1_536 }];
const field = () => page.getByRole('textbox', { name: 'Open by path' });

type TabProps = { onRead: (path: string) => Promise<string | null> };

function Tab({ onRead }: TabProps) {
  // Has to be real state: a path given to onPath must come back as path for the file to open.
  const [path, setPath] = useState<string>();
  return (
    <div style={{ height: 500, width: 700 }}>
      <Files
        files={FILES}
        path={path}
        onPath={setPath}
        onRefresh={() => {}}
        onRead={onRead}
        onDownload={async () => {}}
      />
    </div>
  );
}

/** Gives the paths that were read. */
function showFiles(read: TabProps['onRead']) {
  // This same array is returned and goes on filling, so a test can look at it after each action.
  const reads: string[] = [];
  const onRead = (path: string) => {
    reads.push(path);
    return read(path);
  };
  mount(<Tab onRead={onRead} />);
  return reads;
}

async function open(path: string) {
  await press(field());
  // Selects the earlier path, so that the new one replaces it instead of being added to it.
  await pressKeys('Control+a');
  await type(path);
  await pressKeys('Enter');
}

test('only files below the home are read by path', async () => {
  const reads = showFiles(async () => null);
  // In turn: the home itself, a path elsewhere, one that climbs out, and one that resolves to the
  // home again.
  for (const path of ['/workspace', '/etc/passwd', '/workspace/../etc', '/workspace/a/..']) {
    await open(path);
    await expect.element(page.getByText('Enter a file path under /workspace.')).toBeVisible();
  }
  expect(reads).toEqual([]);
  // The spaces around it are dropped, and three dots are an ordinary name, not a step up.
  await open('  /workspace/a/...  ');
  await expect.element(page.getByText('Not a text file')).toBeVisible();
  await press(page.getByRole('button', { name: 'Refresh files' }));
  // The path appears twice because the refresh reads the open file again.
  await expect.poll(() => reads).toEqual(['/workspace/a/...', '/workspace/a/...']);
});

test('a file shows as the text that it is, and then in colours', async () => {
  // Markup within a string would turn into an image if it were set as HTML. The 200 lines make
  // sure that the end lies out of view.
  const text = `const a = '<img src=x onerror=alert(1)>';\n`.repeat(200);
  showFiles(async () => text);
  await press(page.getByRole('button', { name: '<b>.TSX' }));
  await expect.element(page.getByText('<b>.TSX · 2 KB')).toBeVisible();
  const code = () => document.querySelector('code.hljs');
  // Polled, since the colours come only after the plain text.
  await expect.poll(() => code()?.querySelector('.hljs-keyword')?.textContent).toBe('const');
  expect(code()?.textContent).toBe(text);
  expect(code()?.querySelector('img')).toBeNull();
  // What nobody sees keeps its plain text.
  expect(code()?.lastElementChild?.children.length).toBe(0);
});

test('a file that is still read shows nothing of the one before', async () => {
  // Settled by hand further down, so the second read stays pending while the test checks that the
  // first text is gone.
  const second = Promise.withResolvers<string>();
  showFiles((path) => (path.endsWith('b.txt') ? second.promise : Promise.resolve('First words')));
  await open('/workspace/a.txt');
  await expect.element(page.getByText('First words')).toBeVisible();
  await open('/workspace/b.txt');
  await expect.element(page.getByText('First words')).not.toBeInTheDocument();
  second.resolve('Second words');
  await expect.element(page.getByText('Second words')).toBeVisible();
});

test('a file that fails to be read says why', async () => {
  showFiles(async () => {
    throw new Error('It was just deleted.');
  });
  await press(page.getByRole('button', { name: '<b>.TSX' }));
  await expect.element(page.getByText('It was just deleted.')).toBeVisible();
});
