/*
 * Types for the build plugin that drops the SVG table from emoji `.woff` files.
 */
import type { Plugin } from 'vite';

export function emojiFont(): Plugin;
