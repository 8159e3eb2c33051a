/*
 * Types for the build plugin that unwraps leading `:is()` selectors in CSS files.
 */
import type { Plugin } from 'vite';

export function unwrapSelectors(css: string | Uint8Array): Uint8Array;
export function plainSelectors(): Plugin;
