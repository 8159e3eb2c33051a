import { createElement, Fragment, type ReactNode } from 'react';
import type { MatchSegment } from '#weftkit/core/foundation/text/match.ts';

/** The text with its matches marked, as `matchSegments` cut it. */
export function markSegments(segments: readonly MatchSegment[]): ReactNode {
  const nodes = segments.map(({ text, match }) =>
    match ? createElement('mark', null, text) : text,
  );
  return createElement(Fragment, null, ...nodes);
}

/** The text of an item that a search can mark: its children, where they are one, else its label. */
export function textToMark(children: ReactNode, label: string | undefined): string {
  return typeof children === 'string' ? children : (label ?? '');
}
