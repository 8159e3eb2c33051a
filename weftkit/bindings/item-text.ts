/** The text of an item in a list that can be searched, with what answers the search marked in it. */
import type { ElementProps } from '#weftkit/bindings/handle.ts';
import { markSegments, textToMark } from '#weftkit/bindings/mark-segments.ts';
import { useAround, useHandle } from '#weftkit/bindings/scope.tsx';
import { usePartElement } from '#weftkit/bindings/use-part.tsx';
import type { Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import type { MatchSegment } from '#weftkit/core/foundation/text/match.ts';

type TextState = { readonly segments: readonly MatchSegment[]; readonly matched: boolean };

export type ItemTextProps = ElementProps<'span', TextState>;

const markText = ({ segments }: TextState) => markSegments(segments);

/** `names` are those of the components, for whoever puts the text elsewhere. */
export function useItemText(
  primitive: object,
  names: { readonly item: string; readonly text: string },
  { children, ...props }: ItemTextProps,
) {
  const handle = useHandle(primitive as Primitive);
  const item = useAround(primitive, 'item');
  if (!item) throw new Error(`${names.text} must be used inside ${names.item}.`);
  const id = String(item.value);
  const label = typeof item.label === 'string' ? item.label : id;
  const isOwn = typeof children === 'function';
  const author = { ...props, children: isOwn ? children : markText };
  const text = textToMark(isOwn ? undefined : children, label);
  return usePartElement(handle, 'item-text', { id, text }, author, 'span');
}
