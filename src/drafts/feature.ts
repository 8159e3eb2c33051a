/*
 * Puts OfferedWords in the background, where its effect does the work.
 */
import { OfferedWords } from '#src/drafts/offered-words.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const drafts: Feature = { background: { drafts: OfferedWords } };
