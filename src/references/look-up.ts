/** What can be said of a reference, by whoever brings its kind. */

import { plainLetters } from '#common/search/plain-letters.ts';
import { isReferenceKind, type ReferenceKind } from '#common/texts/references.ts';
import { entryOf } from '#src/workspace/features.ts';
import { getPlace } from '#src/workspace/place.ts';
import type { ReferenceSource } from '#src/workspace/regions.ts';
import type { ReferenceLookups } from '#storybook/src/components/app/reference-chip/references-context.ts';

const MAX_FOUND = 8;
const MAX_PLACES = 5;

const sourceOf = (kind: string): ReferenceSource | undefined =>
  isReferenceKind(kind) ? entryOf('references', kind) : undefined;

const found = (kind: ReferenceKind, query: string) =>
  sourceOf(kind)?.search?.(query, getPlace()) ?? [];

/**
 * "Fixed #12" mostly means a pull request, which has no chip: only what has that very number in its name may
 * come in between, or the Enter that sends would write "2012" instead.
 */
const named = (kind: ReferenceKind, query: string) =>
  found(kind, query).filter(
    ({ label }) => !/^\d+$/.test(query) || label.match(/\d+/g)?.includes(query),
  );

export const lookups: Required<ReferenceLookups> = {
  search(typed, char) {
    const query = plainLetters(typed);
    if (char === '@')
      return [...found('person', query), ...found('bot', query)].slice(0, MAX_FOUND);
    const places = named('channel', query).slice(0, MAX_PLACES);
    return [...places, ...named('card', query)].slice(0, MAX_FOUND);
  },
  resolve: ({ kind, id }) => sourceOf(kind)?.resolve(id, getPlace()),
  open: ({ kind, id }) => sourceOf(kind)?.open?.(id, getPlace()),
};
