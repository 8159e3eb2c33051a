import type { CodeColours } from '#storybook/src/lib/code-colours/colour-code.ts';

/** Longer ones stay plain. */
const MAX_LENGTH = 204_800;

/** The time grows with the square of a word's length, and a file can be one word. */
const MAX_MS = 8_000;

/**
 * Finds the colours of a file's text beside the page, which goes on meanwhile. The release ends it.
 */
export function findColours(
  path: string,
  text: string,
  onFound: (colours: CodeColours) => void,
): () => void {
  if (!text || text.length > MAX_LENGTH) return () => {};
  const worker = new Worker(new URL('./colour-worker.ts', import.meta.url), { type: 'module' });
  const stop = () => {
    clearTimeout(timer);
    worker.terminate();
  };
  const timer = setTimeout(stop, MAX_MS);
  worker.onmessage = ({ data }: MessageEvent<CodeColours | undefined>) => {
    stop();
    if (data) onFound(data);
  };
  worker.onerror = stop;
  worker.postMessage({ path, text });
  return stop;
}
