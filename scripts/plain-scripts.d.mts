/*
 * Types for the build plugin that turns script chunks into ASCII, and for its escaping.
 */
import type { Plugin } from 'vite';

export function escapeLetters(code: string): string;
export function plainScripts(): Plugin;
