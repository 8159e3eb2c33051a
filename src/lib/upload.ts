import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { backendUrl } from '#src/lib/backend/link.ts';

const stored = z.object({ key: z.string().min(1) });
const refused = z.object({ error: z.string().min(1) });

/**
 * Stores a file and gives "<key>/<file name>", under which it reads back below "/api/uploads/".
 *
 * `onProgress` gets the part that is sent, from 0 to 1.
 */
export function upload(
  file: File,
  onProgress?: (part: number) => void,
  signal?: AbortSignal,
): Promise<string> {
  return new Promise((resolve, reject) => {
    // Only this kind of request tells how much has been sent.
    const request = new XMLHttpRequest();
    const fail = (message: string) => reject(new Error(message));
    const cancel = () => request.abort();

    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) onProgress?.(loaded / total);
    };
    request.onload = () => {
      const { status, responseText } = request;
      const key = status < 300 ? readJson(stored, responseText)?.key : undefined;
      if (key) resolve(`${key}/${file.name}`);
      else if (status === 413) fail('Files can be up to 25 MB');
      else if (status === 429) {
        const reason = readJson(refused, responseText)?.error;
        fail(reason ?? 'Too many uploads. Wait a minute, then try again.');
      } else fail('Upload failed');
    };
    request.onerror = () => fail('Upload failed');
    request.onabort = () => fail('Cancelled');
    request.onloadend = () => signal?.removeEventListener('abort', cancel);

    if (signal?.aborted) return fail('Cancelled');
    signal?.addEventListener('abort', cancel);
    request.open('POST', backendUrl(`/api/uploads?name=${encodeURIComponent(file.name)}`));
    request.setRequestHeader('content-type', file.type || 'application/octet-stream');
    request.send(file);
  });
}
