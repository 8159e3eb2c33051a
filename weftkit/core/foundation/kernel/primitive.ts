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
import {
  changedKeys,
  createStore,
  type KernelStore,
} from '#weftkit/core/foundation/kernel/store.ts';
import { watchWhileKept } from '#weftkit/core/foundation/kernel/watchers.ts';

type Options = Props & { readonly id: string };
type State = Record<string, unknown>;
type Slots = Record<string, AnySlot>;
type OptionsListener = Parameters<PrimitiveContext['onOptions']>[0];

/**
 * Turns a definition into a function that makes an instance per call. Its options and slots are
 * also set on that function, which is where schemaOf reads them.
 */
export function definePrimitive<
  const Schema extends OptionsSchema = Record<never, never>,
  State extends object = Record<never, never>,
  Api extends object = Record<never, never>,
  Slots extends object = Record<never, never>,
>(
  definition: PrimitiveDefinition<Schema, State, Api, Slots>,
): Primitive<Schema, State, Api, Slots> {
  // Worked out once and shared by all instances of the primitive, so nothing may change this
  // object in place.
  const slots = definition.slots?.((slot) => slot) ?? {};
  const make = (options: Options) =>
    withLifecycle(
      () =>
        new Instance(
          definition as unknown as AnyDefinition,
          slots as Record<string, AnySlot>,
          options,
        ),
    );
  // A function's name can't be assigned, only redefined.
  Object.defineProperty(make, 'name', { value: definition.name });
  const primitive: unknown = Object.assign(make, { options: definition.options ?? {}, slots });
  return primitive as Primitive<Schema, State, Api, Slots>;
}

type Schema = {
  readonly options: OptionsSchema;
  readonly slots: Readonly<Record<string, PropsSchema>>;
};
/**
 * Each schema is built on first request, and goes when its primitive does.
 */
const schemas = new WeakMap<object, Schema>();

/** What a component takes: its options, and the props of each of its slots. */
export function schemaOf(primitive: { readonly options: OptionsSchema; readonly slots: object }) {
  let schema = schemas.get(primitive);
  if (!schema) {
    const slots = Object.entries<AnySlot>({ ...primitive.slots });
    // `debug` stands first, so a primitive that declares its own overrides this one.
    schema = {
      options: { debug: 'boolean', ...primitive.options },
      slots: Object.fromEntries(slots.map(([name, { props = {} }]) => [name, props])),
    };
    schemas.set(primitive, schema);
  }
  return schema;
}

/** How many changes of an instance's state asked for a render. */
export const renderVersion = (instance: object) => (instance as Instance).store.renders();

/** What an instance is to the kernel and the bindings: itself, and the owner of its parts. */
export class Instance implements PrimitiveInstance<Props, State, object>, Owner {
  readonly definition: AnyDefinition;
  readonly id: string;
  readonly store: KernelStore;
  readonly get: KernelStore['get'];
  readonly subscribe: KernelStore['subscribe'];
  readonly parts = new Map<string, KernelPart>();
  slots: Slots;
  anchor: HTMLElement | undefined;

  #options: Props;
  #operations: object = {};
  /** What waits for the operations; nothing once they're there. */
  #waiting: Set<() => void> | undefined;
  #features: Set<object> | undefined;
  #destroyed = false;
  readonly #optionsListeners: OptionsListener[] = [];
  readonly #cleanups: (() => void)[] = [];
  /** The props that the parts around are being rendered with, by slot. */
  #around: AroundProps = {};

  constructor(definition: AnyDefinition, slots: Slots, options: Options) {
    this.definition = definition;
    this.slots = slots;
    this.id = options.id;
    this.#options = options;
    // Needs the definition set above, and must itself come before the build, whose context hands
    // out the store.
    this.store = createStore(this.startState(options), definition.live);
    this.get = this.store.get;
    this.subscribe = this.store.subscribe;
    if (definition.asleep?.(options)) this.#waiting = new Set();
    else this.#build();
    watchWhileKept(this, this.parts, definition);
  }

  get name() {
    return this.definition.name;
  }

  /**
   * Wakes a sleeping instance. Read while the operations are still being built, it gives the empty
   * object they start from.
   */
  get api() {
    this.wake();
    return this.#operations;
  }

  wake() {
    const waiting = this.#waiting;
    if (!waiting) return;
    // Cleared before the build, so that reading `api` from within it doesn't start a second one.
    this.#waiting = undefined;
    extendLifecycle(this, () => this.#build());
    for (const work of waiting) work();
  }

  /**
   * Runs the work at once on an instance that is awake; calling it off then has no effect.
   */
  whenAwake(work: () => void) {
    if (this.#waiting) this.#waiting.add(work);
    else work();
    return () => {
      this.#waiting?.delete(work);
    };
  }

  part(slot: string, props: object = {}, rendering = false) {
    return findPart(this, slot, props as Props, rendering);
  }

  /**
   * Adds a feature once, told by its identity. The slots are copied, not changed, since other
   * instances share them. Only a feature with `extend` reads `api` and so wakes the instance.
   */
  use(feature: Feature<object>) {
    if (this.#features?.has(feature)) return;
    this.#features ??= new Set();
    this.#features.add(feature);
    this.slots = { ...this.slots, ...feature.slots };
    const { extend } = feature;
    if (!extend) return;
    const { api } = this;
    extendLifecycle(this, () => extend(api));
  }

  /**
   * Takes new options and writes what they bring to the state. For a primitive whose sync passes
   * `value` on, going from 'a' to 'b' lands `{ value: 'b' }`, under the source that a listener
   * names, if any.
   */
  setOptions(next: Props) {
    const { store } = this;
    const before = store.held();
    const options = this.#withId(next);
    this.#options = options;
    // Comes after the new options are stored, so the build sees them, and before the listeners are
    // called, since the build is what registers them.
    if (this.#waiting && !this.definition.asleep?.(options)) this.wake();

    let patch = this.#synced(options, before);
    let source: InputSource | undefined;
    // The last listener that names a source wins; one that gives nothing leaves the earlier
    // answer.
    for (const listener of this.#optionsListeners) source = listener(options, patch) ?? source;
    // Waking or a listener may have written to the state, which makes the first patch out of date.
    if (store.held() !== before) patch = this.#synced(options, store.held());
    if (!patch) return;
    const landing = patch;
    if (source) withSource(source, () => store.set(landing, true));
    else store.set(landing, true);
  }

  /**
   * Tells the state that these options would lead to, without writing it; undefined if nothing
   * would change.
   */
  preview(next: Props) {
    const state = this.get();
    const patch = this.#synced(this.#withId(next), state);
    return patch && changedKeys(state, patch).length ? { ...state, ...patch } : undefined;
  }

  /**
   * Reads with another state, and with the props being rendered around. Those count only while
   * `read` runs, so it must not put reading off. Nested views get the outer props back, even after
   * a throw.
   */
  view<Result>(state: State, read: () => Result, around = this.#around): Result {
    const outer = this.#around;
    this.#around = around;
    try {
      return this.store.view(state, read);
    } finally {
      this.#around = outer;
    }
  }

  /**
   * What the options say goes over the default state: with `{ value: 'a' }` from state and `{
   * value: 'b' }` from sync, it starts at 'b'.
   */
  startState(options: Props): State {
    return { ...this.definition.state?.(options), ...this.definition.sync?.(options) };
  }

  /**
   * Lets the store read options as they are now, instead of waiting for setOptions. The patch is
   * kept while options and state are the same objects, so `current` should give a new object only
   * for new options.
   */
  follow(current: () => Props) {
    let last: { options: Props; state: State; patch: Partial<State> | undefined } | undefined;
    const read = (state: State, earlier?: Props) => {
      // A destroyed instance stays at its last patch and no longer calls `current`.
      if (this.#destroyed) return last?.patch;
      // Earlier options are worked out apart, so they don't push out the kept patch.
      if (earlier) return this.#synced(this.#withId(earlier), state);
      const options = current();
      if (last?.options !== options || last.state !== state) {
        last = { options, state, patch: this.#synced(this.#withId(options), state) };
      }
      return last.patch;
    };
    this.store.follow(read);
    return read;
  }

  destroy() {
    if (this.#destroyed) return;
    // Set first, so that a cleanup that calls destroy again returns at once.
    this.#destroyed = true;
    // Ends what runs while the instance is kept before its own cleanups are called, in the order
    // they were registered.
    discard(this);
    whileDestroying(() => {
      for (const cleanup of this.#cleanups) cleanup();
    });
  }

  #build() {
    const { definition } = this;
    const context = this.#createContext();
    this.#operations = definition.api?.(context) ?? {};
    // Has to follow the line above, since the controller is connected to the finished operations.
    if (definition.options && 'controller' in definition.options) {
      connectController(context, this.#operations);
    }
  }

  /** Functions that stand alone, since components hand them on one by one. */
  #createContext(): PrimitiveContext {
    // `element` below is a method with a `this` of its own, so it needs the map as a constant. The
    // map is never replaced.
    const { parts } = this;
    return {
      id: this.id,
      label: this.definition.label ?? this.name,
      store: this.store,
      // A function, since setOptions replaces the object.
      options: () => this.#options,
      onOptions: (listener) => {
        this.#optionsListeners.push(listener);
      },
      onDestroy: (cleanup) => {
        this.#cleanups.push(cleanup);
      },
      parts: () => parts.values(),
      // With a key, that part's element or nothing. Without one, the first connected element in
      // the order of the map, which need not be that of the document.
      element(slot, key) {
        if (key !== undefined) return connected(parts.get(`${slot}:${key}`));
        for (const part of parts.values()) {
          if (part.slot === slot && connected(part)) return part.el;
        }
        return undefined;
      },
      // Props being rendered win over committed ones, but only for their own key: with `{ value:
      // 'b' }` around, key 'b' gets those, and 'a' what its part last stored.
      props: (slot, key = '') => {
        const shown = this.#around[slot];
        return shown && keyOf(shown) === key ? shown : parts.get(`${slot}:${key}`)?.props;
      },
    };
  }

  /** What options bring to the state. */
  #synced(options: Props, state: State) {
    return withDerived(this.store, options, this.definition.sync?.(options), state);
  }

  /**
   * The id is fixed when the instance is made, so another one in later options is overruled.
   * Options that agree are passed on as the same object.
   */
  #withId(options: Props) {
    return options.id === this.id ? options : { ...options, id: this.id };
  }
}

const connected = (part: KernelPart | undefined) => (part?.el?.isConnected ? part.el : undefined);
