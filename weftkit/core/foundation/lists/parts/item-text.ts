/** The text of an item, with the letters marked that answer the search. */
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { PartView, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { ListFilter } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import {
  type MatchMode,
  type MatchSegment,
  matchRanges,
  matchSegments,
} from '#weftkit/core/foundation/text/match.ts';

type ItemTextOwner = {
  readonly internal: {
    matchQuery(): string;
    /** Nothing while no letters are marked. */
    matchMode(): MatchMode | undefined;
  };
};

/** Only these filters tell which letters they found. */
export const matchMode = (filter: ListFilter | 'fuzzy' | undefined): MatchMode | undefined =>
  filter === 'contains' || filter === 'startsWith' || filter === 'fuzzy' ? filter : undefined;

/**
 * Hosts that render for themselves take the segments from the state, while with `write` set the
 * part fills its element on its own. Both ways go through `matchIn`, so the marks and
 * `data-matched` agree.
 */
export const itemTextPart = <State extends object, Api extends ItemTextOwner>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    props: { text: 'string', write: 'boolean', id: 'id' },
    state: (_state, { props, api }) => matchIn(props.text, api),
    attrs: (_state, { props, api }) => ({
      'data-matched': matchIn(props.text, api).matched ? '' : undefined,
    }),
    bind: (element, part) =>
      part.props.write && writeText(element, () => matchIn(part.props.text, part.api), part),
  });

/** Keeps the text in the element, for hosts that render nothing. The end leaves it without marks. */
function writeText(
  element: HTMLElement,
  read: () => ItemText,
  part: PartView & { readonly store: PrimitiveStore<object> },
) {
  let written: ItemText | undefined;
  const update = () => {
    // The store tells of many changes that leave this text alone. Comparing first keeps the nodes
    // in place instead of building them anew each time.
    const next = read();
    if (sameWithin(next, written)) return;
    written = next;
    element.replaceChildren(...next.segments.map(nodeOf));
  };
  update();
  // The query comes through the store and the text through the props, so both have to be heard.
  // The last release reads the text across all marks and puts it back as one plain string.
  return joinReleases([
    part.store.subscribe(update),
    onProps(part, update),
    () => element.replaceChildren(element.textContent),
  ]);
}

function nodeOf({ text, match }: MatchSegment) {
  // `replaceChildren` turns a string into a text node, so markup in an item's text shows as it's
  // written.
  if (!match) return text;
  const mark = document.createElement('mark');
  mark.textContent = text;
  return mark;
}

type ItemText = { readonly segments: readonly MatchSegment[]; readonly matched: boolean };

/**
 * Without a mode the query isn't asked for and no range is found, so `matched` is false and the
 * text goes on unmarked.
 */
function matchIn(text = '', { internal }: ItemTextOwner): ItemText {
  const mode = internal.matchMode();
  const ranges = mode ? matchRanges(text, internal.matchQuery(), mode) : [];
  return { segments: matchSegments(text, ranges), matched: ranges.length > 0 };
}
