/*
 * Makes the separator primitive available to React as a `div`.
 */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { separator } from '#weftkit/core/components/separator/separator.ts';

export const { Root: Separator } = createParts(separator, { root: 'div' });
