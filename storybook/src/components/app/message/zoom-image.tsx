import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

const ZOOM_STEP = 1.15;
const clampZoom = (zoom: number) => Math.min(8, Math.max(0.1, zoom));

/** A picture that a click shows in its own size, and the wheel or two fingers in any. */
export function ZoomImage({ src, alt }: { src: string; alt: string }) {
  const box = useRef<HTMLDivElement>(null);
  const picture = useRef<HTMLImageElement>(null);
  /** A multiple of its own width; null while it fits the box. */
  const [zoom, setZoom] = useState<number | null>(null);

  const zoomBy = useEffectEvent((factor: number) => {
    const { naturalWidth = 0, clientWidth = 0 } = picture.current ?? {};
    if (naturalWidth) setZoom((now) => clampZoom((now ?? clientWidth / naturalWidth) * factor));
  });
  useEffect(() => {
    const element = box.current;
    return element ? watchZoom(element, (factor) => zoomBy(factor)) : undefined;
  }, []);

  const width = zoom === null ? undefined : (picture.current?.naturalWidth ?? 0) * zoom;
  return (
    <div ref={box} className="max-h-[85dvh] max-w-full overflow-auto">
      <button
        type="button"
        aria-pressed={zoom !== null}
        onClick={() => setZoom(zoom === null ? 1 : null)}
        className={cn('mx-auto block', zoom === null ? 'cursor-zoom-in' : 'cursor-zoom-out')}
      >
        <img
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
function watchZoom(element: HTMLElement, zoomBy: (factor: number) => void) {
  const watching = new AbortController();
  const { signal } = watching;
  let distance = 0;

  element.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      if (event.deltaY) zoomBy(event.deltaY < 0 ? ZOOM_STEP : 1 / ZOOM_STEP);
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
      if (distance) zoomBy(next / distance);
      distance = next;
    },
    { passive: false, signal },
  );
  return () => watching.abort();
}

function distanceOf([one, other]: TouchList): number {
  if (!one || !other) return 0;
  return Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
}
