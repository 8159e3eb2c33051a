/** Makes the components of a primitive: its root, and one for each slot. */
import { type FC, type JSX, type ReactNode, useContext, useId } from 'react';
import type { ElementProps, SlotSchema, SlotState } from '#weftkit/bindings/handle.ts';
import type { Props } from '#weftkit/bindings/merge-props.ts';
import { HandleScope, partScopeOf } from '#weftkit/bindings/scope.tsx';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import type { Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import type {
  GivenProps,
  OptionsSchema,
  OptionValues,
  PropsSchema,
} from '#weftkit/core/foundation/kernel/kinds.ts';
import { schemaOf } from '#weftkit/core/foundation/kernel/primitive.ts';

type Tag = keyof JSX.IntrinsicElements;

/**
 * Does for types what `pascal` does for names at run time: "close-all" becomes "CloseAll". The two
 * must agree, or a typed component would be missing from the object.
 */
type Pascal<Name> = Name extends `${infer Word}-${infer Rest}`
  ? `${Capitalize<Word>}${Pascal<Rest>}`
  : Name extends string
    ? Capitalize<Name>
    : never;

/** The props of a part's component: those of its slot, and those of its element. */
export type PartProps<Slots, Slot, Element> = GivenProps<SlotSchema<Slots, Slot>> &
  (Element extends Tag
    ? Omit<ElementProps<Element, SlotState<Slots, Slot>>, keyof SlotSchema<Slots, Slot>>
    : { readonly children?: ReactNode });

/** The props of a root's component: its options as well. */
export type RootProps<Schema, Slots, Element> = OptionValues<Schema> & {
  readonly debug?: boolean;
} & (Slots extends { readonly root: unknown }
    ? Omit<PartProps<Slots, 'root', Element>, keyof Schema>
    : { readonly children?: ReactNode });

type Parts<Schema, Slots, Elements> = {
  /**
   * Root is there even when `tags` names no element for it. The element is then `undefined`, which
   * leaves `children` as the only prop beside the options.
   */
  readonly Root: FC<
    RootProps<
      Schema,
      Slots,
      Elements extends { readonly root: infer Element } ? Element : undefined
    >
  >;
} & {
  readonly [Slot in Exclude<keyof Elements, 'root'> as Pascal<Slot>]: FC<
    PartProps<Slots, Slot, Elements[Slot]>
  >;
};

/** `tags` names the element of each slot that gets a component. A root without one is no element. */
export function createParts<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
  const Elements extends { readonly [Slot in keyof Slots]?: Tag },
>(primitive: Primitive<Schema, State, Api, Slots>, tags: Elements): Parts<Schema, Slots, Elements>;
export function createParts(primitive: Primitive, tags: Readonly<Record<string, Tag>>) {
  // Both sets are filled while the components are made, before one of them renders: the slots that
  // others take values from, and the slots with a prop of kind "key".
  const { provides, keyed } = partScopeOf(primitive);
  for (const [slot, props] of Object.entries(schemaOf(primitive).slots)) {
    for (const { kind, from } of specsOf(props)) {
      if (from) provides.add(from.slot);
      if (kind === 'key') keyed.add(slot);
    }
  }

  const rootName = pascal(primitive.name);
  // With a tag the root goes through `usePart` like other parts; without one it only puts a scope
  // around its children.
  const Root = tags.root ? createRootElement(primitive, tags.root) : createRoot(primitive);
  const parts: Record<string, FC<Props>> = { Root: Object.assign(Root, { displayName: rootName }) };
  for (const [slot, tag] of Object.entries(tags)) {
    if (slot !== 'root') parts[pascal(slot)] = createPart(primitive, rootName, slot, tag);
  }
  return parts;
}

function createRoot(primitive: Primitive): FC<Props> {
  const { options } = schemaOf(primitive);
  return (given) => {
    // Of what isn't an option only `children` is used, as there is no element to put other props
    // on.
    const [own, { children }] = split(given, options);
    return <HandleScope handle={usePrimitive(primitive, own)}>{children as ReactNode}</HandleScope>;
  };
}

function createRootElement(primitive: Primitive, tag: Tag): FC<Props> {
  const { options, slots } = schemaOf(primitive);
  return (given) => {
    const [own, rest] = split(given, options);
    // Options are taken out first, so a name that is both an option and a prop of the root slot
    // counts as an option.
    const [props, author] = split(rest, slots.root ?? {});
    return usePart(usePrimitive(primitive, own), 'root', props, author, tag);
  };
}

function createPart(primitive: Primitive, rootName: string, slot: string, tag: Tag): FC<Props> {
  const schema = schemaOf(primitive).slots[slot] ?? {};
  const specs = specsOf(schema);
  const keyName = specs.find(({ kind }) => kind === 'key')?.name;
  const displayName = `${rootName}${pascal(slot)}`;
  // Chosen once per part, not per render, so the order of hooks never changes. Parts without a
  // prop of kind "id" don't call `useId`.
  const useMadeId = specs.some(({ kind }) => kind === 'id') ? useId : () => '';

  const render = (given: Props) => {
    const madeId = useMadeId();
    const scope = useContext(partScopeOf(primitive).context);
    const [props, author] = split(given, schema);
    // Has to come before the loop: here `id` is still what was given, while the loop may fill in a
    // made one.
    if (props.id !== undefined) author.id = props.id;

    for (const { name, kind, from, required } of specs) {
      // A given value wins. An explicit `undefined` counts as not given and is filled in.
      if (props[name] !== undefined) continue;
      if (kind === 'id') props[name] = `weftkit-${madeId}`;
      // Reads from the part around this one. With `from` as "item.value", that is
      // `scope.around.item.value`.
      if (from) props[name] = scope?.around?.[from.slot]?.[from.prop];
      // Complains only where a scope exists, so a part outside any root doesn't fail at this
      // point.
      if (from && required && scope && props[name] === undefined) {
        const place = `${rootName}${pascal(from.slot)}`;
        throw new Error(`<${displayName}> must be used inside <${place}>.`);
      }
    }
    // Runs after the loop, because the key itself may have been taken from a part around.
    if (keyName && scope && props.id === undefined) {
      props.id = keyOf(scope.handle.api, props[keyName]);
    }
    return usePart(primitive, slot, props, author, tag);
  };
  return Object.assign(render, { displayName });
}

/** A component whose values aren't texts knows what tells them apart. */
function keyOf(api: { readonly internal?: { keyOf?(value: unknown): string } }, value: unknown) {
  return api.internal?.keyOf?.(value);
}

function specsOf(schema: PropsSchema) {
  return Object.entries(schema).map(([name, spec]) => {
    const { kind, from, required } = typeof spec === 'object' ? spec : { kind: spec };
    // "item.value" gives slot "item" and prop "value". Plain "item" leaves the prop out, so the
    // part's own name for it is used.
    const [slot = '', prop = name] = from?.split('.') ?? [];
    return { name, kind, required, from: from ? { slot, prop } : undefined };
  });
}

/** For a root that is written by hand: the component's options, and the props of its element. */
export const splitOptions = <Schema extends OptionsSchema, Given extends object>(
  primitive: { readonly options: Schema; readonly slots: object },
  given: Given,
) =>
  split(given as Props, schemaOf(primitive).options) as unknown as [
    Pick<Given, keyof Given & keyof Schema>,
    Omit<Given, keyof Schema | 'debug'>,
  ];

/** What the schema names, and the rest. */
function split(given: Props, schema: object): [Props, Props] {
  const own: Props = {};
  const rest: Props = {};
  // `Object.hasOwn` keeps inherited names such as "toString" from passing as part of the schema.
  for (const name in given) (Object.hasOwn(schema, name) ? own : rest)[name] = given[name];
  return [own, rest];
}

/**
 * Drops each hyphen that a character follows and raises that character: "alert-dialog" becomes
 * "AlertDialog".
 */
const pascal = (name: string) =>
  name.replace(/(?:^|-)(.)/g, (_, letter: string) => letter.toUpperCase());
