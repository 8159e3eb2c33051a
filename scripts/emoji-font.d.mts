import type { Plugin } from 'vite';

export function withoutSvg(font: Buffer): Buffer;
export function emojiFont(): Plugin;
