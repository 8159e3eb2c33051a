/**
 * One value for the whole page, also when it holds several copies of the kit.
 *
 * The version in a name, as in "weftkit.styles@1", changes with the shape of its value.
 */
export function pageWide<Value>(name: string, create: () => Value): Value {
  const key = Symbol.for(name);
  if (!Reflect.has(globalThis, key)) Reflect.set(globalThis, key, create());
  return Reflect.get(globalThis, key);
}
