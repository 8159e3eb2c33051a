/** A file's text: plain at once, and in colours as soon as they are found. */
import { memo, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { firstIndex } from '#common/first-index.ts';
import type { CodeColours } from '#storybook/src/lib/code-colours/colour-code.ts';
import { findColours } from '#storybook/src/lib/code-colours/find-colours.ts';

/** So much text is coloured at once, when it comes near the view. */
const PIECE = 2_000;

type HighlightedProps = { readonly path: string; readonly text: string };

export function Highlighted({ path, text }: HighlightedProps) {
  const code = useRef<HTMLElement>(null);
  // Kept with the text they were found for, so that colours of a former text aren't laid over a
  // new one, whose offsets they wouldn't fit.
  const [found, setFound] = useState<{ text: string; colours: CodeColours }>();
  // Starts of the pieces that have come near the view; it only grows.
  const [near, setNear] = useState<ReadonlySet<number>>(() => new Set());
  useEffect(() => findColours(path, text, (colours) => setFound({ text, colours })), [path, text]);
  const colours = found?.text === text ? found.colours : undefined;
  const pieces = useMemo(() => piecesOf(text), [text]);

  useEffect(() => {
    if (!colours || !code.current) return;
    const observer = new IntersectionObserver(
      (entries) => {
        const seen = entries.filter(({ isIntersecting }) => isIntersecting);
        if (!seen.length) return;
        // Once seen, a piece stays in the set, so there is nothing left to watch for.
        for (const { target } of seen) observer.unobserve(target);
        const places = seen.map(({ target }) => Number((target as HTMLElement).dataset.from));
        setNear((now) => new Set([...now, ...places]));
      },
      { scrollMargin: '400px' } as IntersectionObserverInit,
    );
    for (const piece of code.current.children) observer.observe(piece);
    return () => observer.disconnect();
  }, [colours]);

  return (
    <code ref={code} className="hljs">
      {pieces.map(([from, to]) => (
        <Piece key={from} {...{ text, from, to }} colours={near.has(from) ? colours : undefined} />
      ))}
    </code>
  );
}

/** Ends at the end of a line, unless that is far. */
function piecesOf(text: string): [from: number, to: number][] {
  const pieces: [number, number][] = [];
  for (let from = 0; from < text.length; ) {
    // With no line break left, indexOf gives -1 and line is 0. From 0, a break at 2,300 ends the
    // piece at 2,301; one at 5,000 is too far, so the piece is cut at 4,000, or at the end of a
    // shorter text.
    const line = text.indexOf('\n', from + PIECE) + 1;
    const to = line && line < from + 2 * PIECE ? line : Math.min(from + 2 * PIECE, text.length);
    pieces.push([from, to]);
    from = to;
  }
  return pieces;
}

type PieceProps = { text: string; from: number; to: number; colours: CodeColours | undefined };

const Piece = memo(function Piece({ text, from, to, colours }: PieceProps) {
  return (
    <span data-from={from}>
      {colours ? coloured(text, from, to, colours) : text.slice(from, to)}
    </span>
  );
});

/**
 * The ends have to rise, as each run begins where the one before it ended. With ends 5, 12 and 20,
 * a piece from 8 to 15 starts in the second run and gives the slices 8 to 12 and 12 to 15.
 */
function coloured(text: string, from: number, to: number, colours: CodeColours): ReactNode[] {
  const { ends, kinds, names } = colours;
  const parts: ReactNode[] = [];
  const first = firstIndex(ends.length, (run) => (ends[run] ?? 0) > from);
  for (let index = first, at = from; at < to; index++) {
    // A run that goes on past the piece is cut here, and the next piece takes up the rest. After
    // the last run, what is left goes in one slice.
    const end = Math.min(ends[index] ?? to, to);
    const words = text.slice(at, end);
    const name = names[kinds[index] ?? 0];
    parts.push(
      name ? (
        <span key={at} className={name}>
          {words}
        </span>
      ) : (
        words
      ),
    );
    at = end;
  }
  return parts;
}
