/**
 * One value for every copy of the kit in the page, made by the first that asks.
 *
 * The version in the name goes up when the value's shape changes, so that copies which don't
 * understand each other don't share.
 */
export function pageWide<Value>(name: `${string}@${number}`, make: () => Value): Value {
  const registry: Record<symbol, unknown> = globalThis;
  const key = Symbol.for(`weftkit.${name}`);
  registry[key] ??= make();
  return registry[key] as Value;
}
