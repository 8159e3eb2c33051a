/** How a server's channels stand in its list: by kind, then by the categories that people made. */
import type { ChannelRecord } from '#backend/records/channel.ts';

type Grouped = Pick<
  ChannelRecord,
  '_id' | 'type' | 'category' | 'bot_project' | 'bot_archived' | 'bot_cards'
>;

export type ChannelGroup<Channel extends Grouped = Grouped> = {
  key: string;
  label: string;
  /** Under which the group is remembered as folded. */
  foldId: string;
  /** The name of a category that people made. */
  category?: string;
  items: Channel[];
};

export function channelGroups<Channel extends Grouped>(
  channels: readonly Channel[],
): ChannelGroup<Channel>[] {
  const listed = channels.filter((channel) => !channel.bot_cards && !channel.bot_archived);
  const loose = listed.filter(({ category }) => !category);
  const categories = new Set(listed.map(({ category }) => category).filter(Boolean));

  const kind = (key: string, label: string, items: Channel[]) => ({
    key,
    label,
    foldId: `#${key}`,
    items,
  });
  return [
    kind(
      'project',
      'Projects',
      loose.filter((channel) => channel.bot_project),
    ),
    kind(
      'text',
      'Text channels',
      loose.filter(({ bot_project, type }) => !bot_project && type !== 'voice'),
    ),
    kind(
      'voice',
      'Voice channels',
      loose.filter(({ bot_project, type }) => !bot_project && type === 'voice'),
    ),
    ...[...categories].map((category) => ({
      key: `category:${category}`,
      label: category,
      foldId: foldIdOf(category),
      category,
      items: listed.filter((channel) => channel.category === category),
    })),
    kind(
      'archived',
      'Archived projects',
      channels.filter((channel) => channel.bot_archived && !channel.bot_cards),
    ),
  ];
}

/** The name itself, unless it could be mistaken for one of the groups by kind. */
const foldIdOf = (category: string) =>
  category.startsWith('#') ? `category:${category}` : category;

/** The order in which the keyboard steps through them. */
export const listOrder = (channels: readonly Grouped[]): string[] =>
  channelGroups(channels).flatMap(idsOf);

const idsOf = ({ items }: ChannelGroup) => items.map(({ _id }) => _id);

/** The order of all channels once those of one group stand in a new one. */
export function orderRows(channels: readonly Grouped[], rows: readonly string[]): string[] {
  const all = listOrder(channels);
  const moved = new Set(rows);
  // Whoever isn't there any more takes nobody's place.
  const next = rows.filter((id) => all.includes(id)).values();
  return all.map((id) => (moved.has(id) ? (next.next().value ?? id) : id));
}

/** The order of all channels once the categories stand in a new one. */
export function orderCategories(
  channels: readonly Grouped[],
  categories: readonly string[],
): string[] {
  const groups = channelGroups(channels);
  const byKind = groups.filter(({ category }) => category === undefined);
  const named = groups.filter(({ category }) => category !== undefined);
  const place = (group: ChannelGroup) => {
    const index = categories.indexOf(group.category ?? '');
    return index < 0 ? categories.length : index;
  };
  return [...byKind, ...named.toSorted((a, b) => place(a) - place(b))].flatMap(idsOf);
}

/** One place earlier or later; nothing at the end of the list. */
export function moved<Item>(items: readonly Item[], item: Item, by: -1 | 1): Item[] | undefined {
  const from = items.indexOf(item);
  const to = from + by;
  if (from < 0 || to < 0 || to >= items.length) return;
  return items.toSpliced(from, 1).toSpliced(to, 0, item);
}
