/*
 * Types for the plugin that serves page tests from one shared build, whose files `buildOnly` must
 * name before the first is loaded.
 */
import type { Plugin } from 'vite';

export function builtTests(): { plugin: Plugin; buildOnly(files: string[]): void };
