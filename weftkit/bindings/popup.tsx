/** Where popups are rendered, and how their triggers find them. */
import { type Context, createContext, type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';
import { useControllerTarget } from '#weftkit/bindings/controller-target.ts';
import { DescribedContext, FieldContext } from '#weftkit/bindings/field-context.tsx';
import type { ElementProps, RenderProp } from '#weftkit/bindings/handle.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { HandleScope, useNearest } from '#weftkit/bindings/scope.tsx';
import { ToolbarContext, ToolbarGroupContext } from '#weftkit/bindings/toolbar-context.tsx';
import { presentIn, slotIn } from '#weftkit/bindings/use-part.tsx';
import type { Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import { portalTarget } from '#weftkit/core/foundation/platform/platform.ts';
import { disabledTriggerAttrs } from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';

export type Container = Element | null | undefined;

/** The container that the popup around was rendered into. */
const InheritedContainer = createContext<Container>(undefined);

export function usePopupContainer(own: Container): Container {
  const inherited = useContext(InheritedContainer);
  return own ?? inherited;
}

export function useOwnContainer(own: Container, rootContainer: Context<Container>): Container {
  const root = useContext(rootContainer);
  return own ?? root;
}

/** Renders a popup's element where it belongs; `inline` leaves it in its place. */
export const renderPopup = (element: ReactNode, container: Container, inline = false) => (
  <Apart>{inline ? element : <Popup element={element} container={container} />}</Apart>
);

/**
 * The same for a part that comes and goes, as its `render`: a page holds hundreds of popups, and most
 * of them are closed.
 */
export const popupRender =
  <PartState,>(
    render: RenderProp<PartState> | undefined,
    container: Container,
    inline?: boolean,
  ): RenderProp<PartState> =>
  (props, state) =>
    renderPopup(renderElement('div', props, render, state as object), container, inline);

/** What stands in a popup joins neither the field around its trigger nor the toolbar. */
const Apart = ({ children }: { readonly children: ReactNode }) => (
  <FieldContext value={undefined}>
    <DescribedContext value={undefined}>
      <ToolbarContext value={undefined}>
        <ToolbarGroupContext value={false}>{children}</ToolbarGroupContext>
      </ToolbarContext>
    </DescribedContext>
  </FieldContext>
);

/** Renders a popup's element into its container; without one it stays where it is. */
export function Popup({ element, container }: { element: ReactNode; container: Container }) {
  const target = portalTarget(container);
  if (!target) return element;
  // What opens from inside the popup goes to the same place.
  const inherited = container ?? undefined;
  return createPortal(<InheritedContainer value={inherited}>{element}</InheritedContainer>, target);
}

/** Renders a content inside the viewport of a bottom sheet, while it's shown as one. */
export const sheetViewport =
  (handle: object, render: RenderProp<never> | undefined) =>
  (props: Record<string, unknown>, state: object) => {
    const content = renderElement('div', props, render, state);
    if (!presentIn(handle, 'viewport')) return content;
    return <div {...slotIn(handle, 'viewport', {})}>{content}</div>;
  };

type Header = readonly [HTMLElement | undefined, (element: HTMLElement | null) => void];

/** The header of the bottom sheet around, and who tells it. */
export const SheetHeaderContext = createContext<Header>([undefined, () => {}]);

export const sheetHeader = (handle: object, setHeader: Header[1]) =>
  presentIn(handle, 'header') ? (
    <div {...slotIn(handle, 'header', {}, { ref: setHeader })} />
  ) : undefined;

export const inSheetHeader = (element: ReactNode, header: HTMLElement | undefined) =>
  header ? createPortal(element, header) : element;

/**
 * Connects a part to the component behind a controller, or to the one around it. `fallback` shows what
 * there is without either.
 */
export function useConnected(
  primitive: object,
  controller: unknown,
  part: ReactNode,
  fallback: () => ReactNode,
) {
  const nearest = useNearest(primitive as Primitive);
  if (!controller) return nearest ? part : fallback();
  return (
    <Controlled controller={controller} nearest={nearest} fallback={fallback}>
      {part}
    </Controlled>
  );
}

/** The same as a component, for parts that are written by hand. */
export const Connected = ({
  primitive,
  controller,
  fallback,
  children,
}: {
  readonly primitive: object;
  readonly controller: unknown;
  readonly fallback: () => ReactNode;
  readonly children: ReactNode;
}) => useConnected(primitive, controller, children, fallback);

function Controlled({
  controller,
  nearest,
  fallback,
  children,
}: {
  readonly controller: unknown;
  readonly nearest: object | undefined;
  readonly fallback: () => ReactNode;
  readonly children: ReactNode;
}) {
  const handle = useControllerTarget(controller, nearest);
  return handle ? <HandleScope handle={handle}>{children}</HandleScope> : fallback();
}

type PlainTriggerProps = {
  readonly disabled?: boolean | undefined;
  readonly focusableWhenDisabled?: boolean | undefined;
};

/** The trigger of a popup that isn't there: a button that opens nothing. */
export function PlainTrigger({
  disabled = false,
  focusableWhenDisabled,
  render,
  ...props
}: PlainTriggerProps &
  Omit<ElementProps<'button', { open: boolean; disabled: boolean }>, 'disabled'>) {
  const attributes = disabledTriggerAttrs({ disabled, focusableWhenDisabled });
  return renderElement(
    'button',
    {
      type: 'button',
      disabled: attributes.disabled !== undefined,
      'aria-disabled': attributes['aria-disabled'],
      ...props,
    },
    render,
    { open: false, disabled },
  );
}
