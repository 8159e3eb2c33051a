/** Renders the parts of a component as elements. */
import { isValidElement, type ReactNode, useContext, useLayoutEffect, useReducer } from 'react';
import { elementProps } from '#weftkit/bindings/element-props.ts';
import type {
  PrimitiveHandle,
  RenderProp,
  SlotProps,
  SlotState,
} from '#weftkit/bindings/handle.ts';
import type { Props } from '#weftkit/bindings/merge-props.ts';
import { PartWatcher } from '#weftkit/bindings/part-watcher.ts';
import { type Handle, readIn } from '#weftkit/bindings/preview.ts';
import { readsState, renderElement } from '#weftkit/bindings/render-element.ts';
import { partScopeOf, scopeOf, sharedScope } from '#weftkit/bindings/scope.tsx';
import { attrs, present } from '#weftkit/core/foundation/kernel/attributes.ts';
import { unbind } from '#weftkit/core/foundation/kernel/bind.ts';
import type { AroundProps, Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import type { OptionsSchema } from '#weftkit/core/foundation/kernel/kinds.ts';

/** Props of an element, and how to render it. */
export type AuthorProps<PartState> = object & {
  readonly render?: RenderProp<PartState> | undefined;
};

/**
 * The element of one part, or nothing while the part isn't present. Given a primitive, it's a part of
 * the nearest component of that kind.
 */
export function usePart<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
  Name extends string,
>(
  owner: PrimitiveHandle<Schema, State, Api, Slots> | Primitive<Schema, State, Api, Slots>,
  slot: Name,
  props: SlotProps<Slots, Name>,
  author?: AuthorProps<SlotState<Slots, Name>>,
  tag?: string,
): ReactNode;
export function usePart(
  owner: object,
  slot: string,
  slotProps: object,
  author?: AuthorProps<never>,
  tag?: string,
): ReactNode {
  const props = slotProps as Props;
  const primitive = 'primitive' in owner ? (owner as Handle).primitive : (owner as Primitive);
  const { context: Scopes } = partScopeOf(primitive);
  const enclosing = useContext(Scopes);
  const handle = 'primitive' in owner ? (owner as Handle) : enclosing?.handle;
  if (!handle) throw new Error(`The ${primitive.name} ${slot} part must be used inside its root.`);

  const around = enclosing?.handle === handle ? enclosing : scopeOf(handle);
  const scope = sharedScope(around, slot, props);
  const element = usePartElement(handle, slot, props, author, tag, scope.shown);
  if (element === undefined || scope === enclosing) return element;
  return <Scopes value={scope}>{element}</Scopes>;
}

/** As `usePart`, for a part that no other part of its component can stand in. */
export function usePartElement(
  handle: object,
  slot: string,
  props: object,
  given: AuthorProps<never> = {},
  tag = 'div',
  around?: AroundProps,
): ReactNode {
  const known = handle as Handle;
  const author: Props = given;
  const { render } = given;
  const reads = readsState(render, author);
  const rendered = useRendered(known, slot, props as Props, around, true, reads);
  if (!rendered.present) return undefined;

  const ownId = isValidElement<Props>(render) && render.props.id ? render.props.id : author.id;
  const { part, attributes, state } = rendered;
  const show = () =>
    renderElement(tag, elementProps(part, attributes, author, ownId), render, state);
  return readIn(known, show, around);
}

/** What a part tells its renderer. Renders again when something changes that was read of it. */
export function usePartState<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
  Name extends string,
>(
  handle: PrimitiveHandle<Schema, State, Api, Slots>,
  slot: Name,
  props: SlotProps<Slots, Name>,
  around?: AroundProps,
): SlotState<Slots, Name>;
export function usePartState(handle: object, slot: string, props: object, around?: AroundProps) {
  return useRendered(handle as Handle, slot, props as Props, around, false, true).state as never;
}

/** Whether a part would be rendered now. */
export function presentIn(handle: object, slot: string, props: object = {}) {
  const known = handle as Handle;
  const part = known.instance.part(slot, props, true);
  return readIn(known, (state) => present(part, props as Props, state));
}

/** The element props of a part, for whoever renders its element by hand. */
export function slotIn(handle: object, slot: string, props: object, author: object = {}): Props {
  const known = handle as Handle;
  const part = known.instance.part(slot, props, true);
  return readIn(known, (state) =>
    elementProps(part, attrs(part, props as Props, state), author as Props),
  );
}

/** A new object for each render that is asked for, with the same watcher. */
const liveOn = (life: { watcher?: PartWatcher }) => ({ ...life });

function useRendered(
  handle: Handle,
  slot: string,
  props: Props,
  around: AroundProps | undefined,
  hasElement: boolean,
  reads: boolean,
) {
  const [life, rerender] = useReducer(liveOn, {});
  life.watcher ??= new PartWatcher(rerender);
  const { watcher } = life;
  const rendered = watcher.render(handle, slot, props, around, reads, hasElement);
  const { part } = rendered;

  useLayoutEffect(
    () => () => {
      watcher.leave();
      // At once, since another part may take the element in the same update.
      if (hasElement) unbind(part);
    },
    [watcher, part, hasElement],
  );
  useLayoutEffect(() => watcher.show(rendered));
  return rendered;
}
