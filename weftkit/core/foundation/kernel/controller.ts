/**
 * The operations of a component, in the hands of somebody who exists before it.
 *
 * An owner makes a controller, gives it to the component as its `controller` option, and calls it
 * whenever it likes: before the component is there and after it's gone, nothing happens.
 */
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { whenKept } from '#weftkit/core/foundation/kernel/lifecycle.ts';

type Forwarded<Member> = Member extends (...given: infer Given) => infer Result
  ? (...given: Given) => Result | undefined
  : Member | undefined;

export type Controller<Api extends object> = {
  readonly [Name in Exclude<keyof Api, 'internal'>]: Forwarded<Api[Name]>;
};

// Symbols of the whole page: a controller may come from another copy of the kit.
const ATTACH = Symbol.for('weftkit.controller.attach');
const DETACH = Symbol.for('weftkit.controller.detach');
const ATTACHED = Symbol.for('weftkit.controller.attached');

export function createController<Api extends object>(): Controller<Api> {
  let current: object | undefined;
  const forwards = new Map<string, (...given: unknown[]) => unknown>();
  const hooks: Record<symbol, unknown> = {
    [ATTACH]: (api: object) => {
      current = api;
    },
    [DETACH]: (api: object) => {
      if (current === api) current = undefined;
    },
    [ATTACHED]: () => current !== undefined,
  };
  const shows = (name: string | symbol) =>
    name !== 'internal' && current !== undefined && Object.hasOwn(current, name);

  const forward = (name: string) => {
    let forwarding = forwards.get(name);
    if (!forwarding) {
      forwarding = (...given) => {
        const member = current && Reflect.get(current, name);
        return typeof member === 'function' ? member.apply(current, given) : undefined;
      };
      forwards.set(name, forwarding);
    }
    return forwarding;
  };

  return new Proxy({} as Controller<Api>, {
    get(target, name) {
      if (typeof name === 'symbol') return hooks[name] ?? Reflect.get(target, name);
      if (name === 'internal') return undefined;
      if (!current) return mayBeOperation(name) ? forward(name) : Reflect.get(target, name);
      const member = Reflect.get(current, name);
      return typeof member === 'function' ? forward(name) : member;
    },
    has: (_target, name) => shows(name),
    ownKeys: () => (current ? Reflect.ownKeys(current).filter(shows) : []),
    getOwnPropertyDescriptor: (_target, name) =>
      shows(name)
        ? { value: Reflect.get(current ?? {}, name), enumerable: true, configurable: true }
        : undefined,
  });
}

export const attachController = (controller: unknown, api: object) =>
  callHook(controller, ATTACH, api);

export const detachController = (controller: unknown, api: object) =>
  callHook(controller, DETACH, api);

/** Attaches the `controller` option while the instance is kept, also when it's exchanged. */
export function connectController(
  context: PrimitiveContext<{ readonly controller?: unknown }, object>,
  api: object,
) {
  let controller = context.options().controller;
  let kept = false;
  whenKept(() => {
    kept = true;
    attachController(controller, api);
    return () => {
      kept = false;
      detachController(controller, api);
    };
  });
  context.onOptions((options) => {
    if (options.controller === controller) return;
    detachController(controller, api);
    controller = options.controller;
    if (kept) attachController(controller, api);
  });
}

function callHook(controller: unknown, hook: symbol, api: object) {
  if (typeof controller === 'object' && controller) Reflect.get(controller, hook)?.(api);
}

/** Whoever looks at an unattached controller as data must not find operations everywhere. */
function mayBeOperation(name: string) {
  return /^[a-z]/.test(name) && name !== 'then' && name !== 'toJSON' && !(name in Object.prototype);
}
