/** What a region does with the toasts of its toaster: shows them, counts their time, lets them go. */
import { watchAttention } from '#weftkit/core/components/toast/attention.ts';
import { createToastAnnouncer } from '#weftkit/core/components/toast/toast-announcer.ts';
import { createToastButtons } from '#weftkit/core/components/toast/toast-buttons.ts';
import { createToastExits } from '#weftkit/core/components/toast/toast-exits.ts';
import { createToastFocus } from '#weftkit/core/components/toast/toast-focus.ts';
import { watchHeight } from '#weftkit/core/components/toast/toast-height.ts';
import { writeLabels } from '#weftkit/core/components/toast/toast-labels.ts';
import { writeLayout } from '#weftkit/core/components/toast/toast-layout.ts';
import {
  hasToasts,
  itemOf,
  itemsFor,
  shownItems,
  type ToastContext,
} from '#weftkit/core/components/toast/toast-state.ts';
import { writeToastStyles } from '#weftkit/core/components/toast/toast-styles.ts';
import { createToastSwipes } from '#weftkit/core/components/toast/toast-swipes.ts';
import { createToastTimers } from '#weftkit/core/components/toast/toast-timers.ts';
import { toasterInternals } from '#weftkit/core/components/toast/toaster.ts';
import { prepareAnnouncements } from '#weftkit/core/foundation/focus/announce.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { animateIn } from '#weftkit/core/foundation/motion/transitions.ts';
import { trackKeyboard } from '#weftkit/core/foundation/platform/keyboard.ts';
import { hideFromTop, showOnTop } from '#weftkit/core/foundation/popups/display/top-layer.ts';
import { bindPersistentLayer } from '#weftkit/core/foundation/popups/layers/persistent-layers.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

/** What keeps the time of the toasts from running while their region is there. */
const ATTENTION = ['item-hover', 'focus-in', 'window-blur', 'page-hide'] as const;

export type ToastApi = ReturnType<typeof toastApi>;

/**
 * Joins the helpers around one store. `refresh` copies the toaster's toasts into `items`, and the
 * exits and the layout then follow from changes of the store. Countdowns stay paused under
 * 'detached' until a region connects.
 */
export function toastApi(context: ToastContext) {
  const { store, element, options, onDestroy } = context;
  const { placed = true } = options();
  // Measured heights by toast id, filled in by `bindToast` and read by `updateLayout`. They are
  // kept outside the store, so whoever changes them has to ask for a new layout.
  const heights = new Map<string, number>();
  const rootOf = (toastId: string) => element('root', toastId);

  // Looks up the toaster at each call, because the store may have been given another one since.
  const close = (toastId: string, reason: string, event?: Event) =>
    toasterInternals(store.get().toaster).close(toastId, reason, event);

  const timers = createToastTimers((toastId) => close(toastId, 'timeout'));
  const announcer = createToastAnnouncer(context);
  const buttons = createToastButtons(context, close);
  const focus = createToastFocus(context);
  const swipes = createToastSwipes(context, timers, close);
  const exits = createToastExits(context, {
    onLeave: focus.leave,
    onReturn: swipes.putBack,
    onGone(toastId) {
      buttons.forget(toastId);
      swipes.cancel(toastId);
    },
  });
  // Nobody sees them yet.
  timers.pause('detached');
  for (const { destroy } of [timers, announcer, exits]) onDestroy(destroy);

  // Items must be stored before `updateTimers` runs, as it reads them back from the store. The
  // announcer gets the whole queue as well, to know which toasts are really gone and not just out
  // of view.
  const refresh = () => {
    const { toaster, maxVisible, items } = store.get();
    const queued = toaster.toasts();
    // A negative maximum has to become 0, since `slice(0, -1)` would show all toasts but the last.
    const shown = queued.slice(0, Math.max(0, maxVisible));
    store.set({ items: itemsFor(shown, items) });
    updateTimers();
    announcer.update(shown, queued);
  };
  const updateTimers = () => {
    const { toaster, items } = store.get();
    // A toast is marked as held while one of its buttons is working. The ids of the whole queue go
    // along, including toasts that aren't shown.
    timers.update(
      shownItems(items).map(({ toast }) => ({ ...toast, held: buttons.isWorking(toast.id) })),
      toaster.toasts().map(({ id }) => id),
    );
  };
  const updateLayout = () => {
    const region = element('region');
    if (region) writeLayout(region, store.get().items, heights, rootOf);
  };

  // Refreshes at once, because the toaster may already hold toasts when the region arrives.
  const follow = () => {
    const { toaster } = store.get();
    const ends = [toaster.subscribe(refresh), toasterInternals(toaster).attachRegion(placed)];
    refresh();
    return joinReleases(ends);
  };
  /** Shows the toasts of the toaster until the release. */
  const connect = () => {
    let unfollow = follow();
    const leave = store.subscribe((_liveOnly, _delivered, changed) => {
      if (changed.includes('toaster')) {
        // Lets go of the old toaster before following the new one. `unfollow` is reassigned, so
        // the final release lets go of whichever toaster is current.
        unfollow();
        unfollow = follow();
      } else if (changed.includes('maxVisible')) {
        refresh();
      } else if (changed.includes('buttons')) {
        // Working buttons only affect which toasts are held, so the items needn't be built again.
        updateTimers();
      }
      exits.update();
      updateLayout();
    });
    // The first `follow` stored its items before the subscription above existed, so their exits
    // have to be brought up to date by hand.
    exits.update();
    timers.resume('detached');
    return () => {
      leave();
      unfollow();
      // Restores the pause from the start, so that no toast runs out while there is no region to
      // show it.
      timers.pause('detached');
    };
  };

  // Each reason is paused and resumed by itself. If the pointer leaves while the focus is still
  // inside, the countdowns stay paused.
  const hold = (reason: (typeof ATTENTION)[number], on: boolean) => {
    if (on) timers.pause(reason);
    else timers.resume(reason);
  };

  return {
    /** Brings the focus to the newest toast, or back from there. Tells whether it went. */
    focus: focus.focus,
    /** Stops all countdowns, until everybody who paused them has resumed. */
    pause: timers.pause,
    resume: timers.resume,

    internal: {
      close,
      press: buttons.press,
      swipe: swipes.start,
      regionKeydown: focus.keydown,
      label: (toastId: string) => writeLabels(context, toastId),

      bindToast(root: HTMLElement, toastId: string) {
        // False for a toast that is leaving, and also for one without an item.
        const isShown = () => itemOf(store.get(), toastId)?.leaving === false;
        writeLabels(context, toastId);
        const releases = [
          watchHeight(root, isShown, (height) => {
            // An unchanged height needs no new layout. An undefined height removes the entry, so
            // the map holds only real measurements.
            if (heights.get(toastId) === height) return;
            if (height === undefined) heights.delete(toastId);
            else heights.set(toastId, height);
            updateLayout();
          }),
        ];
        // A toast that is already on its way out when its element is bound gets no entrance.
        if (isShown()) releases.push(animateIn(root));
        releases.push(() => heights.delete(toastId));
        return joinReleases(releases);
      },

      bindRegion(region: HTMLElement) {
        const doc = region.ownerDocument;
        prepareAnnouncements(doc);
        writeToastStyles(doc);
        const releases = [
          showInPage(region),
          connect(),
          bindPersistentLayer(region),
          trackKeyboard(region),
          watchAttention(region, {
            hover(hovered) {
              store.set({ hovered });
              hold('item-hover', hovered);
            },
            focus(focused, from) {
              // Focus moves inside the region report `true` again, so `entered` is called only if
              // the store doesn't have the focus inside yet. That is why the store is written
              // afterwards: the other way round, `entered` would never run and `from` would be
              // lost.
              if (!focused) focus.left();
              else if (!store.get().focused) focus.entered(from);
              store.set({ focused });
              hold('focus-in', focused);
            },
            away: hold,
          }),
          shortcuts.register(() => store.get().shortcut ?? undefined, focus.focus, {
            layer: region,
            // Asked at the time of the key press, so the shortcut does nothing while there are no
            // toasts to go to.
            when: () => hasToasts(store.get()),
            get allowInInput() {
              // A function key types nothing.
              return /^f\d+$/i.test(store.get().shortcut ?? '');
            },
            description: 'Move focus to notifications',
          }),
          () => {
            // With the watcher gone, nobody would report the end of a hover or a focus. A reason
            // left paused here would keep the countdowns stopped for the next region too.
            // 'detached' isn't among these reasons, as `connect` handles it.
            for (const reason of ATTENTION) timers.resume(reason);
            store.set({ hovered: false, focused: false });
          },
        ];
        // The first items were stored before `connect` listened to the store, so their layout is
        // written here.
        updateLayout();
        return joinReleases(releases);
      },
    },
  };
}

/** Shows an element above all others as soon as it's in the page. */
function showInPage(element: HTMLElement) {
  // An element may be bound before it is inserted, so `show` tries again in each frame until it is
  // connected. The release cancels a waiting try, which could otherwise show the element after it
  // was let go.
  let frame = 0;
  const show = () => {
    if (element.isConnected) showOnTop(element);
    else frame = requestAnimationFrame(show);
  };
  show();
  return () => {
    cancelAnimationFrame(frame);
    hideFromTop(element);
  };
}
