/** Which of a component's own operations an agent may call. */
import type {
  AnyDefinition,
  PrimitiveInstance,
} from '#weftkit/core/foundation/kernel/definition.ts';
import type { RegistryEntry } from '#weftkit/core/page/observe/registry.ts';

type Operation = (...given: unknown[]) => unknown;

const VERB =
  /^(set(?=[A-Z])|(open|close|toggle|select|clear|next|previous|first|last|play|pause|show|hide|expand|collapse|increment|decrement|reset|submit|add|remove|insert)(?=[A-Z]|$))/;

const SYNONYMS: Readonly<Record<string, readonly string[]>> = {
  open: ['setOpen'],
  close: ['setOpen'],
  show: ['setOpen'],
  hide: ['setOpen'],
  toggle: ['setOpen', 'setChecked', 'setPressed'],
  select: ['setValue'],
};

const meant = (action: string) => (Object.hasOwn(SYNONYMS, action) ? SYNONYMS[action] : undefined);

/** Of kinds that declare none. All of one kind have the same, so one of them tells. */
const undeclared = new WeakMap<AnyDefinition, readonly string[]>();

/** What a component of its kind takes. A component that sleeps isn't woken for it. */
export function actionsOf(
  { definition }: RegistryEntry,
  instance: PrimitiveInstance,
): readonly string[] {
  const declared = definition.agent?.actions;
  if (declared) return declared;
  let actions = undeclared.get(definition);
  if (!actions) {
    const api = instance.api as Record<string, unknown>;
    const verbs = Object.keys(api).filter(
      (name) => VERB.test(name) && typeof api[name] === 'function',
    );
    actions = verbs.filter((name) => !meant(name)?.some((target) => verbs.includes(target)));
    undeclared.set(definition, actions);
  }
  return actions;
}

export function takes({ definition }: RegistryEntry, action: string) {
  const declared: readonly string[] | undefined = definition.agent?.actions;
  if (!declared) return VERB.test(action);
  return (
    declared.includes(action) || (meant(action)?.some((name) => declared.includes(name)) ?? false)
  );
}

/** The component's own function of that name, and nothing that every object has. */
export function operationOf(instance: PrimitiveInstance, action: string): Operation | undefined {
  const api = instance.api as object;
  const operation: unknown = Object.hasOwn(api, action) ? Reflect.get(api, action) : undefined;
  return typeof operation === 'function' ? (operation as Operation) : undefined;
}

export const can = (entry: RegistryEntry, instance: PrimitiveInstance, action: string) =>
  action === 'press' ||
  (takes(entry, action) &&
    (actionsOf(entry, instance).includes(action) || operationOf(instance, action) !== undefined));

/** Whether it has a popup or a panel that opens. */
export const opens = (entry: RegistryEntry, instance: PrimitiveInstance) =>
  can(entry, instance, 'setOpen');
