import { notFound, Refusal, signedOut } from '#backend/local/shared/refusal.ts';
import { seesUpload, storeUpload } from '#backend/local/shared/uploads.ts';
import { json, NO_PAGE, readBody } from '#backend/local/web/answer.ts';
import type { Route } from '#backend/local/web/route.ts';
import { fileName } from '#backend/procedures/inputs.ts';
import { isLight } from '#common/picture-size.ts';

const MAX_BYTES = 25 * 1024 * 1024;
const INLINE_TYPES = /^image\/(png|jpeg|gif|webp|avif)$/;

/** Files come as the raw body of a POST, and are read back at "/api/uploads/<key>/<name>". */
export const uploadRoutes: Route[] = [
  {
    method: 'POST',
    path: '/api/uploads',
    async run({ backend, me, request, url }) {
      if (!me) throw signedOut();
      const { data: name } = fileName.safeParse(url.searchParams.get('name'));
      if (!name)
        throw new Refusal(400, 'BAD_REQUEST', 'A file needs a name of at most 255 letters.');
      const upload = await storeUpload(backend, {
        name,
        type: request.headers['content-type'] ?? 'application/octet-stream',
        owner_id: me._id,
        bytes: await readBody(request, MAX_BYTES),
      });
      try {
        backend.tables.uploads.set(upload.key, upload);
      } catch (failure) {
        await backend.files.remove(upload.key);
        throw failure;
      }
      return json({ key: upload.key });
    },
  },
  {
    method: 'GET',
    path: '/api/uploads/',
    async run({ backend, me, rest, request }) {
      if (!me) throw signedOut();
      const upload = backend.tables.uploads.get(rest.split('/')[0] ?? '');
      if (!upload || !seesUpload({ ...backend, me }, upload)) throw notFound('file');
      const isPicture = INLINE_TYPES.test(upload.type);
      const body = await backend.files.read(upload.key);
      // Whoever fetches it may save it, or make it smaller first.
      const isDrawn = request.headers['sec-fetch-dest'] === 'image';
      // A drawing of lines and filters may take any time, and none is shown anywhere.
      const isVector = /^image\/svg/i.test(upload.type);
      if (isDrawn && body && (isVector || !isLight(body))) {
        throw new Refusal(413, 'TOO_BIG', 'This picture is too large to be drawn as it is.');
      }
      return {
        status: 200,
        headers: {
          'content-type': upload.type,
          'cache-control': 'private, max-age=31536000, immutable',
          vary: 'origin, sec-fetch-dest',
          // Whatever people upload, it never runs as a page of ours.
          'content-disposition': isPicture ? 'inline' : 'attachment',
          ...NO_PAGE,
          'x-content-type-options': 'nosniff',
        },
        body,
      };
    },
  },
];
