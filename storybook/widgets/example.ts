import type { ComponentType } from 'react';

/** What one file of `examples` shows: each widget or state under its name. */
export type Examples = Readonly<Record<string, ComponentType>>;

const files = import.meta.glob<Examples>('./examples/*.tsx', { eager: true, import: 'examples' });

/** All of them, in the order of their files. */
export const allExamples: readonly (readonly [name: string, Example: ComponentType])[] =
  Object.values(files).flatMap((examples) => Object.entries(examples));
