import type {
  ComponentPropsWithRef,
  CSSProperties,
  ElementType,
  ReactElement,
  ReactNode,
} from 'react';
import type { Primitive, PrimitiveInstance } from '#weftkit/core/foundation/kernel/definition.ts';
import type {
  OptionsSchema,
  OptionValues,
  PropValues,
} from '#weftkit/core/foundation/kernel/kinds.ts';

/** What a component holds of the instance it made, and what the parts inside it read. */
export interface PrimitiveHandle<
  Schema extends OptionsSchema = OptionsSchema,
  State extends object = Record<string, unknown>,
  Api extends object = object,
  Slots extends object = object,
> {
  readonly primitive: Primitive<Schema, State, Api, Slots>;
  readonly instance: PrimitiveInstance<OptionValues<Schema>, State, Api>;
  /** The state as the options of the render in progress make it. */
  readonly state: State;
  readonly api: Api;
}

/** The handle of a given component. */
export type HandleOf<Component> =
  Component extends Primitive<infer Schema, infer State, infer Api, infer Slots>
    ? PrimitiveHandle<Schema, State, Api, Slots>
    : never;

/** Replaces a part's own element: by one that takes its props, or by a function of them. */
export type RenderProp<PartState = Record<string, unknown>> =
  ReactElement | ((props: Record<string, unknown>, state: PartState) => ReactNode);

/** An element's props as a part takes them: looks and children may be functions of its state. */
export type ElementProps<Tag extends ElementType, PartState> = Omit<
  ComponentPropsWithRef<Tag>,
  'className' | 'style' | 'children'
> & {
  readonly className?: string | ((state: PartState) => string | undefined) | undefined;
  readonly style?: CSSProperties | ((state: PartState) => CSSProperties | undefined) | undefined;
  readonly children?: ReactNode | ((state: PartState) => ReactNode);
  readonly render?: RenderProp<PartState> | undefined;
};

/** The schema of a slot's own props; any props go for a slot that only a feature adds. */
export type SlotSchema<Slots, Name> = Name extends keyof Slots
  ? Slots[Name] extends { readonly props?: infer Schema }
    ? NonNullable<Schema>
    : Record<never, never>
  : Record<string, 'value'>;

export type SlotProps<Slots, Name> = PropValues<SlotSchema<Slots, Name>>;

/** What a slot tells whoever renders it. */
export type SlotState<Slots, Name> = Name extends keyof Slots
  ? Slots[Name] extends { readonly state?: infer Read }
    ? NonNullable<Read> extends (...given: never[]) => infer PartState
      ? PartState
      : Record<string, unknown>
    : Record<string, unknown>
  : Record<string, unknown>;
