/**
 * What an instance starts runs only while it's mounted.
 *
 * A UI framework may make an instance that it never shows, hide one and show it again, or drop it
 * for good. So making registers starts, keeping runs them, and releasing stops them.
 */
type Start = () => unknown;
type Lifecycle = { readonly starts: Start[]; stops: unknown[] | undefined };

const lifecycles = new WeakMap<object, Lifecycle>();

let making: Lifecycle | undefined;
let deferred = false;
let destroying = 0;

/**
 * Runs `make` and ties what it starts to the instance it gives. An instance made by another one's
 * making lives and rests with that one; any other is kept at once.
 */
export function withLifecycle<Instance extends object>(make: () => Instance): Instance {
  const lifecycle: Lifecycle = { starts: [], stops: undefined };
  const instance = during(lifecycle, make);
  lifecycles.set(instance, lifecycle);
  if (making) {
    making.starts.push(() => {
      keep(instance);
      return () => release(instance);
    });
  } else if (!deferred && typeof document !== 'undefined') {
    keep(instance);
  }
  return instance;
}

/** Instances that `make` makes are kept by the caller, later. */
export function unwatched<Result>(make: () => Result): Result {
  const outer = deferred;
  deferred = true;
  try {
    return make();
  } finally {
    deferred = outer;
  }
}

/** Adds a start to the instance being made. A function that it gives back is its stop. */
export function whenKept(start: Start) {
  making?.starts.push(start);
}

/** Starts registered during `run` join the instance, and run at once if it's kept. */
export function extendLifecycle<Result>(instance: object, run: () => Result): Result {
  const lifecycle = lifecycles.get(instance);
  if (!lifecycle) return run();
  const known = lifecycle.starts.length;
  const result = during(lifecycle, run);
  if (lifecycle.stops) {
    for (const start of lifecycle.starts.slice(known)) lifecycle.stops.push(start());
  }
  return result;
}

export function keep(instance: object) {
  const lifecycle = lifecycles.get(instance);
  if (!lifecycle || lifecycle.stops) return;
  lifecycle.stops = [];
  // A start may wake the instance, which runs the starts that this adds by itself.
  for (const start of [...lifecycle.starts]) lifecycle.stops.push(start());
}

export function release(instance: object) {
  const lifecycle = lifecycles.get(instance);
  const stops = lifecycle?.stops;
  if (!stops) return;
  lifecycle.stops = undefined;
  for (const stop of stops) if (typeof stop === 'function') stop();
}

/** Releases for good. */
export function discard(instance: object) {
  release(instance);
  lifecycles.delete(instance);
}

/** What an instance does while it goes is nobody's input, so it commits nothing. */
export function whileDestroying(run: () => void) {
  destroying++;
  try {
    run();
  } finally {
    destroying--;
  }
}

export const isDestroying = () => destroying > 0;

function during<Result>(lifecycle: Lifecycle, make: () => Result): Result {
  const outer = making;
  making = lifecycle;
  try {
    return make();
  } finally {
    making = outer;
  }
}
