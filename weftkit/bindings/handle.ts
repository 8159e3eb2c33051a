import type {
  ComponentPropsWithRef,
  CSSProperties,
  ElementType,
  ReactElement,
  ReactNode,
} from 'react';
import type { Primitive, PrimitiveInstance } from '#weftkit/core/foundation/kernel/definition.ts';
import type { OptionsSchema, OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';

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
