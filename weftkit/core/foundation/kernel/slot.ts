import type { PropsSchema, PropValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

export type Attributes = { readonly [name: string]: string | undefined };

/** What a slot's functions know of the part they answer for. */
export interface PartView<Api = unknown, Props = unknown> {
  /** The instance's id. */
  readonly id: string;
  readonly key: string;
  readonly props: Props;
  /** Reading it builds the operations of an instance that sleeps. */
  readonly api: Api;
}

/** One element of a slot. Items of one slot live side by side under their keys. */
export interface Part<
  State extends object = Record<string, unknown>,
  Api = unknown,
  Props = Record<string, unknown>,
> extends PartView<Api, Props> {
  readonly slot: string;
  readonly store: PrimitiveStore<State>;
  /** The element while one is bound. */
  readonly el: HTMLElement | undefined;
}

/** A part whose element is there: what event handlers and binders get. */
export type BoundPart<State extends object, Api, Props> = Part<State, Api, Props> & {
  readonly el: HTMLElement;
};

/**
 * Which changes of the state a slot's parts hear: an empty list for a key they never read, else the
 * values that concern a part. Keys that aren't named are heard whole.
 */
export type Selects<State, View> = {
  readonly [Key in keyof State]?: readonly unknown[] | ((part: View) => readonly unknown[]);
};

/**
 * A named kind of element of a component: what it carries, what it hears, when it's there.
 *
 * All of it holds for every framework; nothing in it is about looks.
 */
export type SlotDefinition<
  State extends object,
  Api,
  Schema extends PropsSchema,
  PartState extends object,
> = {
  /** A declared role wins over one among `attrs`. */
  readonly role?:
    | string
    | ((state: State, part: PartView<Api, PropValues<Schema>>) => string | undefined);
  /** Every role that a computed one can take. */
  readonly roles?: readonly string[];
  readonly focus?:
    | 'tab-stop'
    | 'roving'
    | 'active-descendant'
    | 'native'
    | 'first'
    | 'last'
    | 'popup'
    | 'unless-moved'
    | 'virtual';
  /** The keys this slot handles, or the reason why it handles none. */
  readonly keys?:
    | readonly string[]
    | ((state: State) => readonly string[])
    | { readonly none: string };
  readonly props?: Schema;
  readonly selects?: Selects<State, PartView<Api, PropValues<Schema>>>;
  /** What whoever renders the part gets to see. */
  readonly state?: (state: State, part: PartView<Api, PropValues<Schema>>) => PartState;
  readonly present?: (state: State, part: PartView<Api, PropValues<Schema>>) => boolean;
  readonly attrs?: (state: State, part: PartView<Api, PropValues<Schema>>) => Attributes;
  /** Attributes written straight onto the element on every change that the part hears. */
  readonly live?: (state: State, part: PartView<Api, PropValues<Schema>>) => Attributes;
  /** Names among `attrs` that are also kept current without a render. */
  readonly direct?: readonly string[];
  readonly on?: {
    readonly [Type in keyof HTMLElementEventMap]?: (
      event: HTMLElementEventMap[Type],
      part: BoundPart<State, Api, PropValues<Schema>>,
    ) => void;
  };
  /** Activation: the click handler of a slot whose `on` has none. */
  readonly press?: (
    part: BoundPart<State, Api, PropValues<Schema>>,
    event: HTMLElementEventMap['click'],
  ) => void;
  /**
   * Runs when an element binds. A function that it returns runs when the element leaves. A method, so
   * that a slot for inputs may say so: `bind(input: HTMLInputElement) { … }`.
   */
  bind?(element: HTMLElement, part: BoundPart<State, Api, PropValues<Schema>>): unknown;
  /** As `bind`, but also while the instance sleeps. */
  asleep?(element: HTMLElement, part: BoundPart<State, Api, PropValues<Schema>>): unknown;
};

/** A slot as the kernel runs it, whatever component it belongs to. */
export type AnySlot = SlotDefinition<
  Record<string, unknown>,
  unknown,
  Record<never, never>,
  object
>;

/**
 * Types a slot by the component it belongs to, and gives it back unchanged.
 *
 * A slot that several components share is a function of it, with the least they must have:
 * `<State extends PopupState, Api extends PopupApi>(slot: SlotMaker<State, Api>) => slot({ … })`.
 */
export type SlotMaker<State extends object, Api> = <
  const Schema extends PropsSchema = Record<never, never>,
  PartState extends object = Record<never, never>,
>(
  slot: SlotDefinition<State, Api, Schema, PartState>,
) => SlotDefinition<State, Api, Schema, PartState>;
