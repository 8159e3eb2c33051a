/** A panel of tabs from the moment it's in the page: what hides it, what finds it, how it goes. */
import { findable, type TabsApi, type TabsState } from '#weftkit/core/components/tabs/tabs.ts';
import { bindTabStop } from '#weftkit/core/foundation/focus/tab-stop.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Part } from '#weftkit/core/foundation/kernel/slot.ts';
import { bindFindable } from '#weftkit/core/foundation/motion/panel.ts';
import { animateIn, animateOut } from '#weftkit/core/foundation/motion/transitions.ts';

type PanelProps = {
  readonly keepMounted?: boolean | undefined;
  readonly hiddenUntilFound?: boolean | undefined;
};

export function bindTabPanel(element: HTMLElement, part: Part<TabsState, TabsApi, PanelProps>) {
  const { key, store, api } = part;
  const { shows, isChanged, registerPanel, finishExit } = api.internal;
  const isSelected = () => shows(store.get(), key);
  const isExiting = () => store.get().exiting.includes(key);

  const found = bindFindable(element, {
    shown: () => isSelected() || isExiting(),
    findable: () => findable(store.get(), part.props),
    reveal: (event) => api.select(key, { reason: 'find-in-page', event }),
  });
  // The selection that was last acted on. `update` also runs for unrelated store and prop changes,
  // and comparing with this keeps them from restarting an animation.
  let selected = isSelected();
  let stop = selected && isChanged() ? animateIn(element) : undefined;

  const update = () => {
    // This comes before the early return because visibility also depends on `exiting` and on the
    // props, which can change while the selection stays the same.
    found.check();
    if (isSelected() === selected) return;
    selected = !selected;
    stop?.();
    element.toggleAttribute('data-selected', selected);
    if (selected) {
      // Its exit may have been cut short, and nobody renders it for that.
      element.removeAttribute('hidden');
      stop = animateIn(element);
    } else {
      // By now the change of value has put this key into `exiting`, provided the panel was
      // registered. When the animation ends, `finishExit` takes the key out again, and that store
      // change brings `update` back to let `found.check` hide the panel.
      stop = isExiting() ? animateOut(element, () => finishExit(key)) : undefined;
    }
  };
  return joinReleases([
    registerPanel(key),
    found.release,
    bindTabStop(element, () => true).stop,
    store.subscribe(update),
    onProps(part, update),
    () => stop?.(),
  ]);
}
