/**
 * What the options of a render in progress will make of the state.
 *
 * A render may be thrown away, so options reach an instance only once the render is shown. Until then
 * everything rendered along with them reads the state through a preview: a controlled value appears in
 * its own render, without a second one.
 */
import type { PrimitiveHandle } from '#weftkit/bindings/handle.ts';
import type { AroundProps, Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import type { Instance } from '#weftkit/core/foundation/kernel/primitive.ts';

type State = Record<string, unknown>;
type Options = Record<string, unknown>;

/** A handle as the bindings use it, whatever component it belongs to. */
export interface Handle extends Omit<PrimitiveHandle, 'instance'> {
  readonly instance: Instance;
  readonly preview: Preview | undefined;
}

export type Preview = {
  readonly options: Options;
  /** The handles that option values read. */
  readonly outers: readonly Handle[];
  /** The instance's state that `state` was made from. */
  base: State;
  state: State;
  /** Whether the options have reached the instance, whose own state then tells. */
  handed: boolean;
};

/** Option functions, and the handle that each one reads. */
const readers = new WeakMap<object, Handle>();

let handing: Preview | undefined;

/** A class, since every component makes one: getters of an object literal are made anew each time. */
export class ComponentHandle implements Handle {
  readonly primitive: Primitive;
  readonly instance: Instance;
  readonly preview: Preview | undefined;

  constructor(primitive: Primitive, instance: Instance, preview?: Preview) {
    this.primitive = primitive;
    this.instance = instance;
    this.preview = preview;
  }
  get state(): State {
    return stateIn(this);
  }
  get api() {
    return this.instance.api;
  }
}

const settled = new WeakMap<Instance, Handle>();

/**
 * The component without what a render in progress will make of it: the same handle for as long as it
 * lives. Parts that show nothing of its options hear by it of what concerns them alone.
 */
export function settledHandle(handle: object): object {
  const { primitive, instance } = handle as Handle;
  const held = settled.get(instance) ?? new ComponentHandle(primitive, instance);
  settled.set(instance, held);
  return held;
}

/** A copy with members of its own, which reads the state as the original does. */
export function extendHandle<Base extends object, Extra extends object>(
  handle: Base,
  extra: Extra,
): Base & Extra {
  return Object.assign(Object.create(handle), extra);
}

/**
 * Marks a function as reading a component, for another component that takes it as an option: what the
 * one previews, the other then sees as well. Gives the function back.
 */
export function reading<Read extends (...given: never[]) => unknown>(
  handle: object,
  read: Read,
): Read {
  readers.set(read, handle as Handle);
  return read;
}

/** The state as the render in progress makes it. */
export function stateIn({ instance, preview }: Handle): State {
  const live = instance.get();
  if (!preview || preview.handed) return live;
  if (preview.base !== live) {
    preview.base = live;
    preview.state = previewState(instance, preview) ?? live;
  }
  return preview.state;
}

/** Runs `read` so that everything it calls sees that state, and the props of the parts around. */
export function readIn<Result>(
  handle: Handle,
  read: (state: State) => Result,
  around?: AroundProps,
): Result {
  const state = stateIn(handle);
  if (!around && state === handle.instance.get()) return read(state);
  return handle.instance.view(state, () => read(state), around);
}

/** The components that these options read. */
export function outersOf(options: Options): readonly Handle[] {
  const outers: Handle[] = [];
  for (const name in options) {
    const value = options[name];
    const outer = typeof value === 'function' ? readers.get(value) : undefined;
    if (outer) outers.push(outer);
  }
  return outers;
}

/** The preview of these options; nothing where they'd change nothing. */
export function createPreview(
  instance: Instance,
  options: Options,
  outers: readonly Handle[],
): Preview | undefined {
  const base = instance.get();
  const state = previewState(instance, { options, outers });
  return state && { options, outers, base, state, handed: false };
}

/** Gives the instance its options, now that the render with them is shown. */
export function handOver(
  instance: Instance,
  options: Options,
  outers: readonly Handle[],
  preview: Preview | undefined,
) {
  const outer = handing;
  handing = preview;
  if (preview) preview.handed = true;
  try {
    within(outers, () => instance.setOptions(options));
  } finally {
    handing = outer;
  }
}

/** Whether the options being given are those that a render showed already. */
export const isHanding = (preview: Preview | undefined) =>
  preview !== undefined && preview === handing;

const previewState = (
  instance: Instance,
  { options, outers }: Pick<Preview, 'options' | 'outers'>,
) => within(outers, () => instance.preview(options));

function within<Result>(outers: readonly Handle[], read: () => Result): Result {
  const [outer, ...rest] = outers;
  return outer ? readIn(outer, () => within(rest, read)) : read();
}
