import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

const ZOOM_STEP = 1.15;
const clampZoom = (zoom: number) => Math.min(8, Math.max(0.1, zoom));

/** Where on the screen somebody points. */
type Point = { clientX: number; clientY: number };

/** A picture that a click shows in its own size, and the wheel or two fingers in any. */
export function ZoomImage({ src, alt }: { src: string; alt: string }) {
  const box = useRef<HTMLDivElement>(null);
  const picture = useRef<HTMLImageElement>(null);
  const [zoomed, setZoomed] = useState<{ src: string; zoom: number | null }>();
  /** A multiple of its own width; null while it fits the box, as each other picture does at first. */
  const zoom = zoomed?.src === src ? zoomed.zoom : null;

  /** What is pointed at stays there. */
  const zoomTo = (next: number | null, { clientX, clientY }: Point) => {
    const image = picture.current;
    // Its size is known once it has loaded.
    if (!image?.naturalWidth) return;
    const before = image.getBoundingClientRect();
    flushSync(() => setZoomed({ src, zoom: next }));
    const after = image.getBoundingClientRect();
    const growth = after.width / before.width;
    box.current?.scrollBy(
      after.left + (clientX - before.left) * growth - clientX,
      after.top + (clientY - before.top) * growth - clientY,
    );
  };
  const zoomBy = useEffectEvent((factor: number, at: Point) => {
    const { naturalWidth = 0, clientWidth = 0 } = picture.current ?? {};
    zoomTo(clampZoom((zoom ?? clientWidth / naturalWidth) * factor), at);
  });
  useEffect(() => {
    const element = box.current;
    return element ? watchZoom(element, (factor, at) => zoomBy(factor, at)) : undefined;
  }, []);

  const width = zoom === null ? undefined : (picture.current?.naturalWidth ?? 0) * zoom;
  return (
    <div ref={box} className="max-h-[85dvh] max-w-full overflow-auto">
      <button
        type="button"
        aria-pressed={zoom !== null}
        onClick={(event) => zoomTo(zoom === null ? 1 : null, event)}
        className={cn('mx-auto block', zoom === null ? 'cursor-zoom-in' : 'cursor-zoom-out')}
      >
        <Picture
          key={src}
          ref={picture}
          src={src}
          alt={alt}
          style={{ width }}
          className={zoom === null ? 'max-h-[85dvh] max-w-full object-contain' : 'max-w-none'}
        />
      </button>
    </div>
  );
}

/** Takes the wheel and two fingers for itself, which the page would scroll by. */
function watchZoom(element: HTMLElement, zoomBy: (factor: number, at: Point) => void) {
  const watching = new AbortController();
  const { signal } = watching;
  let distance = 0;

  element.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      if (event.deltaY) zoomBy(event.deltaY < 0 ? ZOOM_STEP : 1 / ZOOM_STEP, event);
    },
    { passive: false, signal },
  );
  element.addEventListener(
    'touchstart',
    ({ touches }) => {
      distance = distanceOf(touches);
    },
    { passive: true, signal },
  );
  element.addEventListener(
    'touchmove',
    (event) => {
      const next = distanceOf(event.touches);
      if (!next) return;
      event.preventDefault();
      if (distance) zoomBy(next / distance, between(event.touches));
      distance = next;
    },
    { passive: false, signal },
  );
  return () => watching.abort();
}

function between([one, other]: TouchList): Point {
  const middle = (axis: 'clientX' | 'clientY') => ((one?.[axis] ?? 0) + (other?.[axis] ?? 0)) / 2;
  return { clientX: middle('clientX'), clientY: middle('clientY') };
}

function distanceOf([one, other]: TouchList): number {
  if (!one || !other) return 0;
  return Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
}
