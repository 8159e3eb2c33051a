import type { InputSource } from '#weftkit/core/foundation/kernel/details.ts';
import type { OptionsSchema, OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Part, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/**
 * A component without looks: its options, its state, its operations, and its kinds of elements.
 *
 * Everything infers from one `definePrimitive` call, in the order of the fields below: the slots know
 * the operations, the operations know the state, the state knows the options.
 */
export type PrimitiveDefinition<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
> = {
  /** In lower kebab case; also the root's `data-slot` and the start of every other one. */
  readonly name: string;
  /** What the page agent calls it, where that isn't the name. */
  readonly label?: string;
  readonly options?: Schema;
  readonly state?: (options: OptionValues<Schema>) => State;
  /** The part of the state that follows the options, now and whenever they change. */
  readonly sync?: (options: OptionValues<Schema>) => Partial<State>;
  /** Keys whose changes alone need no render. */
  readonly live?: readonly (keyof State & string)[];
  /**
   * True at creation: the operations are built only once somebody needs them. A controller reaches
   * nobody until then, so a component with one must be awake.
   */
  readonly asleep?: (options: OptionValues<Schema>) => boolean;
  readonly api?: (context: PrimitiveContext<OptionValues<Schema>, State>) => Api;
  readonly slots?: (slot: SlotMaker<State, Api>) => Slots;
  /** The keys that make up its value, where those aren't `open`, `value` and `checked`. */
  readonly controlled?: readonly (keyof State & string)[];
  /** Keys that change in steps which end in a commit. */
  readonly commits?: readonly (keyof State & string)[];
  readonly agent?: AgentDeclaration<State, Api>;
};

/** A definition as the kernel runs it, whatever component it makes. */
export type AnyDefinition = PrimitiveDefinition<
  OptionsSchema,
  Record<string, unknown>,
  object,
  object
>;

/** What the page agent may see and do. */
type AgentDeclaration<State, Api> = {
  readonly actions?: readonly (keyof Api & string)[];
  readonly items?: (api: Api) => unknown;
  readonly shown?: (state: State) => boolean;
  /** Its unselected items may hide other components. */
  readonly reveals?: boolean;
  /** Only the values of its own items are accepted. */
  readonly closed?: boolean;
  readonly secret?: boolean;
};

/**
 * What an instance's operations are built from.
 *
 * Written with methods on purpose, as the store is: shared code takes the context of the few options
 * and keys it knows.
 */
export interface PrimitiveContext<
  Options = Record<string, unknown>,
  State extends object = Record<string, unknown>,
> {
  readonly id: string;
  readonly label: string;
  readonly store: PrimitiveStore<State>;
  options(): Options;
  /**
   * Hears every hand-over with the part of the state that came with it. A source given back is
   * what that part counts as changed by.
   */
  onOptions(
    listener:
      | ((options: Options, patch: Partial<State> | undefined) => void)
      | ((options: Options, patch: Partial<State> | undefined) => InputSource | undefined),
  ): void;
  onDestroy(cleanup: () => void): void;
  parts(): Iterable<Part<State>>;
  /** The element of a part; without a key, the first one of the slot that is in the page. */
  element(slot: string, key?: string): HTMLElement | undefined;
  props(slot: string, key?: string): Record<string, unknown> | undefined;
}

/**
 * Slots and operations that only some uses of a component need.
 *
 * A slot maker of the component's types checks them:
 * `const slot: SlotMaker<MenuState, MenuApi> = (given) => given;`
 */
export type Feature<Api> = {
  readonly slots?: object;
  readonly extend?: (api: Api) => void;
};

/** One mounted widget. */
export interface PrimitiveInstance<
  Options = Record<string, unknown>,
  State extends object = Record<string, unknown>,
  Api = unknown,
> {
  readonly name: string;
  readonly id: string;
  /** Reading it builds the operations of an instance that sleeps. */
  readonly api: Api;
  get(): State;
  subscribe: PrimitiveStore<State>['subscribe'];
  part(slot: string, props?: object, rendering?: boolean): Part<State, Api>;
  /** Adds a feature, each one once. */
  use(feature: Feature<Api>): void;
  setOptions(next: Options): void;
  /** The state that these options would give, or nothing where they'd change none of it. */
  preview(next: Options): State | undefined;
  /**
   * Runs `read` as if `state` were the state and, for the slots that `around` names, as if their
   * parts had those props.
   */
  view<Result>(state: State, read: () => Result, around?: AroundProps): Result;
  /** The state that a new instance with these options would begin with. */
  startState(next: Options): State;
  follow(current: () => Options): (state: State, earlier?: Options) => Partial<State> | undefined;
  destroy(): void;
}

/** Slot name to the props of the part of it that encloses what is being rendered. */
export type AroundProps = { readonly [slot: string]: Record<string, unknown> };

/** Makes instances of one component, and tells its schema. */
export interface Primitive<
  Schema extends OptionsSchema = OptionsSchema,
  State extends object = Record<string, unknown>,
  Api extends object = object,
  Slots extends object = object,
> {
  (
    options: OptionValues<Schema> & { readonly id: string },
  ): PrimitiveInstance<OptionValues<Schema>, State, Api>;
  readonly options: Schema;
  readonly slots: Slots;
}
