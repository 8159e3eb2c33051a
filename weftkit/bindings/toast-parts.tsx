/** A region for toasts, and the parts of one toast. */
import { createContext, type ReactNode, useContext } from 'react';
import { createParts, type PartProps, splitOptions } from '#weftkit/bindings/create-parts.tsx';
import type { HandleOf } from '#weftkit/bindings/handle.ts';
import { type Container, renderPopup } from '#weftkit/bindings/popup.tsx';
import { HandleScope } from '#weftkit/bindings/scope.tsx';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { toastRegion } from '#weftkit/core/components/toast/toast.ts';
import type { ToastItem } from '#weftkit/core/components/toast/toast-state.ts';
import type { ToastContent, Toast as ToastRecord } from '#weftkit/core/components/toast/toaster.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';

/**
 * The omitted `value` and `toast` are filled in by the components themselves from the surrounding
 * toast's id, so a caller can't tie a part to some other toast.
 */
type Slots = typeof toastRegion.slots;
type Part<Slot extends keyof Slots, Tag> = Omit<PartProps<Slots, Slot, Tag>, 'value' | 'toast'>;

/** The toast around, and the region that shows it. */
const ToastContext = createContext<
  { readonly region: HandleOf<typeof toastRegion>; readonly toast: ToastRecord } | undefined
>(undefined);

/**
 * Gives the nearest toast with its region. The context defaults to undefined, so a part outside
 * `Region` throws here instead of failing later on a missing record; `part` serves for the message
 * alone.
 */
export function useToast(part: string) {
  const context = useContext(ToastContext);
  if (!context) throw new Error(`${part} must be used inside <Toast>, in a <ToastRegion>.`);
  return context;
}

const parts = createParts(toastRegion, {
  region: 'section',
  list: 'ol',
  title: 'div',
  description: 'div',
  action: 'button',
  close: 'button',
});

/**
 * `label` gives way to `aria-label`, which `Region` turns back into the option. The usual
 * `children` give way to a function, as the region calls it once for each toast in its list.
 */
export type RegionProps = Omit<OptionValues<typeof toastRegion.options>, 'label'> &
  Omit<PartProps<Slots, 'region', 'section'>, 'children'> & {
    readonly container?: Container;
    /** Renders one toast; as its record says where this is missing. */
    readonly children?: ((toast: ToastRecord, item: ToastItem) => ReactNode) | undefined;
  };

/** A region that the app places itself, so that its toaster asks for no other. */
export const ToastRegion = (props: RegionProps) => <Region {...props} placed />;

/**
 * Creates the region's handle, then renders a list item context per toast. Callers without a
 * `children` function get `DataToast`, which builds the toast from its record.
 */
export function Region({
  'aria-label': label,
  container,
  children = (toast) => <DataToast toast={toast} />,
  ...given
}: RegionProps) {
  const [options, props] = splitOptions(toastRegion, given);
  // `label` stands after the spread so that the value of `aria-label` is the one that counts, also
  // when it is undefined.
  const region = usePrimitive(toastRegion, { ...options, label });
  return (
    <HandleScope handle={region}>
      {renderPopup(
        <parts.Region {...props}>
          {({ toasts }) => (
            <parts.List>
              {toasts.map((item) => (
                <ToastContext key={item.toast.id} value={{ region, toast: item.toast }}>
                  {children(item.toast, item)}
                </ToastContext>
              ))}
            </parts.List>
          )}
        </parts.Region>,
        container,
      )}
    </HandleScope>
  );
}

/**
 * The toast's id becomes the part's value. Title, description, action and close pass the same id,
 * which is how they belong to this root.
 */
export function Toast(props: Part<'root', 'li'>) {
  const { region, toast } = useToast('Toast');
  return usePart(region, 'root', { value: toast.id }, props, 'li');
}

/** Nothing where neither the caller nor the toast has a title. */
export function ToastTitle({ children, ...props }: Part<'title', 'div'>) {
  const { toast } = useToast('ToastTitle');
  // `??` falls back for null as well as undefined, so passing null doesn't hide a title that the
  // record has. An empty string or 0 from the caller does replace it.
  const content = children ?? nodeOf(toast.title);
  if (content == null) return undefined;
  return (
    <parts.Title {...props} value={toast.id}>
      {content}
    </parts.Title>
  );
}

export function ToastDescription({ children, ...props }: Part<'description', 'div'>) {
  const { toast } = useToast('ToastDescription');
  // The same fallback as for the title: the caller's children first, then the record, and no
  // element at all where both are null or undefined.
  const content = children ?? nodeOf(toast.description);
  if (content == null) return undefined;
  return (
    <parts.Description {...props} value={toast.id}>
      {content}
    </parts.Description>
  );
}

/** Nothing where neither the caller nor the toast has an action. */
export function ToastAction({ children, render, ...props }: Part<'action', 'button'>) {
  const { toast } = useToast('ToastAction');
  const { action } = toast;
  // A caller's `onAction` is enough to show the button without an action in the record. There is
  // then no label to fall back on, so the content must come from `children`.
  if (!action && !props.onAction) return undefined;
  // The test is for undefined, so an action becomes a link as soon as it has an `href`, and stays
  // a button otherwise.
  const link = action?.href === undefined ? undefined : { href: action.href };
  // The order of props matters: `type` or `href` come first and can be overridden, `toast` comes
  // later and can't. A caller's `render` wins over the anchor; with neither, `render` is undefined
  // and the part keeps its button.
  return (
    <parts.Action
      {...(link ?? { type: 'button' })}
      {...props}
      toast={toast.id}
      render={render ?? (link && ((given) => <a {...given} />))}
    >
      {children ?? nodeOf(action?.label)}
    </parts.Action>
  );
}

/**
 * `type="button"` keeps a press from submitting a form around the toast. It stands before the
 * caller's props, so they may change it, while the id after them is fixed.
 */
export function ToastClose(props: Part<'close', 'button'>) {
  const { toast } = useToast('ToastClose');
  return <parts.Close type="button" {...props} toast={toast.id} />;
}

/** A toast as its record says. */
export function DataToast({ toast }: { readonly toast: ToastRecord }) {
  // A close button appears here just where the record has a `cancel`, and its `onCancel` is handed
  // over as the button's action.
  const { cancel } = toast;
  return (
    <Toast>
      <div>
        <ToastTitle />
        <ToastDescription />
      </div>
      <ToastAction />
      {cancel && <ToastClose action={cancel.onCancel}>{nodeOf(cancel.label)}</ToastClose>}
    </Toast>
  );
}

/** The queue knows no framework, so it can't tell that its elements are React's. */
const nodeOf = (content: ToastContent | undefined) => content as ReactNode;
