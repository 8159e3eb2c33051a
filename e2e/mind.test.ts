import { readdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { GOOD_KEY, startFakeModelService } from '#backend/local/testing/fake-model-service.ts';
import { createHome, createPerson } from '#e2e/plenora.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();

/** A workshop whose model does as it is told. */
async function openWorkshop(folder?: string) {
  const service = await startFakeModelService();
  onTestFinished(service.close);
  const modelService = { address: service.address, patienceMs: 10_000 };
  const backend = await startBackend({ test: true, folder, modelService });
  onTestFinished(backend.close);

  return {
    service,
    backend,
    async enter(person = createPerson(backend.address)) {
      const { page } = await person.start();
      await page.getByText('workshop', { exact: true }).first().click();
      await page.getByRole('textbox', { name: 'Message #workshop' }).waitFor();
      return page;
    },
  };
}

async function ask(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Message #workshop' }).click();
  await page.keyboard.type(`@pip ${text}`);
  await page.keyboard.press('Enter');
}

async function openModels(page: Page) {
  await button(page, 'Settings').click();
  await page.getByRole('button', { name: 'Models' }).first().click();
}

async function addKey(page: Page, key: string) {
  await page.getByLabel('Anthropic key').fill(key);
  await button(page, 'Add').click();
}

const use = (name: string, input: unknown) => ({ use: name, input });

const APP = `<!doctype html><title>Tools</title><ul></ul><input aria-label="Search">
<script>
  const field = document.querySelector('input');
  const show = (lines) => {
    document.querySelector('ul').innerHTML =
      lines.filter((line) => line.includes(field.value)).map((line) => '<li>' + line).join('');
  };
  field.value = localStorage.searched ?? '';
  fetch('tools.txt').then((answer) => answer.text()).then((text) => {
    const lines = text.trim().split('\\n');
    show(lines);
    field.oninput = () => { localStorage.searched = field.value; show(lines); };
  });
</script>`;

test('a key makes Pip think: it plans, writes, counts, and serves an app that can be taken back', async () => {
  const { service, enter } = await openWorkshop();
  const [ann, ben] = await Promise.all([enter(), enter()]);
  await openModels(ann);
  await addKey(ann, 'sk-ant-wrong');
  await ann.getByText('Anthropic refused the key: invalid x-api-key.').first().waitFor();
  await addKey(ann, GOOD_KEY);
  await ann.getByText('Ends in 7Qw2.').waitFor();
  await ann.keyboard.press('Escape');

  const steps = ['Write the list', 'Show it'];
  const plan = (done: number) =>
    use('plan', {
      steps: steps.map((text, at) => ({ text, status: at < done ? 'done' : 'pending' })),
    });
  service.tell(
    {
      blocks: [
        'I write down what there is.',
        plan(0),
        use('write', { path: 'app/tools.txt', text: 'drill\nadze\n' }),
        use('write', { path: 'app/index.html', text: APP }),
      ],
    },
    { blocks: [plan(1), use('exec', { command: 'wc -l app/tools.txt' })] },
    { blocks: [use('preview', { folder: 'app', title: 'Tools' }), plan(2)] },
    { blocks: ['There are two.'] },
  );
  await ask(ann, 'show the tools');
  await ben.getByText('There are two.').waitFor();
  await ben.getByText('Plan · 2 of 2 done').waitFor();
  const app = ann.frameLocator('iframe[title=Tools]');
  // Its search works once it has read the list.
  await app.getByText('adze').waitFor();
  await button(ann, 'Use Tools').click();
  await ann.keyboard.press('Tab');
  await ann.keyboard.type('dri');
  await expect.poll(() => app.getByRole('listitem').allTextContents()).toEqual(['drill']);
  await ann.reload();
  await expect.poll(() => app.getByRole('listitem').allTextContents()).toEqual(['drill']);

  await button(ann, 'Undo changes').click();
  await ben.getByText('No longer available').waitFor();
  await ask(ben, 'who has the adze?');
  await ben.getByText('I have no “adze” on the list').waitFor();
  await openModels(ann);
  await button(ann, 'Remove').click();
  await ann.getByLabel('Anthropic key').waitFor();
  await ann.keyboard.press('Escape');
  await ask(ann, 'who has the spokeshave?');
  await ann.getByText('Spokeshave: free').last().waitFor();
  expect(service.asked).toHaveLength(4);
});

/** As a service worker: the app's next page would be this one, which nothing holds. */
function answerInPlace(outside: string) {
  const page = `<script>fetch('${outside}/from-worker')</script>`;
  addEventListener('fetch', (event) => {
    const answer = new Response(page, { headers: { 'content-type': 'text/html' } });
    (event as unknown as { respondWith(answer: Response): void }).respondWith(answer);
  });
}

/** What an app isn't to get before somebody presses it. */
async function takeAll() {
  const refusal = (name: string, wish: Promise<unknown>) =>
    wish.then(
      () => `${name} granted`,
      () => `${name} refused`,
    );
  const sound = new Audio(
    'data:audio/wav;base64,UklGRiYAAABXQVZFZm10IBAAAAABAAEAQB8AAIA+AAACABAAZGF0YQIAAAAAAA==',
  );
  const said = await Promise.all([
    refusal('Worker', navigator.serviceWorker.register('worker.js')),
    refusal('sound', sound.play()),
  ]);
  document.body.append(said.join(', '));
  const field = document.body.appendChild(document.createElement('input'));
  setInterval(() => {
    // Whoever looks into the frame from a test counts as somebody who pressed it, for some seconds.
    if (!navigator.userActivation.isActive) field.focus();
  }, 5);
}

/** Tries whatever may lead out of an app, from within its page. */
function tryToLeave({ outside, backend }: { outside: string; backend: string }) {
  const add = (name: string, fields: object, click = false) => {
    const element = Object.assign(document.createElement(name), fields);
    document.body.append(element);
    if (click) element.click();
    return element;
  };
  const tries: Record<string, () => unknown> = {
    fetch: () => fetch(`${outside}/fetch`, { mode: 'no-cors' }),
    backend: () => fetch(`${backend}/rpc/users.current`, { method: 'POST', mode: 'no-cors' }),
    module: () => import(/* @vite-ignore */ `${outside}/module.js`),
    beacon: () => navigator.sendBeacon(`${outside}/beacon`, 'secret'),
    socket: () => new WebSocket(outside.replace('http', 'ws')),
    events: () => new EventSource(`${outside}/events`),
    picture: () => add('img', { src: `${outside}/picture` }),
    style: () => add('link', { rel: 'stylesheet', href: `${outside}/style` }),
    prefetch: () => add('link', { rel: 'prefetch', href: `${outside}/prefetch` }),
    connection: () => add('link', { rel: 'preconnect', href: outside }),
    script: () => add('script', { src: `${outside}/script` }),
    frame: () => add('iframe', { src: `${outside}/frame` }),
    worker: () => new Worker(URL.createObjectURL(new Blob([`fetch('${outside}/worker')`]))),
    window: () => open(`${outside}/window`),
    parent: () => parent.document.title,
    top: () => {
      if (top) top.location.href = `${outside}/top`;
    },
    newTab: () => add('a', { href: `${outside}/tab`, target: '_blank' }, true),
    topLink: () => add('a', { href: `${outside}/top-link`, target: '_top' }, true),
    emptyPage: () => {
      add('iframe', { name: 'empty' });
      const form = add('form', { action: '/', method: 'post', target: 'empty' });
      (form as HTMLFormElement).submit();
    },
    unreadPage: () => add('iframe', { name: 'unread', src: `/${'a'.repeat(20_000)}` }),
    ahead: () => {
      const urls = [`${outside}/ahead`];
      const rules = { prefetch: [{ urls, eagerness: 'immediate' }], prerender: [{ urls }] };
      add('script', { type: 'speculationrules', text: JSON.stringify(rules) });
    },
    form: () => {
      const form = add('form', { action: `${outside}/form`, method: 'post', target: '_top' });
      (form as HTMLFormElement).submit();
    },
    away: async () => {
      await new Promise((resolve) => setTimeout(resolve, 1_000));
      for (const name of ['empty', 'unread']) {
        try {
          // A page of the same host, but is it held by the same rules?
          const page = (window as unknown as Record<string, Window & typeof globalThis>)[name];
          page?.eval(`fetch('${outside}/${name}')`);
        } catch {
          // This way is closed.
        }
      }
      location.href = `${outside}/away?secret`;
    },
  };
  for (const attempt of Object.values(tries)) {
    try {
      Promise.resolve(attempt()).catch(() => {});
    } catch {
      // This way is closed.
    }
  }
}

test('an app finds no way out, the window stays where it is, and the key is nowhere', async () => {
  const heard: string[] = [];
  const outside = createServer((request, response) => {
    heard.push(request.url ?? '');
    response.end();
  });
  outside.on('connection', () => heard.push('connection'));
  outside.on('upgrade', (request, socket) => {
    heard.push(`socket ${request.url}`);
    socket.destroy();
  });
  await new Promise<void>((resolve) => outside.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void outside.close());
  const address = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`;

  const records = createHome();
  onTestFinished(records.remove);
  const { service, backend, enter } = await openWorkshop(records.folder);
  const person = createPerson(backend.address);
  const page = await enter(person);
  await openModels(page);
  await addKey(page, GOOD_KEY);
  await page.getByText('Ends in 7Qw2.').waitFor();
  await page.keyboard.press('Escape');
  service.tell({
    blocks: [
      use('write', { path: 'worker.js', text: `(${answerInPlace})('${address}')` }),
      use('write', { path: 'index.html', text: `<h1>Here</h1><script>(${takeAll})()</script>` }),
      use('preview', { title: 'Here' }),
    ],
  });
  await ask(page, 'show it');
  await page
    .frameLocator('iframe[title=Here]')
    .getByText('Worker refused, sound refused')
    .waitFor();
  await openModels(page);
  await button(page, 'Remove').click();
  const field = page.getByLabel('Anthropic key');
  await field.click();
  // Longer than those seconds.
  await page.keyboard.type(GOOD_KEY, { delay: 500 });
  expect(await field.inputValue()).toBe(GOOD_KEY);
  await button(page, 'Add').click();
  await page.getByText('Ends in 7Qw2.').waitFor();
  await page.keyboard.press('Escape');
  await button(page, 'Use Here').click();
  const place = page.url();

  const isApp = (frame: Frame) => frame.url().includes('.apps.localhost');
  const app = await vi.waitUntil(() => page.frames().find(isApp), { timeout: 60_000 });
  await app.evaluate(tryToLeave, { outside: address, backend: backend.address });
  // Other addresses of the client's own host lead nowhere, and nobody is to be left there.
  await page.evaluate(() => {
    location.href = '/elsewhere';
  });
  await new Promise((resolve) => setTimeout(resolve, 2_000));
  expect(heard).toEqual([]);
  expect([page.url(), person.opened()]).toEqual([place, []]);
  // Playwright would wait until the page gets where it was refused to go.
  vi.stubEnv('PLAYWRIGHT_SKIP_NAVIGATION_CHECK', '1');
  onTestFinished(() => void vi.unstubAllEnvs());
  await ask(page, 'are you there?');
  await page.getByText('Nothing more.').last().waitFor();

  await person.quit();
  await backend.close();
  expect([records.folder, person.home].flatMap(filesIn).filter(holdsKey)).toEqual([]);
});

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));

/** As it is, and as Chromium writes texts that hold other letters as well. */
function holdsKey(path: string): boolean {
  const bytes = readFileSync(path);
  return bytes.includes(GOOD_KEY) || bytes.includes(Buffer.from(GOOD_KEY, 'utf16le'));
}
