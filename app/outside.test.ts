/** Whatever a page, a frame, another program or a file hands to the shell, it runs on. */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PassThrough } from 'node:stream';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createPageLink } from '#app/platform/chromium/page-link.ts';
import { PAGE_ORIGIN } from '#app/platform/chromium/page-server.ts';
import { createPipe } from '#app/platform/chromium/pipe.ts';
import { createShellTest, testFolder } from '#app/testing/launch.ts';

/**
 * Shared by both loops below; lower, it makes them faster but lets fewer combinations through.
 */
const COUNT = 10_000;

/** The same odd things at each run. */
function createOddities(seed = 1) {
  let state = seed;
  // A multiplicative generator modulo 2^31 - 1. The products stay below 2^53, so they are exact
  // and each run gets the same numbers. From seed 1 the first state is 48271, and below(8) gives
  // 7. A seed of 0 would stay 0 forever, and a limit of 0 gives NaN.
  function below(limit: number) {
    state = (state * 48_271) % 0x7fffffff;
    return state % limit;
  }
  const pick = <Thing>(things: readonly Thing[]) => things[below(things.length)] as Thing;
  // Names that every object inherits, a NUL as it also ends the pipe's messages, a path that
  // climbs, text beyond ASCII and a very long word.
  const words = [
    '',
    'main',
    'settings',
    '__proto__',
    'constructor',
    'javascript:1',
    '\0',
    'é💥',
    '/../..',
    'x'.repeat(9_999),
  ];

  function value(depth = 0): unknown {
    // Kinds 0 to 4 are plain values, 5 is a list, 6 and 7 are objects. Deeper than 3 only plain
    // values are drawn, so the nesting always ends.
    const kind = below(depth > 3 ? 5 : 8);
    if (kind === 0) return pick([null, undefined, true, false]);
    if (kind === 1) return pick([0, -1, 1.5, 1e308, Number.MAX_SAFE_INTEGER]);
    if (kind < 5) return pick(words);
    const many = Array.from({ length: below(4) });
    if (kind === 5) return many.map(() => value(depth + 1));
    // fromEntries makes "__proto__" an ordinary property of its own, so JSON.stringify writes it
    // out, which an assignment wouldn't achieve. Of equal names the last one stays.
    return Object.fromEntries(
      many.map(() => [
        pick([...words, 'kind', 'id', 'name', 'value', 'input', 'url']),
        value(depth + 1),
      ]),
    );
  }
  return { below, pick, value };
}

/**
 * The odd input may be reported as errors by the thousand; the real console comes back when the
 * test finishes.
 */
function hushErrors() {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => errors.mockRestore());
}

test('malformed words of a page reach nobody, and the next good one does', async () => {
  hushErrors();
  const { below, pick, value } = createOddities();
  const wire = new PassThrough();
  const heard = vi.fn();
  // What the pipe sends is drained and thrown away, so only the other direction, the wire, plays a
  // part.
  const session = createPipe(new PassThrough().resume(), wire).session('page');
  const link = createPageLink({ begun() {}, heard });
  link.attach({ id: 'top', session } as never);
  const say = (message: unknown) => wire.write(`${JSON.stringify(message)}\0`);
  const call = (payload: unknown) =>
    say({
      sessionId: 'page',
      method: 'Runtime.bindingCalled',
      params: { executionContextId: 1, payload },
    });

  // The frame's id is the one attached above, and the origin is that of the app's pages. Context 1
  // is announced with both before any call names it.
  const auxData = { frameId: 'top', isDefault: true };
  const context = { id: 1, origin: PAGE_ORIGIN, auxData };
  say({ sessionId: 'page', method: 'Runtime.executionContextCreated', params: { context } });
  const good = JSON.stringify({ kind: 'call', id: 1, path: 'shell.backend' });
  for (let count = 0; count < COUNT; count++) {
    // At least the last two characters are missing, so the rest is never valid JSON; it may be
    // empty.
    const cut = good.slice(0, below(good.length - 1));
    // Spreading null or a number adds nothing, and a text or a list adds numbered properties. The
    // kind comes last, so that it wins over one that was drawn.
    const odd = JSON.stringify({
      ...(value() as object),
      kind: pick(['call', 'keys', 'changed', 'x']),
    });
    // In turn: a sound message with a broken payload, a sound payload with odd contents, and a
    // broken message on the pipe itself.
    if (count % 3 === 0) call(cut);
    else if (count % 3 === 1) call(odd);
    else wire.write(`${cut}\0`);
  }
  call(good);
  await expect.poll(() => heard).toHaveBeenCalled();
  // The wire keeps its order, so anything heard from the malformed messages would stand before the
  // good call and fail this comparison.
  expect(heard.mock.calls).toEqual([[JSON.parse(good)]]);
});

test('odd calls of a page and odd starts change nothing that is stored', async () => {
  hushErrors();
  const failed = vi.fn();
  process.on('unhandledRejection', failed);
  onTestFinished(() => void process.off('unhandledRejection', failed));
  const { pick, value } = createOddities();
  const userData = testFolder();
  const shell = createShellTest({ userData });
  await shell.start();
  // Makes the shell write its stores, so that there is a file to compare with, holding a value
  // that the odd calls could overturn.
  await shell.change({ closeToTray: false });
  const stored = () => readFileSync(join(userData, 'stores.json'), 'utf8');
  const before = stored();

  // Taken from the definition itself, so a route added later is tried without a change here.
  const paths = Object.entries(shell.plenora.definition.routers).flatMap(([router, routes]) =>
    Object.keys(routes).map((name) => `${router}.${name}`),
  );
  const odd = ['app.getStore', 'app.setStore', 'app.open', '__proto__.x', 'shell.__proto__', ''];
  const page = shell.page();
  for (let count = 0; count < COUNT; count++) {
    // Some wait for the person, or for the backend.
    const answered = page.call(pick([...paths, ...odd]), value()).catch(() => {});
    // Goes on after one turn of the event loop if there is no answer by then. Waiting for each
    // answer could stop the loop for good.
    await Promise.race([answered, new Promise(setImmediate)]);
    // Every tenth round also plays a second start with odd arguments, a thousand in all.
    if (count % 10 === 0) shell.app.startAgain(`plenora://${value()}`, `${value()}`);
  }

  expect(stored()).toBe(before);
  expect(failed).not.toHaveBeenCalled();
  expect((await shell.store('settings')).closeToTray).toBe(false);
});

test.each(['', '{', 'null', '[]', '\0\0\0\0'])(
  'files that hold %j are kept beside, and the shell starts',
  async (content) => {
    hushErrors();
    const userData = testFolder();
    const files = ['stores.json', 'bounds.json', 'device-id', 'session-backend.test.bin'];
    // Written before the shell exists, so its first look at the folder finds the damage.
    for (const file of files) writeFileSync(join(userData, file), content);
    const shell = createShellTest(
      { userData },
      { answers: { '/api/auth/sign-up/email': () => ({ token: 'a new guest' }) } },
    );
    await shell.start();
    // This and the next two steps make the shell work with its files again, so that a damaged one
    // left in place would show.
    await shell.page().call('account.guest');
    await shell.change({ closeToTray: false });
    shell.page().close();

    const contents = readdirSync(userData).map((name) => [
      name,
      readFileSync(join(userData, name), 'utf8'),
    ]);
    for (const file of files) {
      // Takes what stands before the first dot: "session-backend" for the last file, while
      // "device-id" stays whole.
      const [name = ''] = file.split('.');
      const kept = contents.filter(
        ([each = '', text]) => each.startsWith(name) && text === content,
      );
      // None would mean that the old content was lost, two that it was copied while the damaged
      // file stayed where it was.
      expect(kept, file).toHaveLength(1);
    }
  },
);
