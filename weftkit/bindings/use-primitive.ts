/**
 * One instance for each mounted component.
 *
 * A component may leave and come back: React hides subtrees, suspends them and mounts everything twice
 * in strict mode. The instance rests meanwhile, and is destroyed only when its component is gone.
 */
import { useEffect, useId, useLayoutEffect, useState } from 'react';
import type { PrimitiveHandle } from '#weftkit/bindings/handle.ts';
import {
  ComponentHandle,
  createPreview,
  type Handle,
  handOver,
  outersOf,
} from '#weftkit/bindings/preview.ts';
import { runBindWrites } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import type { OptionsSchema, OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import { keep, release, unwatched } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import type { Instance } from '#weftkit/core/foundation/kernel/primitive.ts';

type Options = Record<string, unknown>;

/** What stays of a component however often it comes and goes. */
type Life = {
  readonly handle: Handle;
  /** The handle of the render that is shown. */
  shown: Handle;
  options: Options;
  mounted: number;
  destroyed: boolean;
};

// A hidden element leaves the page without a word.
const SWEEP_MS = 1000;

/** Components whose elements are still in the page, though React put them away. */
const hidden = new Set<Life>();
let sweeping: ReturnType<typeof setInterval> | undefined;

/** For components that went before they showed any element: nothing else tells their end. */
const unseen =
  typeof FinalizationRegistry === 'undefined'
    ? undefined
    : new FinalizationRegistry<Instance>((instance) => instance.destroy());

/** Makes an instance, keeps it while the component is mounted, and gives it the options. */
export function usePrimitive<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
>(
  primitive: Primitive<Schema, State, Api, Slots>,
  options: OptionValues<Schema>,
): PrimitiveHandle<Schema, State, Api, Slots>;
export function usePrimitive(primitive: Primitive, given: Options): PrimitiveHandle {
  const options: Options = { ...given, id: `weftkit-${useId()}` };
  const [life, setLife] = useState(() => begin(primitive, options));

  const { instance } = life.handle;
  const outers = outersOf(options);
  // In its first render, it was made with these very options.
  const isNew = life.options === options;
  const preview = isNew ? undefined : createPreview(instance, options, outers);
  // Once its options have arrived, a handle with a preview is as good as any, and known to the parts.
  const handle = preview ? new ComponentHandle(primitive, instance, preview) : life.shown;

  useLayoutEffect(() => {
    keep(instance);
    life.shown = handle;
    life.options = options;
    if (!isNew || options.controller) handOver(instance, options, outers, preview);
  });
  useEffect(() => {
    life.mounted++;
    hidden.delete(life);
    unseen?.unregister(life);
    if (life.destroyed) setLife(beginAgain(life));
    runBindWrites();
    return () => {
      life.mounted--;
      // It may be mounted again before this task ends.
      queueMicrotask(() => leave(life));
    };
  }, [life]);
  return handle as unknown as PrimitiveHandle;
}

function begin(primitive: Primitive, options: Options): Life {
  // A render may be thrown away, and its owner must not call what was never shown.
  const first = { ...options, controller: undefined } as unknown as Parameters<Primitive>[0];
  const instance: unknown = unwatched(() => primitive(first));
  const handle = new ComponentHandle(primitive, instance as Instance);
  return { handle, shown: handle, options, mounted: 0, destroyed: false };
}

function beginAgain({ handle: { primitive, instance }, options }: Life) {
  return begin(primitive, { ...options, ...carried(options, primitive, instance.get()) });
}

function leave(life: Life) {
  if (life.mounted || life.destroyed) return;
  const { instance } = life.handle;
  release(instance);
  if (!instance.anchor) {
    unseen?.register(life, instance, life);
  } else if (instance.anchor.isConnected) {
    hidden.add(life);
    sweeping ??= setInterval(sweep, SWEEP_MS);
  } else {
    destroy(life);
  }
}

function sweep() {
  for (const life of hidden) if (!life.handle.instance.anchor?.isConnected) destroy(life);
  if (hidden.size) return;
  clearInterval(sweeping);
  sweeping = undefined;
}

function destroy(life: Life) {
  hidden.delete(life);
  life.destroyed = true;
  life.handle.instance.destroy();
}

/** The values that nobody outside holds, as defaults for the next instance. */
function carried(options: Options, primitive: Primitive, state: Options) {
  const defaults: Options = {};
  for (const [key, value] of Object.entries(state)) {
    const name = `default${key.charAt(0).toUpperCase()}${key.slice(1)}`;
    if (name in primitive.options && options[key] === undefined) defaults[name] = value;
  }
  return defaults;
}
