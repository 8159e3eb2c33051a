/*
 * Runs colourCode beside the page and posts back what it returns.
 */
import { colourCode } from '#storybook/src/lib/code-colours/colour-code.ts';

addEventListener(
  'message',
  ({ data: { path, text } }: MessageEvent<{ path: string; text: string }>) =>
    postMessage(colourCode(path, text)),
);
