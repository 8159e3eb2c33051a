/** What dialogs do beyond other popups: nest, refuse, and wait for the actions of their buttons. */
import { announcePending, runAction } from '#weftkit/core/components/button/action.ts';
import { createNesting } from '#weftkit/core/components/dialog/nesting.ts';
import { dialogRefusal } from '#weftkit/core/components/dialog/refusal.ts';
import { isTabbable } from '#weftkit/core/foundation/focus/tab-order.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { InputSource } from '#weftkit/core/foundation/kernel/details.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { elements } from '#weftkit/core/foundation/kernel/parts.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { measureViewportEarly } from '#weftkit/core/foundation/platform/keyboard.ts';
import { findLayer } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { measureScrollerEarly } from '#weftkit/core/foundation/popups/page-behind/scroll-lock.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import type {
  PopupApi,
  PopupFeaturePreset,
  PopupInternals,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { alertDialogPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import type {
  PopupOptions,
  PopupRules,
  PopupState,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import { shortcutOf } from '#weftkit/core/foundation/shortcuts/part-shortcut.ts';

export type DialogState = PopupState & {
  /** It was opened from another dialog. */
  nested: boolean;
  /** How many dialogs lie above it, one opened from the other. */
  stack: number;
  /** The key of the button whose action is running. */
  pending: string | null;
  /** What went wrong with the actions, by the keys of their buttons. */
  errors: Readonly<Record<string, unknown>>;
  apple: boolean;
  /** What it was opened from stands in a form, which has nothing to do with the dialog. */
  inForm: boolean;
};

/** Elements that count as part of a dialog, or how to find them. */
export type PersistentElements = readonly (Element | string)[] | (() => readonly Element[]);

export type DialogOptions = PopupOptions & {
  readonly persistentElements?: PersistentElements | undefined;
  readonly pendingAnnouncement?: string | undefined;
  readonly closeOnOutsidePress?: boolean | undefined;
};

/** What one kind of dialog does differently from the alert dialog. */
export type DialogRules = Pick<PopupRules, 'bind'> & {
  readonly preset?: PopupFeaturePreset;
  /** Hears of each attempt to close the dialog that was refused. */
  readonly onRefuse?: (reason: string) => void;
};

export type CloseAction = (event: Event, details: { readonly source: InputSource }) => unknown;
type CloseProps = {
  /** What the dialog's opening then gives. */
  readonly value?: string | undefined;
  /** Runs first; the dialog closes if it succeeds. */
  readonly action?: CloseAction | undefined;
};

export interface DialogApi extends PopupApi {
  readonly internal: PopupInternals & {
    closePress(key: string, props: CloseProps, event: Event): void;
    shortcutOf(element: Element): string | undefined;
  };
}

export function dialogApi(
  context: PrimitiveContext<DialogOptions, DialogState>,
  alert: boolean,
  rules: DialogRules = {},
): DialogApi {
  const { store, options, onDestroy } = context;
  const { preset = alertDialogPreset, onRefuse, bind } = rules;
  const nesting = createNesting(store, (reason) => popup.internal.control.hide({ reason }));
  /** What it was opened from, where that stands in a form. */
  let opener: Element | null = null;
  /** Tells an action that ends after the dialog closed from one that is still waited for. */
  let closes = 0;

  const popup = createPopup(context, {
    preset,
    rules: (core) => ({
      bind,
      refused: onRefuse,
      refusal(reason) {
        const { modal, pending } = store.get();
        const { dismissible = true, closeOnOutsidePress = modal !== false } = options();
        return dialogRefusal(reason, {
          dismissible,
          outsidePress: !alert && closeOnOutsidePress,
          pending: pending !== null,
          beside: !alert && modal !== true,
        });
      },
      onEscape(event) {
        const content = core.popup.element();
        const isBeside = store.get().modal === false;
        // The key is as likely meant for what the person does beside it.
        if (isBeside && !(content && composedContains(content, activeElement()))) return;
        core.control.hide({ reason: 'escape-key', event, focus: true });
      },
      // Taken out of the form, it still belongs to the popup around that: it must not close under it.
      parent: () => (opener ? findLayer(opener) : undefined),
      persistent: () => resolveElements(options().persistentElements),
      preferredFocus: (content) =>
        preferredIn(content) ??
        (alert ? elements(context, 'close').find(({ el }) => isTabbable(el))?.el : undefined),

      onShow: nesting.show,
      onOpenChange(open) {
        if (!open) {
          closes++;
          store.set({ pending: null });
          nesting.close();
          return;
        }
        store.set({ errors: {} });
        if (typeof document === 'undefined') return;
        const from = core.triggerElement() ?? activeElement();
        opener = from?.closest('form') ? from : null;
        store.set({ inForm: opener !== null });
        if (store.get().modal !== true) return;
        measureScrollerEarly(document);
        measureViewportEarly(window);
      },
    }),
  });
  onDestroy(nesting.leave);
  announcePending(context, () => store.get().pending !== null);

  function closePress(key: string, { value, action }: CloseProps, event: Event) {
    const { open, pending } = store.get();
    if (!open || pending !== null) return;
    const { hide } = popup.internal.control;
    if (!action) {
      hide({ reason: 'close-press', event, returnValue: value });
      return;
    }
    const { [key]: _before, ...errors } = store.get().errors;
    store.set({ errors });
    const began = closes;
    const ifOpen =
      <Given extends unknown[]>(run: (...given: Given) => void) =>
      (...given: Given) => {
        if (closes === began) run(...given);
      };
    let awaited = false;
    runAction((details) => action(event, details), changeSource('action', event), {
      pending: ifOpen((isPending) => {
        awaited = true;
        store.set({ pending: isPending ? key : null });
      }),
      done: ifOpen(() => {
        hide({ reason: 'action', event: awaited ? undefined : event, returnValue: value });
      }),
      failed: ifOpen((error) => store.set({ errors: { ...store.get().errors, [key]: error } })),
    });
  }

  return {
    ...popup,
    internal: Object.assign(popup.internal, {
      closePress,
      shortcutOf: (element: Element) => shortcutOf(context, 'trigger', element, { beside: true }),
    }),
  };
}

/** What asks for the focus, or took it when it appeared. */
function preferredIn(content: HTMLElement) {
  const focused = activeElement(content.ownerDocument);
  const asking =
    focused !== content && composedContains(content, focused)
      ? focused
      : content.querySelector('[autofocus], [data-autofocus]');
  return asking && isTabbable(asking) ? asking : undefined;
}

function resolveElements(given: PersistentElements = []): readonly Element[] {
  if (typeof document === 'undefined') return [];
  if (typeof given === 'function') return given();
  return given.flatMap((item) =>
    typeof item === 'string' ? [...document.querySelectorAll(item)] : [item],
  );
}
