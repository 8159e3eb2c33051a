/**
 * Components without looks: state, behaviour and attributes, declared once and made for each widget.
 */
import { connectController } from '#weftkit/core/foundation/kernel/controller.ts';
import type {
  AnyDefinition,
  AroundProps,
  Feature,
  Primitive,
  PrimitiveContext,
  PrimitiveDefinition,
  PrimitiveInstance,
} from '#weftkit/core/foundation/kernel/definition.ts';
import { withDerived } from '#weftkit/core/foundation/kernel/derive.ts';
import { type InputSource, withSource } from '#weftkit/core/foundation/kernel/details.ts';
import type { OptionsSchema, PropsSchema } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  discard,
  extendLifecycle,
  whileDestroying,
  withLifecycle,
} from '#weftkit/core/foundation/kernel/lifecycle.ts';
import {
  findPart,
  type KernelPart,
  keyOf,
  type Owner,
  type Props,
} from '#weftkit/core/foundation/kernel/parts.ts';
import type { AnySlot } from '#weftkit/core/foundation/kernel/slot.ts';
import { changedKeys, createStore } from '#weftkit/core/foundation/kernel/store.ts';
import { watchWhileKept } from '#weftkit/core/foundation/kernel/watchers.ts';

type Options = Props & { readonly id: string };
type State = Record<string, unknown>;
type Slots = Record<string, AnySlot>;
type OptionsListener = Parameters<PrimitiveContext['onOptions']>[0];

/** What an instance is to the kernel and the bindings: itself, and the owner of its parts. */
export interface KernelInstance
  extends Omit<PrimitiveInstance<Props, State, object>, 'part'>,
    Owner {
  readonly api: object;
  part(slot: string, props?: object, rendering?: boolean): KernelPart;
}

export function definePrimitive<
  const Schema extends OptionsSchema = Record<never, never>,
  State extends object = Record<never, never>,
  Api extends object = Record<never, never>,
  Slots extends object = Record<never, never>,
>(
  definition: PrimitiveDefinition<Schema, State, Api, Slots>,
): Primitive<Schema, State, Api, Slots> {
  const slots = definition.slots?.((slot) => slot) ?? {};
  const make = (options: Options) =>
    withLifecycle(() => createInstance(definition as unknown as AnyDefinition, slots, options));
  Object.defineProperty(make, 'name', { value: definition.name });
  const primitive: unknown = Object.assign(make, { options: definition.options ?? {}, slots });
  return primitive as Primitive<Schema, State, Api, Slots>;
}

type Schema = {
  readonly options: OptionsSchema;
  readonly slots: Readonly<Record<string, PropsSchema>>;
};
const schemas = new WeakMap<object, Schema>();

/** What a component takes: its options, and the props of each of its slots. */
export function schemaOf(primitive: { readonly options: OptionsSchema; readonly slots: object }) {
  let schema = schemas.get(primitive);
  if (!schema) {
    const slots = Object.entries<AnySlot>({ ...primitive.slots });
    schema = {
      options: { debug: 'boolean', ...primitive.options },
      slots: Object.fromEntries(slots.map(([name, { props = {} }]) => [name, props])),
    };
    schemas.set(primitive, schema);
  }
  return schema;
}

/** How many changes of an instance's state asked for a render. */
export const renderVersion = (instance: PrimitiveInstance) =>
  (instance as KernelInstance).store.renders();

function createInstance(definition: AnyDefinition, slots: object, initial: Options) {
  const { id } = initial;
  const startState = (next: Props): State => ({
    ...definition.state?.(next),
    ...definition.sync?.(next),
  });
  const store = createStore(startState(initial), definition.live);
  const parts = new Map<string, KernelPart>();
  const optionsListeners: OptionsListener[] = [];
  const cleanups: (() => void)[] = [];
  const features = new Set<object>();
  let options: Props = initial;
  let around: AroundProps = {};
  let api: object = {};
  let destroyed = false;
  /** What runs when the instance wakes; nothing once it's awake. */
  let waiting: Set<() => void> | undefined = definition.asleep?.(initial) ? new Set() : undefined;

  const context: PrimitiveContext = {
    id,
    label: definition.label ?? definition.name,
    store,
    options: () => options,
    onOptions: (listener) => {
      optionsListeners.push(listener);
    },
    onDestroy: (cleanup) => {
      cleanups.push(cleanup);
    },
    parts: () => parts.values(),
    element(slot, key) {
      if (key !== undefined) return connected(parts.get(`${slot}:${key}`));
      for (const part of parts.values()) {
        if (part.slot === slot && connected(part)) return part.el;
      }
      return undefined;
    },
    props(slot, key = '') {
      const shown = around[slot];
      return shown && keyOf(shown) === key ? shown : parts.get(`${slot}:${key}`)?.props;
    },
  };
  const build = () => {
    api = definition.api?.(context) ?? api;
    if (definition.options && 'controller' in definition.options) connectController(context, api);
  };

  /** What these options bring to the state. */
  const synced = (next: Props, state: State) =>
    withDerived(store, next, definition.sync?.(next), state);
  const withId = (next: Props) => (next.id === id ? next : { ...next, id });

  const instance: KernelInstance = {
    name: definition.name,
    id,
    store,
    parts,
    slots: slots as Slots,
    anchor: undefined,
    get api() {
      instance.wake();
      return api;
    },
    get: store.get,
    subscribe: store.subscribe,
    wake() {
      const works = waiting;
      if (!works) return;
      waiting = undefined;
      extendLifecycle(instance, build);
      for (const work of works) work();
    },
    whenAwake(work) {
      if (waiting) waiting.add(work);
      else work();
      return () => waiting?.delete(work);
    },
    part: (slot, props = {}, rendering = false) =>
      findPart(instance, slot, props as Props, rendering),
    use(feature: Feature<object>) {
      if (features.has(feature)) return;
      features.add(feature);
      Object.assign(instance, { slots: { ...instance.slots, ...feature.slots } });
      instance.wake();
      extendLifecycle(instance, () => feature.extend?.(api));
    },
    setOptions(next) {
      const before = store.held();
      options = withId(next);
      if (waiting && !definition.asleep?.(options)) instance.wake();
      let patch = synced(options, before);
      let source: InputSource | undefined;
      for (const listener of optionsListeners) source = listener(options, patch) ?? source;
      if (store.held() !== before) patch = synced(options, store.held());
      if (!patch) return;
      const landing = patch;
      if (source) withSource(source, () => store.set(landing, true));
      else store.set(landing, true);
    },
    preview(next) {
      const state = store.get();
      const patch = synced(withId(next), state);
      return patch && changedKeys(state, patch).length ? { ...state, ...patch } : undefined;
    },
    view(state, read, shown = around) {
      const outer = around;
      around = shown;
      try {
        return store.view(state, read);
      } finally {
        around = outer;
      }
    },
    startState,
    follow(current) {
      let last: { options: Props; state: State; patch: Partial<State> | undefined } | undefined;
      const read = (state: State, earlier?: Props) => {
        if (destroyed) return last?.patch;
        if (earlier) return synced(withId(earlier), state);
        const next = current();
        if (last?.options !== next || last.state !== state) {
          last = { options: next, state, patch: synced(withId(next), state) };
        }
        return last.patch;
      };
      store.follow(read);
      return read;
    },
    destroy() {
      if (destroyed) return;
      destroyed = true;
      discard(instance);
      whileDestroying(() => {
        for (const cleanup of cleanups) cleanup();
      });
    },
  };

  if (!waiting) build();
  watchWhileKept(instance, parts, definition);
  return instance;
}

const connected = (part: KernelPart | undefined) => (part?.el?.isConnected ? part.el : undefined);
