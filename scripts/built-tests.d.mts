import type { Plugin } from 'vite';

export function builtTests(): Plugin;
