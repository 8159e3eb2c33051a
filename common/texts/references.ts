/**
 * References to people, channels and other things, in the one form in which texts carry them: a
 * markdown link such as `[@Ada](person:u42)`.
 */
import { replaceMatches } from '#common/texts/replace-matches.ts';
import type { NewToken } from '#common/texts/token.ts';

export type Reference = {
  kind: ReferenceKind;
  id: string;
  /** The name shown, without its kind's sigil. */
  label: string;
};

/** Every kind with the sigil before its names and the word for one of it. */
export const REFERENCE_KINDS = {
  person: { sigil: '@', noun: 'person' },
  bot: { sigil: '@', noun: 'bot' },
  channel: { sigil: '#', noun: 'channel' },
  chat: { sigil: '', noun: 'chat' },
  thread: { sigil: '', noun: 'thread' },
  card: { sigil: '', noun: 'card' },
  project: { sigil: '', noun: 'project' },
  tag: { sigil: '#', noun: 'tag' },
  file: { sigil: '', noun: 'file' },
  code: { sigil: '', noun: 'code' },
  app: { sigil: '', noun: 'app' },
};

export type ReferenceKind = keyof typeof REFERENCE_KINDS;

const HREF = /^([a-z]+):([A-Za-z0-9%._~!*'-]{1,512})$/;
const LINK = /\[((?:\\.|[^\\[\]\n]){1,200})\]\(([a-z]+:[A-Za-z0-9%._~!*'-]{1,512})\)/g;

/** What `LINK` can read back, the sigil included. */
const MAX_LABEL = 200;

export function isReferenceKind(kind: string): kind is ReferenceKind {
  return Object.hasOwn(REFERENCE_KINDS, kind);
}

export function sigilOf(kind: string): string {
  return isReferenceKind(kind) ? REFERENCE_KINDS[kind].sigil : '';
}

export function referenceHref({ kind, id }: Reference): string {
  const encoded = encodeURIComponent(id).replaceAll('(', '%28').replaceAll(')', '%29');
  return `${kind}:${encoded}`;
}

export function referenceFromHref(href?: string, label = ''): Reference | undefined {
  const [, kind = '', encoded = ''] = HREF.exec(href ?? '') ?? [];
  if (!isReferenceKind(kind)) return;
  try {
    return { kind, id: decodeURIComponent(encoded), label: bareLabel(kind, label) };
  } catch {
    // No text at all, whatever its percent signs meant: an ordinary link then.
    return;
  }
}

/** An unknown kind, which only a caller from elsewhere can bring, leaves the label alone. */
export function formatReference(reference: Reference): string {
  const { kind, label = '' } = reference;
  if (!isReferenceKind(kind)) return escapeLabel(label);
  const { sigil, noun } = REFERENCE_KINDS[kind];
  const shown = `${sigil}${bareLabel(kind, label).trim() ? bareLabel(kind, label) : noun}`;
  // The cut may not leave half a character behind.
  const readable = shown.slice(0, MAX_LABEL).replace(/[\uD800-\uDBFF]$/, '');
  return `[${escapeLabel(readable)}](${referenceHref(reference)})`;
}

/** The references of a text and the words between them. */
export function parseReferences(text: string): (string | Reference)[] {
  return replaceMatches(text, LINK, ([, label = '', href]) =>
    referenceFromHref(href, unescapeLabel(label)),
  );
}

/** The reference whose link begins right at a position, and where the link ends. */
export function referenceAt(text: string, position: number) {
  const link = new RegExp(LINK.source, 'y');
  link.lastIndex = position;
  const [, label = '', href] = link.exec(text) ?? [];
  const reference = referenceFromHref(href, unescapeLabel(label));
  return reference && { reference, end: link.lastIndex };
}

export function toToken({ kind, id, label }: Reference): NewToken {
  return { type: kind, value: id, label: sigilOf(kind) + bareLabel(kind, label) };
}

export function fromToken({ type, value, label }: NewToken): Reference | undefined {
  if (isReferenceKind(type)) return { kind: type, id: value, label: bareLabel(type, label) };
}

/** How the token input writes its references into a text and reads them back. */
export const referenceCodec = {
  format(token: NewToken): string {
    const reference = fromToken(token);
    return reference ? formatReference(reference) : token.label;
  },

  parse(text: string): (string | NewToken)[] {
    return parseReferences(text).map((piece) =>
      typeof piece === 'string' ? piece : toToken(piece),
    );
  },
};

/**
 * A text for where nothing leads anywhere: "@Ada" stands there in place of the link to her. Where a
 * file or a piece of code lies is something to read, and stays.
 */
export const plainNames = (text: string): string =>
  text.replace(LINK, (written, label: string, href: string) => {
    const reference = referenceFromHref(href, unescapeLabel(label));
    if (!reference || reference.kind === 'file' || reference.kind === 'code') return written;
    return toToken(reference).label;
  });

function bareLabel(kind: ReferenceKind, label: string): string {
  const { sigil } = REFERENCE_KINDS[kind];
  return label.startsWith(sigil) ? label.slice(sigil.length) : label;
}

/** What would be read as a mark; an underscore within a word is none. */
const MARKS = /[\\[\]`*~&<|]|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])/gu;

const unescapeLabel = (label: string) => label.replace(/\\(.)/g, '$1');

function escapeLabel(label: string): string {
  return label.replace(MARKS, '\\$&').replaceAll('\n', ' ');
}
