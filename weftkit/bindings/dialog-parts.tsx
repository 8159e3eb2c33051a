/** Makes the components of a kind of dialog. */
import { type Context, createContext, type FC, type SyntheticEvent, useContext } from 'react';
import { createPortal } from 'react-dom';
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import type { RenderProp, SlotState } from '#weftkit/bindings/handle.ts';
import { mergeProps } from '#weftkit/bindings/merge-props.ts';
import {
  type Container,
  PlainTrigger,
  popupRender,
  renderPopup,
  useConnected,
} from '#weftkit/bindings/popup.tsx';
import { createPopupRoot } from '#weftkit/bindings/popup-root.tsx';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { useHandle, useNearest } from '#weftkit/bindings/scope.tsx';
import type { alertDialog } from '#weftkit/core/components/dialog/alert-dialog.ts';
import type { DialogApi, DialogState } from '#weftkit/core/components/dialog/dialog-api.ts';
import type { DialogSlots } from '#weftkit/core/components/dialog/dialog-primitive.ts';
import type { Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import type { OptionsSchema } from '#weftkit/core/foundation/kernel/kinds.ts';

type Part<Slot extends keyof DialogSlots, Tag> = PartProps<DialogSlots, Slot, Tag>;
type ContentRender = RenderProp<SlotState<DialogSlots, 'content'>> | undefined;

type DialogParts<Schema> = {
  readonly Root: FC<RootProps<Schema, DialogSlots, undefined>>;
  readonly Trigger: FC<Part<'trigger', 'button'> & { readonly controller?: unknown }>;
  readonly Backdrop: FC<Part<'backdrop', 'div'>>;
  readonly Content: FC<Part<'content', 'div'>>;
  readonly Title: FC<Part<'title', 'h2'>>;
  readonly Description: FC<Part<'description', 'p'>>;
  readonly Close: FC<Part<'close', 'button'>>;
  readonly Shortcut: FC<Part<'shortcut', 'span'>>;
};

/** What the components of one kind share. */
type Kind = {
  /**
   * One concrete type stands for all kinds here; the generic overload of `dialogParts` gives
   * callers the type of their own schema.
   */
  readonly primitive: typeof alertDialog;
  readonly name: string;
  readonly parts: DialogParts<(typeof alertDialog)['options']>;
  readonly viewport: ((handle: object, render: ContentRender) => ContentRender) | undefined;
  /** Where a content is rendered that may name a container itself. */
  readonly useContainer: (own: Container) => Container;
  /** The trigger around, with a dialog or without. */
  readonly TriggerAround: Context<Around | undefined>;
};
/**
 * An object even without a shortcut, so the context can tell a trigger that has none from no
 * trigger at all.
 */
type Around = { readonly shortcut: string | undefined };

/** `viewport` may render something around the content. */
export function dialogParts<Schema extends OptionsSchema>(
  primitive: Primitive<Schema, DialogState, DialogApi, DialogSlots>,
  name: string,
  viewport?: Kind['viewport'],
): DialogParts<Schema>;
export function dialogParts(
  primitive: typeof alertDialog,
  name: string,
  viewport?: Kind['viewport'],
): Kind['parts'] {
  // No tag for the root, so the Root made here renders no element. It is replaced below by the one
  // from `createPopupRoot`.
  const parts = createParts(primitive, {
    trigger: 'button',
    backdrop: 'div',
    content: 'div',
    title: 'h2',
    description: 'p',
    close: 'button',
    shortcut: 'span',
  });
  const { Root, useContainer } = createPopupRoot(primitive);
  const kind: Kind = {
    primitive,
    name,
    parts,
    viewport,
    useContainer,
    TriggerAround: createContext<Around | undefined>(undefined),
  };
  // The order counts: the spread brings all parts, then the named ones replace theirs. Title,
  // Description and Close stay as `createParts` made them.
  return {
    ...parts,
    Root,
    Trigger: createTrigger(kind),
    Backdrop: createBackdrop(kind),
    Content: createContent(kind),
    Shortcut: createShortcut(kind),
  };
}

const createTrigger =
  ({ primitive, parts, TriggerAround }: Kind): Kind['parts']['Trigger'] =>
  ({ controller, ...props }) => {
    // `shortcut` and `payload` are taken out for the plain button, while the connected trigger
    // gets them with the other props.
    const { shortcut, payload: _payload, ...plain } = props;
    // The plain trigger is passed as a function, so its element is made only if `useConnected`
    // asks for it.
    const trigger = useConnected(primitive, controller, <parts.Trigger {...props} />, () => (
      <PlainTrigger {...plain} />
    ));
    return <TriggerAround value={{ shortcut }}>{trigger}</TriggerAround>;
  };

const createBackdrop =
  ({ parts, useContainer }: Kind): Kind['parts']['Backdrop'] =>
  ({ render, ...props }) => (
    <parts.Backdrop {...props} render={popupRender(render, useContainer(undefined))} />
  );

const createContent =
  ({ primitive, parts, viewport, useContainer }: Kind): Kind['parts']['Content'] =>
  ({ render, ...props }) => {
    const handle = useHandle(primitive);
    const container = useContainer(props.container);
    // A viewport may wrap or replace the author's render; without one, or when it returns nothing,
    // the author's is used.
    const shown = viewport?.(handle, render) ?? render;
    // Works from the inside out: handlers are merged into the element, the author's render is
    // applied, `renderPopup` wraps the result, and a portal may move it to the body.
    const around: ContentRender = (element, state) => {
      // An inline content stays in the form's markup and gets none of this. A named container
      // rules out the portal below, but the handlers are still merged.
      const isolated = handle.state.inForm && !props.inline;
      const own = isolated ? mergeProps(element, KEPT) : element;
      const popup = renderPopup(renderElement('div', own, shown, state), container, props.inline);
      // Fields would send their values with those of the form, and Enter would send it.
      return isolated && !container ? createPortal(popup, document.body) : popup;
    };
    return <parts.Content {...props} render={around} />;
  };

/** React tells the form all the same, since it still stands around the dialog's component. */
const keep = (event: SyntheticEvent) => {
  // React asks this before it goes on to the next component, so handlers of a form further up
  // don't run. The native event isn't stopped, and listeners added to the DOM still hear it.
  event.isPropagationStopped = () => true;
};
/**
 * The events by which fields and forms inside the dialog would otherwise reach handlers on the
 * form around it.
 */
const KEPT = { onSubmit: keep, onReset: keep, onInput: keep, onChange: keep, onInvalid: keep };

const createShortcut =
  ({ primitive, name, parts, TriggerAround }: Kind): Kind['parts']['Shortcut'] =>
  ({ shortcut, children = ({ text }) => text, ...props }) => {
    const trigger = useContext(TriggerAround);
    // Inside a trigger that has no dialog the shortcut renders nothing, as the button beside it
    // still makes sense. Without a trigger either, it is misplaced and throws.
    if (!useNearest(primitive)) {
      if (trigger) return undefined;
      throw new Error(`${name} parts must be used inside <${name}>.`);
    }
    // A shortcut of its own goes before the one of the trigger around.
    return (
      <parts.Shortcut shortcut={shortcut ?? trigger?.shortcut} {...props}>
        {children}
      </parts.Shortcut>
    );
  };
