import { createTurns } from '#common/turns.ts';

/** Many at once would fill the memory. */
const inTurn = createTurns();

/** Makes a picture smaller beside the page, which goes on meanwhile. Nothing for one that can't be drawn. */
export const shrinkPicture = (
  picture: Blob,
  width: number,
  signal?: AbortSignal,
): Promise<Blob | undefined> =>
  inTurn(async () => {
    if (signal?.aborted) return;
    const worker = new Worker(new URL('./shrink-worker.ts', import.meta.url), { type: 'module' });
    try {
      return await new Promise<Blob | undefined>((resolve) => {
        worker.onmessage = ({ data }: MessageEvent<Blob | undefined>) => resolve(data);
        worker.onerror = () => resolve(undefined);
        signal?.addEventListener('abort', () => resolve(undefined));
        worker.postMessage({ picture, width });
      });
    } finally {
      worker.terminate();
    }
  });
