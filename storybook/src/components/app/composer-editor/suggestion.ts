import type { Reference } from '#common/texts/references.ts';
import type { TypedTrigger } from '#storybook/src/lib/link-typed.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** One row of what is suggested while somebody writes. */
export type ComposerSuggestion = {
  /** Unique within its menu. */
  key: string;
  /** Without the character that calls for suggestions. */
  label: string;
  hint?: string;
  member?: MemberLook;
  reference?: Reference;
  emoji?: string;
  /** Written instead of the label. */
  insert?: string;
};

export type ComposerTrigger = Omit<TypedTrigger, 'search'> & {
  search: (query: string) => ComposerSuggestion[];
  /** What has to come before anything is found; nothing once it is there. */
  load?: () => Promise<unknown> | undefined;
  /** Where it counts: behind a blank, or only at the start of the text. */
  boundary?: 'word' | 'start';
};
