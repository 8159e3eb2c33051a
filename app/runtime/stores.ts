import { type Entries, withEntries } from '#app/runtime/entries.ts';
import type { StoreAccess, StoreDefinition } from '#app/runtime/index.ts';
import type { JsonFile } from '#app/runtime/json-file.ts';
import { type StoreName, type StoreValues, stores } from '#app/stores/index.ts';
import { createSignal } from '#common/signal.ts';

type OpenStore<Value> = ReturnType<typeof openStore<Value>>;

function openStore<Value>(
  name: StoreName,
  { schema, initial, rescue, persist = true }: StoreDefinition<Value>,
  file: JsonFile,
) {
  const changed = createSignal<Value>();
  let value = (persist && file.get(name, schema, rescue)) || initial;

  return {
    get: () => value,
    /** Throws for an invalid record, and nothing changes. */
    set(next: unknown) {
      value = schema.parse(next);
      if (persist) file.set(name, value);
      return value;
    },
    /** Throws as `set` does. */
    change(entries: Entries) {
      value = schema.parse(withEntries(value, entries));
      if (persist) file.change(name, value, entries);
    },
    changed,
  };
}

/** `push` brings each new record to the windows, before anybody here hears of it. */
export function openStores(file: JsonFile, push: (name: StoreName, value: unknown) => void) {
  const open: { [Name in StoreName]: OpenStore<StoreValues[Name]> } = {
    settings: openStore('settings', stores.settings, file),
    shell: openStore('shell', stores.shell, file),
  };

  function set<Name extends StoreName>(name: Name, next: unknown) {
    const store: OpenStore<StoreValues[Name]> = open[name];
    const value = store.set(next);
    push(name, value);
    store.changed.emit(value);
  }

  return {
    get: (name) => open[name].get(),
    set,
    /** Told to nobody: the window that changes single entries knows them, and others follow with the whole. */
    change: (name: StoreName, entries: Entries) => open[name].change(entries),
    update: (name, change) => set(name, change(open[name].get())),
    subscribe: (name, listener) => open[name].changed.listen(listener),
  } satisfies StoreAccess & { set: typeof set; change: unknown };
}
