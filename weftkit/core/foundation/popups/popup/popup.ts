/** Makes the popup of one component, with the features that its preset names. */
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveFromOptions } from '#weftkit/core/foundation/kernel/derive.ts';
import { sheetModal } from '#weftkit/core/foundation/popups/display/presentation.ts';
import { modalTriple } from '#weftkit/core/foundation/popups/popup/behavior.ts';
import type {
  PopupApi,
  PopupConfig,
  PopupCore,
  PopupInternals,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { createPopupLayer } from '#weftkit/core/foundation/popups/popup/popup-layer.ts';
import { deriveOpen } from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import { createOpenSteps } from '#weftkit/core/foundation/popups/popup/popup-steps.ts';
import type {
  AnyPopupState,
  PopupOptions,
  PopupRules,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** The rules and features of a component reach `popup` and `control` through the core, later on. */
export function createPopup(
  context: PrimitiveContext<PopupOptions, AnyPopupState>,
  config: PopupConfig,
): PopupApi {
  const { store, options } = context;
  const { preset, slot = 'content', trigger: triggerSlot = 'trigger' } = config;
  // What `rules.trigger` gives is final, even when it's nothing. Otherwise the part under the
  // state's trigger key comes first, and the slot without a key steps in where there's no key or
  // its element is gone.
  const triggerElement = () => {
    if (rules.trigger) return rules.trigger();
    const { trigger } = store.get();
    return elementOf(trigger) ?? context.element(triggerSlot);
  };
  const elementOf = (trigger: string | null | undefined) =>
    typeof trigger === 'string' ? context.element(triggerSlot, trigger) : undefined;

  const core: PopupCore = {
    ...context,
    role: config.role ?? preset.role,
    preset,
    triggerSlot,
    triggerElement,
    triggerDisabled: (key) => !!context.props(triggerSlot, key)?.disabled,
    contentProps: (key) => context.props(slot, key) ?? {},
    // Getters, because `popup`, `control` and `rules` are constants that get their values further
    // down. Plain properties would read them here and throw.
    get popup() {
      return popup;
    },
    get control() {
      return control;
    },
    get rules() {
      return rules;
    },
  };
  // While this call runs, `core.rules`, `core.popup`, `core.control` and `core.triggerElement()`
  // still throw. A component may keep `core` for later, but can't ask it for these yet.
  const rules: PopupRules = config.rules?.(core) ?? {};
  const change = createChange(context);
  const dismissal = preset.dismissal?.(options, rules);
  const returnTrigger = createReturnTrigger();

  // Several callbacks reach for constants declared after this call, such as `control`, `press` and
  // `group`. `?.` doesn't help before those are initialized, so the layer must not run such
  // callbacks while it's being made.
  const popup = createPopupLayer({
    preset: preset.behavior,
    behavior: config.behavior,
    store,
    position: preset.placement?.position,
    owner: { component: context.label, id: context.id },
    trigger: triggerElement,
    returnTrigger: returnTrigger.element,
    contains: (target, event) =>
      rules.contains
        ? rules.contains(target, event)
        : !!triggerElement()?.contains(target) || !!press?.contains(target, event),
    close(request) {
      // A component with its own `dismiss` takes over entirely: nothing is hidden here then.
      if (rules.dismiss) rules.dismiss(request);
      else control.hide(request);
    },
    modal: () => rules.modal?.() ?? modalTriple(store.get().modal ?? false),
    parent: rules.parent,
    persistent: rules.persistent,
    finalFocus: () => core.contentProps().finalFocus,
    onEscape: rules.onEscape,
    onShow: rules.onShow,
    onOpenChange(open, closed) {
      // Noted before the rules hear of the opening, so that a trigger they put into the state
      // doesn't replace the one to return to.
      if (open) returnTrigger.note();
      rules.onOpenChange?.(open, closed);
      group?.change(open);
      if (open) {
        presentation?.open();
        // `modalNow` reads the presentation from the store, so this comes after
        // `presentation.open()` to count what that left there.
        if (preset.modal !== undefined) store.set({ modal: modalNow() });
      } else {
        hover?.clear();
        focus?.clear();
      }
    },
    onOpenChangeComplete(open, closed) {
      rules.onOpenChangeComplete?.(open, closed);
      options().onOpenChangeComplete?.(open);
    },
  });
  const control = createOpenSteps({
    context,
    change,
    popup,
    rules,
    payload: preset.payload?.(store, change),
    dismissal,
    beforeOpen({ event }, isOpen) {
      hover?.clear();
      if (!isOpen) group?.opening(event);
    },
  });

  // Made only now, when the getters of `core` have something to give. `group` has to come before
  // `hover`, which takes it as an argument.
  const presentation = preset.presentation?.(core, dismissal);
  const press = preset.press?.(core);
  const group = preset.group?.(core);
  const hover = preset.hover?.(core, group);
  const focus = preset.focus?.(core);
  const features = { dismissal, presentation, press, group, hover, focus };
  // This extends `core` itself, so whoever kept it from earlier sees the features too.
  // `triggerName` is called before they're copied and can't read them from `core` right away.
  const internal: PopupInternals = Object.assign(core, features, {
    triggerName: preset.triggerName?.(core),
  });
  preset.resetStyles?.prepare(context.label, slot);
  preset.placement?.prepare();
  followOptions();

  // Opening passes the caller's reason beside an 'imperative' request and tells whether it
  // `opened`; closing hands the reason on within the request, undefined where none was given.
  const setOpen: PopupApi['setOpen'] = (open, { reason, event } = {}) =>
    open
      ? control.attempt({ reason: 'imperative', event }, reason).opened
      : control.hide({ reason, event });
  return {
    isOpen: () => store.get().open,
    setOpen,
    open: (request) => control.show({ reason: 'imperative', ...request }),
    close: (request) => control.hide(request),
    toggle: (details) => setOpen(!store.get().open, details),
    getPayload: () => store.get().payload,
    focus: () => triggerElement()?.focus(),
    internal,
  };

  function modalNow(given = options(), { presentation: shown } = store.get()) {
    return sheetModal(shown, given.modal, preset.modal ?? false);
  }

  function followOptions() {
    // A closed popup still counts as mounted while the layer has an element for it.
    deriveOpen(context, ['mounted'], (open) => ({
      mounted: open || popup.element() !== undefined,
    }));
    if (preset.modal !== undefined) {
      store.set({ modal: modalNow() });
      deriveFromOptions(context, ['modal'], (_patch, state, given) => ({
        modal: modalNow(given, state),
      }));
    }
    store.subscribe((_liveOnly, _delivered, changed) => {
      if (changed.includes('modal')) popup.updateModal();
    });
  }

  /** The trigger that was there when the popup opened, also after another one took it over. */
  function createReturnTrigger() {
    let opened: { readonly key: string; readonly only: boolean } | undefined;
    return {
      note() {
        const { trigger } = store.get();
        // `slot` is the part's own here and hides the outer one. Parts without an element don't
        // count.
        const triggers = [...context.parts()].filter(({ slot, el }) => slot === triggerSlot && el);
        opened =
          elementOf(trigger) && trigger ? { key: trigger, only: triggers.length === 1 } : undefined;
      },
      element() {
        if (!opened || rules.trigger) return triggerElement();
        // Say 'a' opened the popup and its element is gone. Had it been the only trigger, the
        // element now in the slot takes its place; with a 'b' beside it, there's nothing to return
        // to, rather than the wrong trigger.
        return elementOf(opened.key) ?? (opened.only ? context.element(triggerSlot) : undefined);
      },
    };
  }
}
