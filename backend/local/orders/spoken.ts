import { plainNames } from '#common/texts/references.ts';

/** A line as it is heard: with names in place of links, and one kind of apostrophe. */
export const spoken = (text: string): string => plainNames(text).replace(/[’‘`]/g, "'").trim();
