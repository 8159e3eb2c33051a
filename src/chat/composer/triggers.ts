/** What the composer suggests behind each sign. */

import { plainLetters } from '#common/search/plain-letters.ts';
import { REFERENCE_KINDS } from '#common/texts/references.ts';
import { commandsFor } from '#src/chat/composer/commands.ts';
import { connectorsFor } from '#src/chat/composer/connector-commands.ts';
import type {
  ComposerSuggestion,
  ComposerTrigger,
} from '#storybook/src/components/app/composer-editor/suggestion.ts';
import type { ReferenceLookups } from '#storybook/src/components/app/reference-chip/references-context.ts';
import { emojiData, loadEmojiData } from '#storybook/src/lib/emoji/emoji-data.ts';
import { customHits, searchEmoji } from '#storybook/src/lib/emoji/search-emoji.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { CustomEmoji } from '#storybook/src/lib/message-text/custom-emoji.ts';

/**
 * The length to which lists of people and emoji are cut. Commands and references aren't cut by it
 * here.
 */
const MOST = 8;

type Sources = {
  mentionables: readonly MemberLook[];
  emoji: readonly CustomEmoji[];
  references: ReferenceLookups;
  connectors: Parameters<typeof connectorsFor>[1];
};

export const composerTriggers = ({
  mentionables,
  emoji,
  references,
  connectors,
}: Sources): readonly ComposerTrigger[] => [
  { char: '@', search: (query) => people(query, mentionables) },
  {
    char: '#',
    // The lookups may come without a search, which gives an empty list. The kind is part of the
    // key, so that equal ids of two kinds don't clash.
    search: (query) =>
      (references.search?.(query, '#') ?? []).map((reference) => ({
        key: `${reference.kind}:${reference.id}`,
        label: reference.label,
        hint: REFERENCE_KINDS[reference.kind].noun,
        reference,
      })),
  },
  {
    char: ':',
    minQuery: 2,
    search: (query) => emojiFor(query, emoji),
    // Returns undefined when the data is there already, so it isn't loaded again.
    load: () => (emojiData() ? undefined : loadEmojiData()),
  },
  {
    char: '/',
    boundary: 'start',
    // The query comes without its sign, while the lookups expect it: `po` is looked up as `/po`.
    search: (query) => [
      ...commandsFor(`/${query}`).map(({ usage, hint, insert }) => ({
        key: usage,
        label: usage,
        hint,
        insert,
      })),
      ...connectorsFor(`/${query}`, connectors),
    ],
  },
];

/** Everybody who is there now, by one word. */
const HERE: ComposerSuggestion = {
  key: '@here',
  label: 'here',
  hint: 'People online now',
  insert: '@here ',
};

export function people(query: string, mentionables: readonly MemberLook[]): ComposerSuggestion[] {
  const wanted = plainLetters(query);
  const isWanted = (name: string | undefined) => !!name && plainLetters(name).startsWith(wanted);
  const named = mentionables.filter(({ name }) => isWanted(name));
  // Whoever fits by name is left out here, or they would be listed twice.
  const others = mentionables.filter(({ name, alias }) => !isWanted(name) && isWanted(alias));
  const found = [...named, ...others].slice(0, MOST);
  return [...(isWanted(HERE.label) ? [HERE] : []), ...found.map(suggestionOf)].slice(0, MOST);
}

function suggestionOf(member: MemberLook): ComposerSuggestion {
  const { name, alias, bot } = member;
  // A bot is referred to by its seed, a person by their id. Without either, the name is inserted
  // as mere words.
  const id = bot ? member.seed : member.id;
  // The text keeps the account's name, which is nobody else's.
  const hint = bot ? 'Bot' : alias;
  const look = { key: `@${name}`, label: name, member, ...(hint && { hint }) };
  if (id === undefined) return { ...look, insert: `@${name} ` };
  return { ...look, reference: { kind: bot ? 'bot' : 'person', id, label: name } };
}

export function emojiFor(query: string, own: readonly CustomEmoji[]): ComposerSuggestion[] {
  // Labels take the form of a shortcode: `Red Heart` becomes `:red_heart:`.
  const standard = searchEmoji(query, MOST).map(({ emoji, label }) => ({
    emoji,
    label: `:${label.toLowerCase().replace(/\s+/g, '_')}:`,
  }));
  const custom = customHits(own, query).map(({ emoji }) => ({ emoji, label: emoji }));
  // Custom emoji stand first, so the standard ones are what the cut drops first.
  return [...custom, ...standard]
    .slice(0, MOST)
    .map((found) => ({ ...found, key: found.emoji, insert: `${found.emoji} ` }));
}
