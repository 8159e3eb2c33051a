/*
 * Offers the main window the runtime's own services: windows, stores, keys, the screen picker and
 * idle time. Most procedures pass checked input straight on; reads of a store go through the
 * `stores` of the call's context, while writes go through the two functions handed in.
 */
import { z } from 'zod';
import type { Platform } from '#app/platform/platform.ts';
import { type Entries, entries } from '#app/runtime/entries.ts';
import { type AppContext, defineRouter, procedure, WINDOWS } from '#app/runtime/index.ts';
import { pickScreen, screenAccess } from '#app/runtime/screen-picker.ts';
import type { StoreName } from '#app/stores/index.ts';

/**
 * `satisfies` refuses a name that is no store, but doesn't notice a store left out of this list.
 */
const storeName = z.enum(['settings', 'shell']) satisfies z.ZodType<StoreName>;
const trusted = procedure.trust('window:main');

/** What every window may ask of the runtime itself. */
export function createAppRouter(
  platform: Platform,
  { windows, keys }: Pick<AppContext, 'windows' | 'keys'>,
  {
    setStore,
    changeStore,
  }: {
    /**
     * Takes the value unchecked, since the schema below lets `unknown` through; checking the
     * record falls to this function.
     */
    setStore: (name: StoreName, value: unknown) => void;
    changeStore: (name: StoreName, changed: Entries) => void;
  },
) {
  return defineRouter({
    openWindow: trusted
      .input(
        z.object({ name: z.enum(WINDOWS), query: z.record(z.string(), z.string()).optional() }),
      )
      .handler(({ input: { name, query } }) => windows.open(name, { query })),

    getStore: trusted.input(storeName).handler(({ input, stores }) => stores.get(input)),
    setStore: trusted
      .input(z.object({ name: storeName, value: z.unknown() }))
      .handler(({ input }) => setStore(input.name, input.value)),
    changeStore: trusted
      .input(z.object({ name: storeName, entries }))
      .handler(({ input }) => changeStore(input.name, input.entries)),

    keysStatus: trusted.handler(() => keys.status()),
    askKeyPermission: trusted.handler(() => keys.askPermission()),

    screenAccess: trusted.handler(() => screenAccess(platform)),
    pickScreen: trusted.handler(async () => {
      // A picked source is flattened: `{ status: 'picked', source: { id: 's1', name: 'Entire
      // screen' } }` becomes `{ status: 'picked', id: 's1', name: 'Entire screen' }`. Other
      // outcomes go out unchanged.
      const pick = await pickScreen(platform);
      return pick.status === 'picked' ? { status: pick.status, ...pick.source } : pick;
    }),
    idleMs: trusted.handler(() => platform.desktop.idleMs()),
  });
}

export type AppRouter = ReturnType<typeof createAppRouter>;
