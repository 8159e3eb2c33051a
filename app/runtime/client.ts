/** The page's end of the bridge: the shell's procedures, stores and events. */
import { useCallback, useEffect, useRef, useSyncExternalStore } from 'react';
import type { Routers } from '#app/plenora.ts';
import type { Plenora } from '#app/preload.ts';
import type { AppRouter } from '#app/runtime/app-router.ts';
import type { BridgeResult, Procedure, Router, ShellEvents } from '#app/runtime/index.ts';
import type { StoreName, StoreValues } from '#app/stores/index.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { keepEqual } from '#realtime/keep-equal.ts';

declare global {
  var plenora: Plenora;
}

type Call<Each> =
  Each extends Procedure<infer Input, infer Value, infer Codes>
    ? (
        ...input: undefined extends Input ? [] : [input: Input]
      ) => Promise<BridgeResult<Value, Codes>>
    : never;
type Calls<Routes extends Record<string, Router>> = {
  [Name in keyof Routes]: { [Each in keyof Routes[Name]]: Call<Routes[Name][Each]> };
};

function proxyAt(path: string[]): unknown {
  return new Proxy(() => {}, {
    get: (_, name) => (typeof name === 'string' ? proxyAt([...path, name]) : undefined),
    apply: (_, _self, [input]) => globalThis.plenora.call(path.join('.'), input),
  });
}

/** `await rpc.account.signedIn()`. The shell's declarations vouch for what comes back. */
export const rpc = proxyAt([]) as Calls<Routers & { app: AppRouter }>;

/** For a call whose answer nobody waits for. */
export function tell(call: Promise<unknown>) {
  // It fails when the shell is ending, and then there is nothing left to do.
  call.catch(() => {});
}

export const setStore = <Name extends StoreName>(name: Name, value: StoreValues[Name]) =>
  rpc.app.setStore({ name, value });

/** `listener` hears the record as it is now, then every change; `failed` that it can't be read. */
export function watchStore<Name extends StoreName>(
  name: Name,
  listener: (value: StoreValues[Name]) => void,
  failed?: () => void,
): Release {
  let isHeard = false;
  const hear = (value: unknown) => {
    isHeard = true;
    // Checked by the shell, which sends nothing else under this name.
    listener(value as StoreValues[Name]);
  };
  const stop = globalThis.plenora.on('store', (changed, value) => {
    if (changed === name) hear(value);
  });

  rpc.app.getStore(name).then(
    (answer) => {
      // A change that came first is newer.
      if (isHeard) return;
      if (answer.ok) hear(answer.value);
      else failed?.();
    },
    () => {
      if (!isHeard) failed?.();
    },
  );

  return () => {
    isHeard = true;
    stop();
  };
}

type StoreSource<Value> = {
  value: Value | undefined;
  subscribe(notify: () => void): Release;
};

/** One watch, shared by everybody on the page who draws the store. */
function createSource<Name extends StoreName>(name: Name): StoreSource<StoreValues[Name]> {
  const watchers = createWatchers();
  let stop: Release = () => {};
  const source: StoreSource<StoreValues[Name]> = {
    value: undefined,
    subscribe(notify) {
      const leave = watchers.add(notify);
      if (watchers.size() === 1) {
        stop = watchStore(name, (value) => {
          // Each write is told, also one that changes nothing: then nobody has to be drawn again.
          source.value = keepEqual(source.value, value);
          watchers.notify();
        });
      }
      return () => {
        leave();
        if (!watchers.size()) stop();
      };
    },
  };
  return source;
}

const sources: { [Name in StoreName]: StoreSource<StoreValues[Name]> } = {
  settings: createSource('settings'),
  shell: createSource('shell'),
};

export const storeSource = <Name extends StoreName>(name: Name) => sources[name];

/** The store's record, nothing until it has come, and the function that writes a whole new one. */
export function useStore<Name extends StoreName>(name: Name) {
  const source = storeSource(name);
  const value = useSyncExternalStore(source.subscribe, () => source.value);
  const set = useCallback((next: StoreValues[Name]) => setStore(name, next), [name]);
  return [value, set] as const;
}

/** Calls the newest `handler` with what the shell sends on that channel. */
export function useMainEvent<Channel extends keyof ShellEvents>(
  channel: Channel,
  handler: (data: ShellEvents[Channel]) => void,
) {
  const newest = useRef(handler);
  useEffect(() => {
    newest.current = handler;
  });
  useEffect(
    () =>
      globalThis.plenora.on('event', (name, data) => {
        if (name === channel) newest.current(data as ShellEvents[Channel]);
      }),
    [channel],
  );
}
