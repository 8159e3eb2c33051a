/*
 * Checks `createAsyncOptions` on fake timers with a loader that answers only when told to, so each
 * test fixes how typing, answers and cancelling interleave. The tests then compare the names of
 * the loads asked for and the state the options end up in.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAsyncOptions } from '#weftkit/core/foundation/lists/search/async-options.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

type Answer = string[] | { items: string[]; hasMore?: boolean };

/** A loader whose answers come when the test gives them. */
function createLoader() {
  // A name is the query, a space and the page, so the first page of an empty query is ` 0`.
  // Repeated loads are all listed here, while `waiting` keeps just the latest resolver.
  const asked: string[] = [];
  const waiting = new Map<string, (given: Answer | Promise<Answer>) => void>();
  const load = (query: string, { page }: { page: number }) => {
    const name = `${query} ${page}`;
    asked.push(name);
    return new Promise<Answer>((resolve) => waiting.set(name, resolve));
  };
  /** Gives the answer of the last load with this name, and lets it arrive. */
  const answer = async (name: string, given: Answer | Error) => {
    // Resolving with a rejected promise makes the load fail, so one resolver serves both outcomes.
    waiting.get(name)?.(given instanceof Error ? Promise.reject(given) : given);
    await vi.advanceTimersByTimeAsync(0);
  };
  return { load, asked, answer };
}

test('typing loads once, for the last text', async () => {
  const { load, asked, answer } = createLoader();
  const options = createAsyncOptions(load);
  for (const text of ['a', 'ab', 'abc']) {
    options.setQuery(text);
    // 150 ms is less than the default pause of 200, so each text restarts the wait; the 50 further
    // on complete it for `abc` alone.
    vi.advanceTimersByTime(150);
  }
  expect(options.getState()).toMatchObject({ query: 'abc', status: 'loading' });
  vi.advanceTimersByTime(50);
  // The load is running by now, and the same text must neither abort it nor ask twice.
  options.setQuery('abc');
  await answer('abc 0', ['found']);
  expect(asked).toEqual(['abc 0']);
  expect(options.getState()).toMatchObject({ items: ['found'], status: 'idle', hasMore: false });
});

test('an answer that was overtaken is dropped, a failure too', async () => {
  const { load, answer } = createLoader();
  const options = createAsyncOptions(load, { debounce: 0, query: 'a', immediate: true });
  options.setQuery('ab');
  vi.advanceTimersByTime(0);
  options.setQuery('abc');
  vi.advanceTimersByTime(0);
  await answer('ab 0', ['late']);
  await answer('a 0', new Error('Late'));
  expect(options.getState()).toMatchObject({ items: [], status: 'loading' });
  await answer('abc 0', ['right']);
  expect(options.getState().items).toEqual(['right']);
});

test('pages are added one by one, and one that failed or was cancelled comes again', async () => {
  const { load, asked, answer } = createLoader();
  const options = createAsyncOptions(load, { immediate: true });
  await answer(' 0', { items: ['a'], hasMore: true });
  options.loadMore();
  options.loadMore();
  await answer(' 1', new Error('Offline'));
  expect(options.getState()).toMatchObject({ items: ['a'], status: 'error' });

  // The failure left the next page at 1, since only an answer moves it on to 2.
  options.loadMore();
  options.cancel();
  expect(options.getState().status).toBe('idle');
  options.loadMore();
  await answer(' 1', { items: ['b'] });
  // The last answer had no `hasMore`, so this asks for nothing.
  options.loadMore();
  expect(options.getState()).toMatchObject({ items: ['a', 'b'], error: undefined });
  expect(asked).toEqual([' 0', ' 1', ' 1', ' 1']);
});

test('after another text, the next page is never one of the old options', async () => {
  const { load, asked, answer } = createLoader();
  const options = createAsyncOptions(load, { debounce: 0, query: 'a', immediate: true });
  await answer('a 0', { items: ['a'], hasMore: true });
  options.setQuery('b');
  options.cancel();
  // `setQuery` put the next page back to 0 and `cancel` stopped the timer before `b` was asked
  // for, so this loads page 0 of `b`, which replaces the old items.
  options.loadMore();
  await answer('b 0', ['b']);
  expect(asked).toEqual(['a 0', 'b 0']);
  expect(options.getState().items).toEqual(['b']);
});

test('too short a text clears the options without asking', async () => {
  const { load, asked, answer } = createLoader();
  const options = createAsyncOptions(load, { minLength: 2, query: 'ab', immediate: true });
  await answer('ab 0', { items: ['a'], hasMore: true });
  let heard = 0;
  const leave = options.subscribe(() => heard++);
  options.setQuery(' a ');
  await vi.advanceTimersByTimeAsync(1000);
  options.reload();
  options.loadMore();
  expect(options.getState()).toMatchObject({ query: ' a ', items: [], hasMore: false });
  expect(asked).toEqual(['ab 0']);
  leave();
  options.setQuery('abc');
  options.cancel();
  // One call comes from the short text and one from `reload`, which clears again; `loadMore` has
  // no page to ask for.
  expect(heard).toBe(2);
});
