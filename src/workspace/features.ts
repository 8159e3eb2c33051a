/** What the features have brought, region by region. */
import { type ComponentType, createElement, type ReactNode } from 'react';
import {
  type EntryOf,
  type Feature,
  type NameIn,
  type Offers,
  type RegionName,
  type Replacement,
  regions,
} from '#src/workspace/regions.ts';

type Filled<Region extends RegionName> = readonly {
  name: NameIn<Region>;
  entry: EntryOf<Region>;
}[];

let features: readonly Feature[] = [];
const filled = new Map<RegionName, Filled<RegionName>>();

/** Called once, before the client is drawn. */
export function setFeatures(next: readonly Feature[]) {
  features = next;
  filled.clear();
}

/** The entries of a region in its order; the same list each time. */
export function entriesOf<Region extends RegionName>(region: Region): Filled<Region> {
  const known = filled.get(region);
  if (known) return known as Filled<Region>;

  const names: readonly string[] = regions[region];
  const entries = names.flatMap((name) => {
    const brought = features.flatMap((feature) => {
      const entry = (feature[region] as Record<string, unknown> | undefined)?.[name];
      return entry ? [entry] : [];
    });
    if (brought.length > 1) throw new Error(`Two features fill "${name}" of "${region}"`);
    return brought.map((entry) => ({ name, entry }));
  });
  filled.set(region, entries as unknown as Filled<RegionName>);
  return entries as unknown as Filled<Region>;
}

export function entryOf<Region extends RegionName>(region: Region, name: NameIn<Region>) {
  return entriesOf(region).find((each) => each.name === name)?.entry;
}

/** What a feature does for others, if one is there that does. */
export function offer<Name extends keyof Offers>(name: Name): Offers[Name] | undefined {
  return features.find(({ offers }) => offers?.[name])?.offers?.[name] as Offers[Name] | undefined;
}

type PropsOf<Region extends RegionName> =
  EntryOf<Region> extends ComponentType<infer Props> ? Props : never;

type ReplacedRegion = {
  [Region in RegionName]: [PropsOf<Region>] extends [{ otherwise: ReactNode }]
    ? [PropsOf<Region>] extends [never]
      ? never
      : Region
    : never;
}[RegionName];

/**
 * Each entry around those that follow it, and `last` where none of them shows anything. All of them
 * are given the same.
 */
export function replaced<Region extends ReplacedRegion>(
  region: Region,
  last: ReactNode,
  given?: Omit<PropsOf<Region>, 'otherwise'>,
): ReactNode {
  return entriesOf(region).reduceRight<ReactNode>(
    (otherwise, { entry }) => createElement(entry as Replacement, { ...given, otherwise }),
    last,
  );
}
