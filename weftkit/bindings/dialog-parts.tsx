/** Makes the components of a kind of dialog. */
import { type Context, createContext, type FC, useContext } from 'react';
import { useControllerEntry } from '#weftkit/bindings/controller-target.ts';
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import type { RenderProp, SlotState } from '#weftkit/bindings/handle.ts';
import {
  Connected,
  type Container,
  PlainTrigger,
  renderPopup,
  useOwnContainer,
  usePopupContainer,
} from '#weftkit/bindings/popup.tsx';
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
  readonly primitive: typeof alertDialog;
  readonly name: string;
  readonly parts: DialogParts<(typeof alertDialog)['options']>;
  readonly viewport: ((handle: object, render: ContentRender) => ContentRender) | undefined;
  readonly RootContainer: Context<Container>;
  /** The trigger around, with a dialog or without. */
  readonly TriggerAround: Context<{ readonly shortcut?: string | undefined } | undefined>;
};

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
  const parts = createParts(primitive, {
    trigger: 'button',
    backdrop: 'div',
    content: 'div',
    title: 'h2',
    description: 'p',
    close: 'button',
    shortcut: 'span',
  });
  const kind: Kind = {
    primitive,
    name,
    parts,
    viewport,
    RootContainer: createContext<Container>(undefined),
    TriggerAround: createContext<{ readonly shortcut?: string | undefined } | undefined>(undefined),
  };
  return {
    ...parts,
    Root: createRoot(kind),
    Trigger: createTrigger(kind),
    Backdrop: createBackdrop(kind),
    Content: createContent(kind),
    Shortcut: createShortcut(kind),
  };
}

function createRoot({ primitive, parts, RootContainer }: Kind): Kind['parts']['Root'] {
  const Published = createPublished(primitive);
  return ({ children, ...options }) => (
    <parts.Root {...options}>
      <Published controller={options.controller} />
      <RootContainer value={options.container}>{children}</RootContainer>
    </parts.Root>
  );
}

/** Lets triggers elsewhere find the dialog. */
const createPublished =
  (primitive: Kind['primitive']): FC<{ controller: unknown }> =>
  ({ controller }) => {
    useControllerEntry(controller, useNearest(primitive));
    return undefined;
  };

const createTrigger =
  ({ primitive, parts, TriggerAround }: Kind): Kind['parts']['Trigger'] =>
  ({ controller, ...props }) => {
    const { shortcut, payload: _payload, ...plain } = props;
    return (
      <TriggerAround value={{ shortcut }}>
        <Connected
          primitive={primitive}
          controller={controller}
          fallback={() => <PlainTrigger {...plain} />}
        >
          <parts.Trigger {...props} />
        </Connected>
      </TriggerAround>
    );
  };

const createBackdrop =
  ({ parts, RootContainer }: Kind): Kind['parts']['Backdrop'] =>
  (props) => {
    const container = usePopupContainer(useOwnContainer(undefined, RootContainer));
    return renderPopup(<parts.Backdrop {...props} />, container);
  };

const createContent =
  ({ primitive, parts, viewport, RootContainer }: Kind): Kind['parts']['Content'] =>
  ({ render, ...props }) => {
    const handle = useHandle(primitive);
    const container = usePopupContainer(useOwnContainer(props.container, RootContainer));
    const around = viewport?.(handle, render) ?? render;
    const content = <parts.Content {...props} render={around} />;
    return props.inline ? content : renderPopup(content, container);
  };

const createShortcut =
  ({ primitive, name, parts, TriggerAround }: Kind): Kind['parts']['Shortcut'] =>
  ({ shortcut, children = ({ text }) => text, ...props }) => {
    const trigger = useContext(TriggerAround);
    if (!useNearest(primitive)) {
      if (trigger) return undefined;
      throw new Error(`${name} parts must be used inside <${name}>.`);
    }
    return (
      <parts.Shortcut shortcut={shortcut ?? trigger?.shortcut} {...props}>
        {children}
      </parts.Shortcut>
    );
  };
