/**
 * A picture with a part of it selected, which people move, resize, zoom, turn and mirror.
 *
 * The handles stand beside the selection: a slider can't hold other controls.
 */
import { createCropperApi } from '#weftkit/core/components/image-cropper/image-cropper-api.ts';
import {
  type CropperState,
  createCropperState,
  cropperOptions,
  cropperState,
  isInert,
  isReady,
  layoutIn,
  pictureOf,
  sizeBounds,
  syncCropper,
} from '#weftkit/core/components/image-cropper/image-cropper-state.ts';
import {
  type ResizeHandle,
  resizeCursors,
} from '#weftkit/core/foundation/direct-manipulation/resize.ts';
import { shownSize } from '#weftkit/core/foundation/image/crop.ts';
import { flag } from '#weftkit/core/foundation/kernel/attributes.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

/**
 * Moving belongs to the selection itself, which passes 'move' to the same press and keydown
 * functions that the handles call with their position.
 */
type CropHandle = Exclude<ResizeHandle, 'move'>;

/** What each handle is called, and where it lies on the selection. */
const HANDLES: Readonly<Record<CropHandle, readonly [label: string, x: number, y: number]>> = {
  n: ['Top edge', 0.5, 0],
  e: ['Right edge', 1, 0.5],
  s: ['Bottom edge', 0.5, 1],
  w: ['Left edge', 0, 0.5],
  ne: ['Top right corner', 1, 0],
  nw: ['Top left corner', 0, 0],
  se: ['Bottom right corner', 1, 1],
  sw: ['Bottom left corner', 0, 1],
};
const ARROWS = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'];
/**
 * The selection and the handles share this list. It names the keys; what one does is decided in
 * the keydown function of the api. On many keyboards plus is Shift with the equals key, so both
 * are listed.
 */
const KEYS = [...ARROWS, ...ARROWS.map((key) => `shift+${key}`), '+', '-', '=', 'r', 'shift+R'];

/**
 * Two decimals are kept, so 33.3333 becomes 33.33px. An undefined value stays undefined, where the
 * arithmetic would have made it NaNpx.
 */
const px = (value: number | undefined) =>
  value === undefined ? undefined : `${Math.round(value * 100) / 100}px`;

const flags = ({ mode, shape, status, disabled }: CropperState): Attributes => ({
  'data-mode': mode,
  'data-shape': shape,
  'data-loading': flag(status === 'loading'),
  'data-error': flag(status === 'error'),
  'data-disabled': flag(disabled),
});

/**
 * Kept apart from the flags above because dragging is one of the live fields: it belongs in the
 * live functions, not in attrs.
 */
const dragAttrs = ({ dragging }: CropperState): Attributes => ({
  'data-dragging': flag(dragging !== null),
});

/**
 * True for the edges that change the height. Corners give false, so as sliders they report the
 * width.
 */
const isDown = (handle: CropHandle) => handle === 'n' || handle === 's';

/**
 * The slots turn state into attributes and hand gestures to the api, which does the changing of
 * the crop. Fields named in `live` change during a gesture, so they are read in the live
 * functions; the attrs functions use slower ones such as mode, status and limits. Keep to that
 * split when adding an attribute: one that depends on the crop, the box or dragging goes into
 * live.
 */
export const imageCropper = definePrimitive({
  name: 'image-cropper',
  options: cropperOptions,
  state: createCropperState,
  sync: syncCropper,
  live: ['crop', 'box', 'dragging'],
  controlled: ['crop'],
  commits: ['crop'],
  api: createCropperApi,
  agent: { actions: ['setCrop', 'rotate', 'flip', 'setZoom'] },
  slots: (slot) => ({
    root: slot({
      role: 'group',
      state: cropperState,
      attrs: (state) => ({
        ...flags(state),
        'aria-busy': state.status === 'loading' ? 'true' : undefined,
      }),
      live: dragAttrs,
    }),
    viewport: slot({
      state: cropperState,
      attrs(state) {
        // In frame mode a touch anywhere in the viewport pans, so the browser must not take it for
        // scrolling, which would cancel the pointer. In box mode the page can still be scrolled
        // from beside the selection.
        const pans = state.mode === 'frame';
        return {
          ...flags(state),
          style: css({
            position: 'relative',
            overflow: 'hidden',
            'user-select': 'none',
            'touch-action': pans ? 'none' : undefined,
            cursor: pans && !isInert(state) ? 'move' : undefined,
          }),
        };
      },
      live(state) {
        const picture = pictureOf(state);
        // The size after turning, so a photo of 400 by 300 turned by 90 degrees gives 300 / 400. A
        // stylesheet can shape the viewport by this property.
        const shown = picture && shownSize(picture.natural, picture.crop);
        return {
          ...dragAttrs(state),
          style: css({
            '--image-cropper-aspect-ratio': shown && `${shown.width} / ${shown.height}`,
          }),
        };
      },
      bind: (element, { api }) => api.internal.bindViewport(element),
      on: { pointerdown: (event, { api, el }) => api.internal.pressViewport(event, el) },
    }),
    image: slot({
      state: cropperState,
      // The browser's own image dragging would interrupt a pan, and without pointer events the
      // press lands on what lies around or over the image.
      attrs: ({ src }) => ({
        src,
        draggable: 'false',
        style: css({ 'pointer-events': 'none', 'user-select': 'none' }),
      }),
      live(state) {
        // Image, selection and handles ask for the layout of the same state object, which is
        // computed once and kept, so they agree on the scale.
        const layout = layoutIn(state);
        const { natural, crop } = state;
        // Without a layout the image is invisible and out of the flow, so its natural size can't
        // stretch the viewport.
        if (!layout || !natural || !crop) return { style: 'visibility:hidden;position:absolute' };
        const { image, scale } = layout;
        const mirror = `scale(${crop.flipX ? -1 : 1}, ${crop.flipY ? -1 : 1})`;
        // The layout gives the box of the turned picture, but the element keeps its unturned size,
        // so the two share just their middle. At scale 1, a photo of 400 by 300 turned by 90
        // degrees has a layout of 300 by 400 and is placed by its middle at 150, 200 from that
        // box's corner. Transforms apply from right to left: turn, mirror, then shift. The order
        // of turn and mirror must match rotateCrop. The max sizes undo page styles that would
        // shrink the image.
        return {
          style: css({
            position: 'absolute',
            left: px(image.left + image.width / 2),
            top: px(image.top + image.height / 2),
            width: px(natural.width * scale),
            height: px(natural.height * scale),
            'max-width': 'none',
            'max-height': 'none',
            transform: `translate(-50%, -50%) ${mirror} rotate(${crop.rotation}deg)`,
          }),
        };
      },
      bind: (image: HTMLImageElement, { api }) => api.internal.bindImage(image),
    }),
    selection: slot({
      role: 'slider',
      focus: 'tab-stop',
      keys: KEYS,
      state: cropperState,
      attrs(state) {
        const moves = state.mode === 'box';
        // An inert selection loses its tabindex and with it its place in the tab order.
        return {
          hidden: flag(!isReady(state)),
          tabindex: isInert(state) ? undefined : '0',
          'aria-label': 'Crop',
          'aria-roledescription': 'crop area',
          'aria-valuemin': '0',
          'aria-disabled': state.disabled ? 'true' : undefined,
          style: css({
            position: 'absolute',
            'touch-action': moves ? 'none' : undefined,
            cursor: moves && !isInert(state) ? 'move' : undefined,
          }),
        };
      },
      // A slider has a single value, so that is the left position; the top and the size are told
      // in the value text. The highest value is the room left over: 400 - 320 = 80, or 0 when the
      // crop is as wide as the picture.
      live(state) {
        const selection = layoutIn(state)?.selection;
        const picture = pictureOf(state);
        const attributes = {
          ...dragAttrs(state),
          style: css({
            left: px(selection?.left),
            top: px(selection?.top),
            width: px(selection?.width),
            height: px(selection?.height),
          }),
        };
        // The slider role requires a current value even while there is no picture.
        if (!picture) return { ...attributes, 'aria-valuenow': '0' };
        const { x, y, width, height } = picture.crop;
        const shown = shownSize(picture.natural, picture.crop);
        return {
          ...attributes,
          'aria-valuenow': String(x),
          'aria-valuemax': String(shown.width - width),
          'aria-valuetext': `${width} by ${height} pixels, at ${x}, ${y}`,
        };
      },
      on: {
        pointerdown: (event, { api, el }) => api.internal.press(event, 'move', el),
        keydown: (event, { api }) => api.internal.keydown(event, 'move'),
      },
    }),
    grid: slot({
      // The grid covers the selection but lets the pointer through, so a press on it still moves
      // the crop.
      attrs: () => ({
        'aria-hidden': 'true',
        style: css({ position: 'absolute', inset: 0, 'pointer-events': 'none' }),
      }),
      live: dragAttrs,
    }),
    handle: slot({
      role: 'slider',
      focus: 'tab-stop',
      keys: KEYS,
      props: { id: 'id', position: { kind: typed<CropHandle>('string'), required: true } },
      state: (state, { props: { position } }) => ({ ...cropperState(state), position }),
      attrs(state, { props: { position } }) {
        // Edges have one letter and corners two. A corner moves both ways, so it gets no
        // orientation.
        const orientation = isDown(position) ? 'vertical' : 'horizontal';
        // Handles are hidden in frame mode, where the selection stands still. The translate is
        // relative to the handle's own size, so a handle of any size sits with its middle on its
        // point.
        return {
          hidden: flag(!isReady(state) || state.mode !== 'box'),
          tabindex: isInert(state) ? undefined : '0',
          'aria-label': HANDLES[position][0],
          'aria-roledescription': 'resize handle',
          'aria-orientation': position.length === 1 ? orientation : undefined,
          'aria-disabled': state.disabled ? 'true' : undefined,
          'data-position': position,
          style: css({
            position: 'absolute',
            translate: '-50% -50%',
            'touch-action': 'none',
            cursor: isInert(state) ? undefined : resizeCursors[position],
          }),
        };
      },
      live(state, { props: { position } }) {
        const selection = layoutIn(state)?.selection;
        const bounds = sizeBounds(state);
        // The fractions place the handle on the selection: for a box at 40, 30 of 320 by 240, the
        // bottom right corner lies at 40 + 320 = 360 and 30 + 240 = 270.
        const [, x, y] = HANDLES[position];
        const side = isDown(position) ? 'height' : 'width';
        const { width = 0, height = 0 } = state.crop ?? {};
        // Here dragging is compared with the position, so just the held handle is marked, while
        // the other parts are marked during any drag.
        return {
          style: css({
            left: px(selection && selection.left + selection.width * x),
            top: px(selection && selection.top + selection.height * y),
          }),
          'aria-valuenow': String(side === 'height' ? height : width),
          'aria-valuemin': bounds && String(Math.ceil(bounds.least[side])),
          'aria-valuemax': bounds && String(bounds.shown[side]),
          'aria-valuetext': `${width} by ${height} pixels`,
          'data-dragging': flag(state.dragging === position),
        };
      },
      on: {
        pointerdown: (event, { api, el, props }) => api.internal.press(event, props.position, el),
        keydown: (event, { api, props }) => api.internal.keydown(event, props.position),
      },
    }),
    zoom: slot({
      role: 'slider',
      focus: 'native',
      keys: { none: 'The range input has its own.' },
      state: cropperState,
      // Any step is allowed because zooms are fractions: with the default step of 1, a zoom of
      // 1.25 would snap to a whole number.
      attrs: (state) => ({
        type: 'range',
        min: '1',
        max: String(state.maxZoom),
        step: 'any',
        'aria-label': 'Zoom',
        disabled: flag(isInert(state)),
      }),
      live: (state) => ({
        'aria-valuetext': `${Math.round(cropperState(state).zoom * 100)}%`,
      }),
      // The value is set as a property, since the attribute stops moving the thumb once someone
      // has used the input. Setting it from a script fires no input event, so the subscription
      // can't call itself in a circle. The native change event comes when the thumb is let go,
      // which makes one commit for a whole slide.
      bind(input: HTMLInputElement, { api, store }) {
        const sync = () => {
          input.value = String(api.getZoom());
        };
        sync();
        return joinReleases([
          store.subscribe(sync),
          on(input, 'input', (event) => api.internal.zoomInput(event, input)),
          // Frameworks call each input a change.
          on(input, 'change', api.internal.commitZoom),
        ]);
      },
    }),
    rotate: slot({
      focus: 'native',
      state: cropperState,
      // Without the type, a button inside a form would submit it.
      attrs: (state) => ({ type: 'button', disabled: flag(isInert(state)) }),
      press: ({ api }, event) => api.rotate(1, { reason: 'rotate-press', event }),
    }),
    flip: slot({
      focus: 'native',
      props: { id: 'id', direction: typed<'horizontal' | 'vertical'>('string') },
      state: cropperState,
      attrs: (state, { props: { direction = 'horizontal' } }) => ({
        type: 'button',
        'data-direction': direction,
        disabled: flag(isInert(state)),
      }),
      press: ({ api, props }, event) => api.flip(props.direction, { reason: 'flip-press', event }),
    }),
  }),
});
