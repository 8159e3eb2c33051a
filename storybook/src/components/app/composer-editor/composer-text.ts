/**
 * The text of a composer and the value that shows it.
 *
 * The text belongs to the owner, who gives it back a moment after each letter. What comes back is told
 * from a text that somebody else put there: only that one replaces what the person wrote.
 */

import { referenceCodec } from '#common/texts/references.ts';
import type { NewToken } from '#common/texts/token.ts';
import type { ComposerTrigger } from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { linkTyped } from '#storybook/src/lib/link-typed.ts';
import {
  normalizeValue,
  type Segments,
  type TokenInputValue,
  tokensOf,
  toText as writeText,
} from '#weftkit/core/components/token-input/token-input-model.ts';

type ComposerText = {
  readonly text: string;
  readonly value: TokenInputValue;
  /** It came from elsewhere, and the person hasn't typed since. */
  readonly outside: boolean;
  /** What the owner gave last. */
  readonly given: string;
  /** What the owner was told and hasn't given back yet. */
  readonly told: readonly string[];
};

/** Owners that give nothing back are no reason to remember everything. */
const TOLD_KEPT = 50;

/** Chips outlive most edits, and a long text is written for every letter. */
const links = new WeakMap<NewToken, string>();

function formatOnce(token: NewToken) {
  const link = links.get(token) ?? referenceCodec.format(token);
  links.set(token, link);
  return link;
}

/** The text of a value, with a link for each reference. */
export const toText = (value: Segments) =>
  writeText(value, { ...referenceCodec, format: formatOnce });

export const fromOutside = (text: string): ComposerText => ({
  text,
  value: normalizeValue(referenceCodec.parse(text)),
  outside: true,
  given: text,
  told: [],
});

/** Takes over what the owner gives. The same object if that's nothing new. */
export function follow(current: ComposerText, given: string): ComposerText {
  if (given === current.given) return current;
  const echo = current.told.indexOf(given);
  if (echo >= 0) return { ...current, given, told: current.told.slice(echo + 1) };
  return given === current.text ? { ...current, given } : fromOutside(given);
}

/** Makes the names in a text from elsewhere references, once those that it names are known. */
export function linkNames(
  current: ComposerText,
  triggers: readonly ComposerTrigger[],
): ComposerText {
  if (!current.outside) return current;
  const value = normalizeValue(linkTyped(current.value, [...triggers]));
  if (tokensOf(value).length === tokensOf(current.value).length) return current;
  return { ...current, value, text: toText(value) };
}

export const written = (
  current: ComposerText,
  { text, value, typed }: { text: string; value: TokenInputValue; typed: boolean },
): ComposerText => ({
  ...current,
  text,
  value,
  outside: current.outside && !typed,
  told: [...current.told, text].slice(-TOLD_KEPT),
});
