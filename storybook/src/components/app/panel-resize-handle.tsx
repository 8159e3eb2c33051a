import {
  type KeyboardEvent,
  type PointerEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useSyncExternalStore,
} from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import { bindDrag, isFreePress } from '#weftkit/core/foundation/drag-and-drop/drag.ts';
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

type PanelResizeHandleProps = {
  /** The side of the panel that it sits on. Where text runs from right to left, the other one. */
  readonly edge: 'left' | 'right';
  readonly label: string;
  readonly width: number;
  readonly min: number;
  readonly max: number;
  readonly defaultWidth: number;
  /** `done` tells that the width is to stay, and not only the next one of a drag. */
  readonly onResize: (width: number, done: boolean) => void;
  /** The panel was dragged shut. */
  readonly onCollapse?: (() => void) | undefined;
  readonly className?: string | undefined;
};

const STEP_PX = 16;

/** Whether the panel gets wider to the right. */
const growsRight = (handle: Element, edge: PanelResizeHandleProps['edge']) =>
  (edge === 'right') !== isRTL(handle);

/** A narrow window may show the panel narrower than it's meant to be. */
const shownWidth = (handle: HTMLElement, width: number) =>
  Math.min(width, handle.offsetParent?.clientWidth || width);

const page = createStore({ drags: 0 });
const subscribe = (notify: () => void) => page.subscribe(() => notify());
const isDragged = () => page.get().drags > 0;

/** Whether the width of any side panel is being dragged. */
export const usePanelResizing = () => useSyncExternalStore(subscribe, isDragged, () => false);

/** Changes the width of the panel that it lies in; the owner keeps the width. */
export function PanelResizeHandle(props: PanelResizeHandleProps) {
  const { edge, label, width, min, max, defaultWidth, onResize, className } = props;
  const latest = useRef(props);
  const endDrag = useRef<() => void>(undefined);
  useLayoutEffect(() => {
    latest.current = props;
  });
  // The panel may go while it is dragged.
  useEffect(() => () => endDrag.current?.(), []);

  const withinBounds = (next: number) => clamp(Math.round(next), min, max);
  const save = (next: number) => onResize(withinBounds(next), true);

  function follow(press: PointerEvent<HTMLElement>) {
    if (!isFreePress(press.nativeEvent)) return;
    press.preventDefault();
    endDrag.current?.();
    const from = shownWidth(press.currentTarget, width);
    const grows = growsRight(press.currentTarget, edge) ? 1 : -1;
    let current = withinBounds(width);

    const stop = bindDrag(press.currentTarget, press.nativeEvent, {
      onMove({ x }) {
        const raw = from + grows * (x - press.clientX);
        const { onCollapse } = latest.current;
        if (onCollapse && raw < min / 2) {
          end();
          // It opens again as wide as it was.
          latest.current.onResize(width, false);
          onCollapse();
          return;
        }
        current = withinBounds(raw);
        latest.current.onResize(current, false);
      },
      onEnd() {
        end();
        latest.current.onResize(current, true);
      },
    });
    page.set({ drags: page.get().drags + 1 });
    const end = () => {
      if (endDrag.current !== end) return;
      endDrag.current = undefined;
      stop();
      page.set({ drags: page.get().drags - 1 });
    };
    endDrag.current = end;
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const wider = width + STEP_PX;
    const narrower = shownWidth(event.currentTarget, width) - STEP_PX;
    const toRight = growsRight(event.currentTarget, edge);
    const widths: Record<string, number> = {
      ArrowRight: toRight ? wider : narrower,
      ArrowLeft: toRight ? narrower : wider,
      Home: min,
      End: max,
      Enter: defaultWidth,
    };
    const next = widths[event.key];
    if (next === undefined || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    save(next);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved.
    <div
      data-slot="panel-resize-handle"
      role="separator"
      aria-orientation="vertical"
      aria-label={label}
      aria-valuenow={width}
      aria-valuemin={min}
      aria-valuemax={max}
      tabIndex={0}
      onPointerDown={follow}
      onDoubleClick={() => save(defaultWidth)}
      onKeyDown={onKeyDown}
      className={cn(
        'group/handle absolute inset-y-0 z-10 flex w-2 cursor-col-resize touch-none select-none justify-center outline-hidden focus-visible:bg-primary-soft',
        edge === 'right' ? '-end-1' : '-start-1',
        className,
      )}
    >
      <span className="h-full w-0.5 transition-colors duration-quick group-hover/handle:bg-edge group-focus-visible/handle:bg-ring group-active/handle:bg-primary" />
    </div>
  );
}
