/**
 * Lets parts find their component from anywhere in the page, through the controller that both know.
 */
import { useLayoutEffect, useSyncExternalStore } from 'react';
import { join } from '#weftkit/core/foundation/kernel/store.ts';

type Entry = { value: object | undefined; readonly listeners: Set<() => void> };

const entries = new WeakMap<object, Entry>();

/** What is published on a controller, and who waits for it. */
export function controlledEntry(controller: object): Entry {
  const entry = entries.get(controller) ?? { value: undefined, listeners: new Set() };
  entries.set(controller, entry);
  return entry;
}

/** Publishes a handle while the component is mounted. The last one to do so counts. */
export function useControllerEntry(controller: unknown, handle: object | undefined) {
  useLayoutEffect(() => {
    if (!isController(controller)) return;
    const entry = controlledEntry(controller);
    const publish = (value: object | undefined) => {
      entry.value = value;
      for (const listener of entry.listeners) listener();
    };
    publish(handle);
    return () => {
      if (entry.value === handle) publish(undefined);
    };
  }, [controller, handle]);
}

/** The handle that is published on the controller, else the nearest one. */
export function useControllerTarget<Handle extends object>(
  controller: unknown,
  nearest: Handle | undefined,
): Handle | undefined {
  const entry = isController(controller) ? controlledEntry(controller) : undefined;
  const published = useSyncExternalStore(
    (listener) => (entry ? join(entry.listeners, listener) : () => {}),
    () => entry?.value,
    () => undefined,
  );
  return (published as Handle | undefined) ?? nearest;
}

const isController = (controller: unknown): controller is object =>
  typeof controller === 'object' && controller !== null;
