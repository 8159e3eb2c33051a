/** Draws what the features have brought to a region. */
import { type ComponentType, createElement, type ReactNode } from 'react';
import { entriesOf } from '#src/workspace/features.ts';
import type { EntryOf, RegionName } from '#src/workspace/regions.ts';

type PropsOf<Region extends RegionName> =
  EntryOf<Region> extends ComponentType<infer Props> ? Props : never;

type EntriesProps = {
  [Region in RegionName]: PropsOf<Region> & { of: Region };
}[RegionName];

/** All of a region's entries, in its order, with the same props. */
export const Entries = ({ of, ...props }: EntriesProps) =>
  entriesOf(of).map(({ name, entry }) =>
    createElement(entry as ComponentType, { key: name, ...props }),
  );

type WrappingRegion = 'contexts' | 'mainPane';

/** A region's entries around the children, the first of them outermost. */
export function Around({ of, children }: { of: WrappingRegion; children: ReactNode }) {
  return entriesOf(of).reduceRight<ReactNode>(
    (inner, { entry }) => createElement(entry, null, inner),
    children,
  );
}
