/*
 * Draws the pointers that a feed tells of as labelled arrows, in a layer over the surrounding
 * element. The feed becomes a snapshot of tracks, and React renders an element for each track, but
 * not its place: an animation loop reads the samples at a moment slightly past and writes the
 * result straight to the element's style. The map of drawn elements, filled by the ref callbacks,
 * joins the two.
 */
import { Bot } from 'lucide-react';
import { useEffect, useMemo, useRef, useSyncExternalStore } from 'react';
import type { CursorFeed } from '#src/cursors/share-cursors.ts';
import { at, presenceTracks } from '#src/cursors/tracks.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/** Drawn a little late, a pointer always has a sample to move on to. */
const DELAY_MS = 100;
const FADE_AFTER_MS = 3_000;

/** Dark enough for white text. */
const HUES = [237, 163, 70, 17, 293, 185, 45, 322];

type PresenceCursorsProps = {
  feed: CursorFeed;
  delay?: number;
  fadeAfter?: number;
  className?: string;
};

/** Other people's pointers over the element that it lies in. */
export function PresenceCursors({
  feed,
  delay = DELAY_MS,
  fadeAfter = FADE_AFTER_MS,
  className,
}: PresenceCursorsProps) {
  // Kept between renders: a new `subscribe` would make React subscribe again, and the tracks are
  // emptied when their last watcher leaves.
  const { subscribe, getSnapshot } = useMemo(() => presenceTracks(feed), [feed]);
  const tracks = useSyncExternalStore(subscribe, getSnapshot);
  const layer = useRef<HTMLDivElement>(null);
  const drawn = useRef(new Map<string, HTMLElement>()).current;

  // Each sample starts it again: it moves the pointers until all of them rest, and then does nothing.
  useEffect(() => {
    let frame = requestAnimationFrame(function move() {
      const now = performance.now();
      const box = layer.current?.getBoundingClientRect();
      let resting = true;
      for (const { id, samples } of tracks) {
        const element = drawn.get(id);
        if (!element || !box) continue;
        // With samples at 1000 and 1050 ms and a delay of 100, a frame at 1125 ms asks for 1025
        // and draws the pointer half way.
        const { x, y } = at(samples, now - delay);
        const silent = now - (samples.at(-1)?.at ?? 0) > fadeAfter;
        element.style.translate = `${x * box.width}px ${y * box.height}px`;
        element.style.opacity = silent ? '0' : '1';
        // One pointer heard within `fadeAfter` keeps the loop going for all.
        resting &&= silent;
      }
      if (!resting) frame = requestAnimationFrame(move);
    });
    // `frame` holds the latest request, as each further frame overwrites it.
    return () => cancelAnimationFrame(frame);
  }, [tracks, delay, fadeAfter, drawn]);

  return (
    <div
      ref={layer}
      data-slot="presence-cursors"
      aria-hidden="true"
      className={cn('pointer-events-none absolute inset-0 overflow-hidden', className)}
    >
      {tracks.map(({ id, name, bot }) => (
        <div
          key={id}
          ref={(element) => {
            // This callback is new in each render, so React takes the element out and puts it
            // back, before the effect runs.
            if (element) drawn.set(id, element);
            return () => {
              drawn.delete(id);
            };
          }}
          style={{ color: colorOf(id) }}
          className="absolute top-0 left-0 flex items-start opacity-0 motion-safe:transition-opacity motion-safe:duration-500"
        >
          <svg
            viewBox="0 0 16 20"
            aria-hidden="true"
            className="h-5 w-4 shrink-0 fill-current drop-shadow-sm"
          >
            <path
              d="M1 1v15.500l4.300-3.800 2.700 6 2.800-1.300-2.700-5.800h5.700z"
              stroke="white"
            />
          </svg>
          <span
            dir="auto"
            className="mt-3.5 flex max-w-48 items-center gap-1 rounded-full bg-current px-2 py-0.5"
          >
            {bot && <Bot className="size-3 text-[white]" />}
            <span className="truncate font-medium text-[white] text-caption">{name}</span>
          </span>
        </div>
      ))}
    </div>
  );
}

/** One id has one colour everywhere. */
export function colorOf(id: string): string {
  // `>>> 0` keeps the hash an unsigned 32-bit number, so the remainder is a valid index. For "a":
  // 7 * 31 + 97 = 314, and 314 % 8 = 2 gives hue 70.
  let value = 7;
  for (const character of id) value = (Math.imul(value, 31) + character.charCodeAt(0)) >>> 0;
  return `oklch(0.5 0.13 ${HUES[value % HUES.length]})`;
}
