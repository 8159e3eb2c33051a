/** What a field learns around its controls: whether they are valid, focused, and sent or reset. */
import type { FieldState } from '#weftkit/core/components/field/field-attrs.ts';
import {
  controlsIn,
  isRequired,
  nearestField,
  readValidity,
} from '#weftkit/core/components/field/field-control.ts';
import { watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { afterReset } from '#weftkit/core/foundation/forms/reset.ts';
import { claimInvalidFocus, invalidFocusClaimed } from '#weftkit/core/foundation/forms/submit.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/** What can change a control's validity without an event. */
const RULES = ['required', 'aria-required', 'disabled', 'pattern'];

export function bindFieldRoot(
  root: HTMLElement,
  {
    store,
    onInvalid,
    showsError,
  }: {
    readonly store: PrimitiveStore<FieldState>;
    /** A submit found an invalid control. */
    onInvalid(): void;
    /** Whether an error part of the field shows now. */
    showsError(): boolean;
  },
) {
  const page = root.getRootNode();
  const form = () => controlsIn(root)[0]?.form ?? root.closest('form');
  let bound = true;
  let queued = false;

  const read = () => {
    const controls = controlsIn(root);
    const validity = readValidity(controls);
    const known = store.get().validity;
    store.set({
      validity: sameWithin(known, validity) ? known : validity,
      required: controls.some(isRequired),
    });
  };
  const check = () => {
    if (queued) return;
    queued = true;
    queueMicrotask(() => {
      queued = false;
      if (bound) read();
    });
  };
  const conceal = () => {
    store.set({ revealed: false });
    check();
  };

  const reveal = (event: Event) => {
    const control = event.target as HTMLElement;
    if (nearestField(control) !== root) return;
    onInvalid();
    store.set({ revealed: true });
    read();
    if (showsError()) {
      // The browser's own bubble would say it twice.
      event.preventDefault();
      claimInvalidFocus(control, form());
    } else if (invalidFocusClaimed(control, form())) {
      event.preventDefault();
    }
  };

  let decided = store.get().external !== undefined;
  const followOwner = () => {
    const decides = store.get().external !== undefined;
    if (decides === decided) return;
    decided = decides;
    conceal();
  };

  const rules = new MutationObserver(check);
  rules.observe(root, { subtree: true, childList: true, attributeFilter: RULES });
  const checkOwn = ({ target }: Event) => {
    if (root.contains(target as Node)) check();
  };
  const releases = [
    () => {
      bound = false;
    },
    () => rules.disconnect(),
    watchFormDisabled(root, store),
    store.subscribe(followOwner),
    on(root, 'focusin', () => store.set({ focused: true })),
    on(root, 'focusout', ({ relatedTarget }) => {
      if (!root.contains(relatedTarget as Node | null)) store.set({ focused: false });
    }),
    // Last of all, when whoever holds the value has had their say.
    on(page, 'input', checkOwn),
    on(page, 'change', checkOwn),
    on(root, 'invalid', reveal, true),
    on(
      page,
      'reset',
      (event) => {
        if (event.target === form()) afterReset(event, conceal);
      },
      true,
    ),
  ];
  check();

  return joinReleases(releases);
}
