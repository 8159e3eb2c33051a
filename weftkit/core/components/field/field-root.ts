/** What a field learns around its controls: whether they are valid, focused, and sent or reset. */
import type { FieldState } from '#weftkit/core/components/field/field-attrs.ts';
import {
  controlsIn,
  isRequired,
  nearestField,
  readValidity,
} from '#weftkit/core/components/field/field-control.ts';
import { watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { onReset } from '#weftkit/core/foundation/forms/reset.ts';
import { claimInvalidFocus, invalidFocusClaimed } from '#weftkit/core/foundation/forms/submit.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';

const NAMES = ['id', 'aria-describedby'];

const WATCHED = [
  ...NAMES,
  // These can change a control's validity without an event.
  'required',
  'aria-required',
  'disabled',
  'pattern',
];

const mayChangeValidity = ({ attributeName }: MutationRecord) =>
  !attributeName || !NAMES.includes(attributeName);

/** What looks at the controls of each field again. */
const checks = new WeakMap<Node, () => void>();

/** Once for all fields of a page, and last of all, when whoever holds the value has had their say. */
const listenIn = createShared((page: Node) => {
  const hear = ({ target }: Event) => {
    for (let at = target as Node | null; at; at = at.parentNode) checks.get(at)?.();
  };
  return joinReleases([
    on<EventTarget, string>(page, 'input', hear),
    on<EventTarget, string>(page, 'change', hear),
  ]);
});

export function bindFieldRoot(
  root: HTMLElement,
  {
    store,
    onChange,
    onInvalid,
    showsError,
  }: {
    readonly store: PrimitiveStore<FieldState>;
    /** Something in the field came, went or was written anew. */
    onChange(): void;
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

  const changes = new MutationObserver((changed) => {
    onChange();
    if (changed.some(mayChangeValidity)) check();
  });
  changes.observe(root, { subtree: true, childList: true, attributeFilter: WATCHED });
  checks.set(root, check);
  const releases = [
    () => {
      bound = false;
    },
    () => changes.disconnect(),
    watchFormDisabled(root, store),
    store.subscribe((_liveOnly, _delivered, changed) => {
      followOwner();
      // The browser finds no fault with a disabled control, and tells nobody when it's enabled again.
      if (changed.includes('formDisabled')) check();
    }),
    on(root, 'focusin', () => store.set({ focused: true })),
    on(root, 'focusout', ({ relatedTarget }) => {
      if (!root.contains(relatedTarget as Node | null)) store.set({ focused: false });
    }),
    listenIn(page),
    onReset(root, conceal, form),
    on(root, 'invalid', reveal, true),
  ];
  check();

  return joinReleases(releases);
}
