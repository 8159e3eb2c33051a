import { createContext } from 'react';
import type { Reference } from '#common/texts/references.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

/** What a reference leads to, as it is now. */
export type ReferenceDetails = {
  label: string;
  /** It is gone, or can't be seen by this person. */
  missing?: boolean | undefined;
  member?: MemberLook | undefined;
  mark?: Mark | null | undefined;
};

/** What the screen around a text knows of the things that it refers to. */
export type ReferenceLookups = {
  /** Those that match what was typed after a trigger character, best first. */
  search?: ((query: string, char: string) => Reference[]) | undefined;
  resolve?: ((reference: Reference) => ReferenceDetails | undefined) | undefined;
  open?: ((reference: Reference) => void) | undefined;
};

export const References = createContext<ReferenceLookups>({});
