/** A row or column of panels, with handles between them that share the room anew. */
import {
  isCollapsed,
  type PanelSize,
  toCss,
} from '#weftkit/core/components/resizable/panel-layout.ts';
import { createResizableApi } from '#weftkit/core/components/resizable/resizable-api.ts';
import {
  createResizableState,
  type ResizableState,
  resizableOptions,
  syncResizable,
} from '#weftkit/core/components/resizable/resizable-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { flag } from '#weftkit/core/foundation/kernel/attributes.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { registerUninherited } from '#weftkit/core/foundation/kernel/styles.ts';

const SIZE = '--resizable-panel-size';
/**
 * One flag for the whole module, so the property is registered once, by the first root that binds,
 * however many groups there are.
 */
let registered = false;

/** Panels of a group inside a panel would take its size for their own. */
function registerSize() {
  if (!registered) registerUninherited([SIZE]);
  registered = true;
}

const size = typed<PanelSize>('value');

const handleKeys = ({ orientation }: ResizableState) => {
  // Just the arrows along the axis of the group count, so a row leaves the up and down arrows to
  // others. With their Shift pairs and the three fixed keys, that makes seven.
  const arrows =
    orientation === 'vertical' ? ['ArrowUp', 'ArrowDown'] : ['ArrowLeft', 'ArrowRight'];
  return [...arrows, ...arrows.map((key) => `shift+${key}`), 'Home', 'End', 'Enter'];
};

export const resizable = definePrimitive({
  name: 'resizable',
  options: resizableOptions,
  state: createResizableState,
  sync: syncResizable,
  live: [
    'layout',
    'controlledLayout',
    'ids',
    'constraints',
    'handles',
    'hovering',
    'sizes',
    'handleValues',
  ],
  controlled: ['layout'],
  commits: ['layout'],
  api: createResizableApi,
  agent: { actions: ['setLayout', 'collapse', 'expand'] },
  slots: (slot) => ({
    root: slot({
      attrs: (state) => ({
        'data-orientation': state.orientation,
        'data-disabled': flag(isDisabled(state)),
        'data-dragging': flag(state.dragging !== null),
        style: css({
          display: 'flex',
          'flex-direction': state.orientation === 'vertical' ? 'column' : 'row',
        }),
      }),
      bind(element, { api }) {
        // Comes before the root binds, so the size is no longer inherited by the time this group
        // starts its work.
        registerSize();
        return api.internal.bindRoot(element);
      },
    }),
    panel: slot({
      props: {
        id: 'id',
        defaultSize: size,
        minSize: size,
        maxSize: size,
        collapsible: 'boolean',
        collapsedSize: size,
      },
      // Until a live size sets the variable, the basis is the default size, and a panel without
      // one grows from the fallback basis to share the free room. Sizes of 30% and 70% already
      // fill the root, and the handles come on top, so a shrink of 1 lets the panels give up that
      // room. The zero minimums let a panel get smaller than its content.
      attrs: ({ orientation }, { key, props: { defaultSize } }) => ({
        id: key,
        'data-orientation': orientation,
        style: css({
          flex: `${defaultSize === undefined ? 1 : 0} 1 var(${SIZE}, ${toCss(defaultSize ?? 0)})`,
          'min-width': 0,
          'min-height': 0,
        }),
      }),
      // Without a size or constraints nothing is written, and the flex fallback holds. An id that
      // is not listed has index -1, which finds no constraints. A panel collapsed to 0 becomes
      // inert, so the focus cannot land in what nobody sees, but one collapsed to 5 percent stays
      // usable.
      live({ sizes, ids, constraints }, { key }) {
        const own = sizes[key];
        const panel = constraints[ids.indexOf(key)];
        if (own === undefined || !panel) return {};
        return {
          style: css({ [SIZE]: `${own}%` }),
          'data-collapsed': flag(isCollapsed(own, panel)),
          inert: flag(isCollapsed(own, panel) && panel.collapsed === 0),
        };
      },
      bind: (_element, part) => part.api.internal.bindPanel(part),
    }),
    handle: slot({
      role: 'separator',
      focus: 'tab-stop',
      keys: handleKeys,
      props: { id: 'id', disabled: 'boolean' },
      // The separator's own line runs across the axis of the group: panels in a row are parted by
      // a vertical one. Without touch-action none, the browser could take a drag by finger for
      // scrolling and cancel it.
      attrs(state, { key, props }) {
        const disabled = props.disabled === true || isDisabled(state);
        return {
          'aria-disabled': disabled ? 'true' : undefined,
          'aria-orientation': state.orientation === 'vertical' ? 'horizontal' : 'vertical',
          'data-orientation': state.orientation,
          'data-disabled': flag(disabled),
          'data-dragging': flag(state.dragging === key),
          style: css({ flex: 'none', 'touch-action': 'none', 'user-select': 'none' }),
        };
      },
      // A handle without a value, such as one after the last panel, gets neither a tabindex nor
      // numbers. The numbers are rounded for assistive technology, 33.4 to "33", while the layout
      // keeps its fractions.
      live({ handleValues, hovering }, { key }) {
        const value = handleValues[key];
        const percent = (number?: number) =>
          number === undefined ? undefined : String(Math.round(number));
        return {
          tabindex: value && !value.disabled ? '0' : undefined,
          'aria-controls': value?.panel,
          'aria-valuenow': percent(value?.now),
          'aria-valuemin': percent(value?.min),
          'aria-valuemax': percent(value?.max),
          'data-hovering': flag(hovering === key),
        };
      },
      bind: (element, part) => part.api.internal.bindHandle(part, element),
      on: {
        keydown: (event, { api, key }) => api.internal.keydown(event, key),
        keyup: (event, { api }) => api.internal.commitKeys(event),
        // If the focus moves while a key is down, its keyup goes to another element, so leaving
        // has to commit too.
        focusout: (event, { api }) => api.internal.commitKeys(event),
        dblclick: (event, { api, key }) => api.internal.toggle(key, event),
      },
    }),
  }),
});
