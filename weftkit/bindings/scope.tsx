/** How parts find the component they belong to, and the parts they stand in. */
import { type Context, createContext, type ReactNode, useContext } from 'react';
import type { PrimitiveHandle } from '#weftkit/bindings/handle.ts';
import type { Handle } from '#weftkit/bindings/preview.ts';
import type { AroundProps, Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import type { OptionsSchema } from '#weftkit/core/foundation/kernel/kinds.ts';

export type Scope = {
  readonly handle: Handle;
  /** What the enclosing parts share with the parts inside them, by slot. */
  readonly around?: AroundProps;
  /** The props that those parts are being rendered with, by slot. */
  readonly shown?: AroundProps;
};

type PartScope = {
  readonly context: Context<Scope | undefined>;
  /** Slots that share their props with the parts inside them. */
  readonly provides: Set<string>;
  /** Slots that one of their props keys. */
  readonly keyed: Set<string>;
};

const partScopes = new WeakMap<object, PartScope>();
const scopes = new WeakMap<Handle, Scope>();

/** Puts a component around its children: their parts belong to it. */
export function HandleScope({ handle, children }: { handle: object; children?: ReactNode }) {
  const scope = scopeOf(handle as Handle);
  const { context: Scopes } = partScopeOf(scope.handle.primitive);
  return <Scopes value={scope}>{children}</Scopes>;
}

/** The nearest component of this kind, if there is one. */
export function useNearest<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
>(
  primitive: Primitive<Schema, State, Api, Slots>,
): PrimitiveHandle<Schema, State, Api, Slots> | undefined {
  const handle: unknown = useContext(partScopeOf(primitive).context)?.handle;
  return handle as PrimitiveHandle<Schema, State, Api, Slots> | undefined;
}

/** The nearest component of this kind, for what makes no sense without one. */
export function useHandle<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
>(primitive: Primitive<Schema, State, Api, Slots>): PrimitiveHandle<Schema, State, Api, Slots> {
  const handle = useNearest(primitive);
  if (!handle) throw new Error(`The ${primitive.name} parts must be used inside their root.`);
  return handle;
}

/** What the nearest enclosing part of a slot shares. */
export const useAround = (primitive: object, slot: string) =>
  useContext(partScopeOf(primitive).context)?.around?.[slot];

/** Lets the parts inside a slot's parts know their props. */
export function sharesProps(primitive: object, slot: string) {
  partScopeOf(primitive).provides.add(slot);
}

export function partScopeOf(primitive: object): PartScope {
  let scope = partScopes.get(primitive);
  if (!scope) {
    const context = createContext<Scope | undefined>(undefined);
    scope = { context, provides: new Set(), keyed: new Set() };
    partScopes.set(primitive, scope);
  }
  return scope;
}

/** The same scope for the same handle, so that nothing renders for a new one. */
export function scopeOf(handle: Handle): Scope {
  const scope = scopes.get(handle) ?? { handle };
  scopes.set(handle, scope);
  return scope;
}

/** What a part shared last, so that nothing inside it renders for the same once more. */
type Shared = { readonly scope: Scope; readonly props: object; readonly inside: Scope };
const shared = new WeakMap<object, Shared>();

/** The scope for the parts inside a part: its own scope, with its props where its slot shares them. */
export function sharedScope(scope: Scope, slot: string, props: Record<string, unknown>): Scope {
  const { handle } = scope;
  const { provides, keyed } = partScopeOf(handle.primitive);
  if (!provides.has(slot)) return scope;
  const part = handle.instance.part(slot, props, true);
  let last = shared.get(part);
  if (last?.scope !== scope || !sameWithin(last.props, props)) {
    const around = keyed.has(slot) ? { ...props, value: props.id ?? props.value } : props;
    const inside = {
      handle,
      around: { ...scope.around, [slot]: around },
      shown: { ...scope.shown, [slot]: props },
    };
    last = { scope, props, inside };
    shared.set(part, last);
  }
  return last.inside;
}
