import { expect, test, vi } from 'vitest';
import type { Target } from '#app/platform/chromium/browser.ts';
import { createPageLink } from '#app/platform/chromium/page-link.ts';
import { PAGE_ORIGIN } from '#app/platform/chromium/page-server.ts';

/** A window whose browser events the test plays. */
function openLink() {
  // One listener per event is enough, since `attach` registers a single one for each.
  const listeners = new Map<string, (params: object) => void>();
  const on = (event: string, listener: (params: object) => void) => listeners.set(event, listener);
  const heard = vi.fn();
  const link = createPageLink({ begun() {}, heard });
  link.attach({ id: 'top', session: { on, tell() {} } } as unknown as Target);

  return {
    link,
    heard,
    begin: (id: number, frameId = 'top', origin = PAGE_ORIGIN, isDefault = true) =>
      listeners.get('Runtime.executionContextCreated')?.({
        context: { id, origin, auxData: { frameId, isDefault } },
      }),
    // The default payload has to fit the word schema, or parsing would throw before `heard` is
    // reached.
    say: (executionContextId: number, payload = '{"kind":"keys","combo":"ctrl+KeyK"}') =>
      listeners.get('Runtime.bindingCalled')?.({ executionContextId, payload }),
    crash: () => listeners.get('Inspector.targetCrashed')?.({}),
  };
}

test('only the scripts of the app itself, in the top frame, are heard', () => {
  const { heard, begin, say } = openLink();
  begin(1);
  begin(2, 'a frame inside');
  begin(3, 'top', 'https://elsewhere.example');
  begin(4, 'top', PAGE_ORIGIN, false);

  for (const context of [2, 3, 4]) say(context);
  expect(heard).not.toHaveBeenCalled();
  // A later context, if accepted, would have replaced the first, so this also shows that 2, 3 and
  // 4 left it in place.
  say(1);
  expect(heard).toHaveBeenCalledOnce();
});

test('a page after a crash is another one, whatever number it has', () => {
  const { link, begin, crash } = openLink();
  begin(1);
  const before = link.page();
  // Clears the context but not the count of pages, which goes from 1 to 2 with the next beginning
  // although the context is 1 again.
  crash();
  begin(1);
  expect(link.page()).not.toBe(before);
});
