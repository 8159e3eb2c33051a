/** Mentions typed by hand, made into the same references that a suggestion would have given. */

import { type Reference, toToken } from '#common/texts/references.ts';
import type { NewToken } from '#common/texts/token.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type TypedSuggestion = {
  /** Without the character that calls for suggestions. */
  label: string;
  reference?: Reference;
  member?: MemberLook;
};

export type TypedTrigger = {
  char: string;
  search: (query: string) => TypedSuggestion[];
  /** The fewest characters that are searched for; 1 if absent. */
  minQuery?: number;
};

type Match = TypedSuggestion & { reference: Reference };

/** One character that ends a typed mention. */
export const TYPED_END = /^[\s.,!?;:)\]]$/;

// Looking behind keeps a long run of dots from being tried again at each of them.
const TRAILING = /(?<![.,!?;:)\]])[.,!?;:)\]]+$/;

/** No name's first word is longer. Reading on would take half a second for a text without blanks. */
const FIRST_WORD = /^\S{1,200}/;

const WORD = /^[\p{L}\p{N}_-]/u;

/** Whether a trigger character at this position begins a mention: "email@ada" has none. */
export function startsMention(text: string, position: number): boolean {
  return position === 0 || /[\s([]/.test(text.charAt(position - 1));
}

/** The longest name that the text behind a trigger character begins with. */
export function matchTyped(rest: string, trigger: TypedTrigger): Match | undefined {
  const [word = ''] = FIRST_WORD.exec(rest) ?? [];
  const query = word.replace(TRAILING, '');
  if (query.length < Math.max(1, trigger.minQuery ?? 1)) return;

  let longest: Match | undefined;
  for (const { reference, ...suggestion } of trigger.search(query)) {
    const { length } = suggestion.label;
    if (!reference || length <= (longest?.label.length ?? 0)) continue;
    const typed = rest.slice(0, length).toLowerCase() === suggestion.label.toLowerCase();
    if (typed && !WORD.test(rest.slice(length))) longest = { ...suggestion, reference };
  }
  return longest;
}

export function tokenFor({ reference, member }: Match): NewToken {
  return { ...toToken(reference), data: { member } };
}

export function linkTyped(
  value: (string | NewToken)[],
  triggers: TypedTrigger[],
): (string | NewToken)[] {
  const searches = triggers.map(searchOnce);
  return value.flatMap((piece) => (typeof piece === 'string' ? linkText(piece, searches) : piece));
}

/** A text may hold the same word a thousand times, and each search goes through all people of a server. */
function searchOnce(trigger: TypedTrigger): TypedTrigger {
  const found = new Map<string, TypedSuggestion[]>();
  return {
    ...trigger,
    search(query) {
      const suggestions = found.get(query) ?? trigger.search(query);
      found.set(query, suggestions);
      return suggestions;
    },
  };
}

function linkText(text: string, triggers: TypedTrigger[]): (string | NewToken)[] {
  const pieces: (string | NewToken)[] = [];
  let linked = 0;
  for (let at = 0; at < text.length; at++) {
    const trigger = triggers.find(({ char }) => char === text[at]);
    if (!trigger || !startsMention(text, at)) continue;
    const match = matchTyped(text.slice(at + 1), trigger);
    if (!match) continue;
    if (at > linked) pieces.push(text.slice(linked, at));
    pieces.push(tokenFor(match));
    linked = at + 1 + match.label.length;
    at = linked - 1;
  }
  if (linked < text.length) pieces.push(text.slice(linked));
  return pieces;
}
