import type { ChangeDetails, CommitDetails } from '#weftkit/core/foundation/kernel/details.ts';

/**
 * What a component's options and its parts' props are.
 *
 * A kind is a plain word at run time, so that the bindings and the page's observers can read a
 * component's schema; the types here turn the words into what a caller may give.
 */
type KindName = 'boolean' | 'string' | 'number' | 'value' | 'list' | 'callback' | 'action';

declare const carried: unique symbol;

/** A kind that carries the exact type of its values, made by `typed`. */
type Typed<Value> = (KindName | 'key') & { readonly [carried]: Value };

/** Reads a value from the text of an attribute; null stands for a missing one. */
export type AttributeParser<Value = unknown> = (text: string | null) => Value;

type OptionKind = KindName | Typed<unknown> | AttributeParser;
export type OptionsSchema = { readonly [option: string]: OptionKind };

/** `key` keys the part among those of its slot; `id` is made by the bindings when it's missing. */
type PropKind = OptionKind | 'key' | 'id';

type PropSpec =
  | PropKind
  | {
      readonly kind: PropKind;
      /** "<slot>.<prop>" of the enclosing part that gives the value where the caller doesn't. */
      readonly from?: string;
      readonly required?: boolean;
    };

export type PropsSchema = { readonly [prop: string]: PropSpec };

/** Gives a kind the exact type of its values: `items: typed<ListData>('list')`. */
export const typed = <Value>(kind: KindName | 'key') => kind as Typed<Value>;

type Callback = (...given: never[]) => unknown;

type KindValue<Kind> = Kind extends { readonly [carried]: infer Value }
  ? Value
  : Kind extends (text: string | null) => infer Value
    ? Exclude<Value, undefined>
    : Kind extends 'boolean'
      ? boolean
      : Kind extends 'string' | 'key' | 'id'
        ? string
        : Kind extends 'number'
          ? number
          : Kind extends 'list'
            ? readonly unknown[]
            : Kind extends 'callback' | 'action'
              ? Callback
              : unknown;

type ValueAt<Schema, Key> = Key extends keyof Schema ? KindValue<Schema[Key]> : never;

/** `onValueChange` of the kind `callback` hears what the option `value` holds. */
type OptionValue<Schema, Name extends keyof Schema> = Schema[Name] extends 'callback'
  ? Name extends `on${infer Key}Change`
    ? Uncapitalize<Key> extends keyof Schema
      ? (value: ValueAt<Schema, Uncapitalize<Key>>, details: ChangeDetails) => void
      : Callback
    : Name extends `on${infer Key}Commit`
      ? Uncapitalize<Key> extends keyof Schema
        ? (value: ValueAt<Schema, Uncapitalize<Key>>, details: CommitDetails) => void
        : Callback
      : Callback
  : KindValue<Schema[Name]>;

/** What a caller may give for a schema of options. */
export type OptionValues<Schema> = {
  readonly [Name in keyof Schema]?: OptionValue<Schema, Name> | undefined;
};

type PropValue<Spec> = Spec extends { readonly kind: infer Kind }
  ? KindValue<Kind>
  : KindValue<Spec>;

type WithNeeded<Schema, Needed extends keyof Schema> = {
  readonly [Name in Needed]: PropValue<Schema[Name]>;
} & {
  readonly [Name in Exclude<keyof Schema, Needed>]?: PropValue<Schema[Name]> | undefined;
};

/** What the functions of a slot find in a part's props. */
export type PropValues<Schema> = WithNeeded<
  Schema,
  {
    [Name in keyof Schema]: Schema[Name] extends 'key' | { readonly required: true } ? Name : never;
  }[keyof Schema]
>;

/** What somebody who writes a part must give: the bindings fill ids, and props that parts share. */
export type GivenProps<Schema> = WithNeeded<
  Schema,
  {
    [Name in keyof Schema]: Schema[Name] extends { readonly from: string } | { readonly kind: 'id' }
      ? never
      : Schema[Name] extends 'key' | { readonly required: true }
        ? Name
        : never;
  }[keyof Schema]
>;
