/** The one way into apps: their files, and nothing else of the backend. */
import type { IncomingMessage } from 'node:http';
import { posix } from 'node:path';
import { appOfHost } from '#backend/local/apps/addresses.ts';
import { answerWindow, leadToWindow } from '#backend/local/apps/window-page.ts';
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import { bytesOf, filesOf } from '#backend/local/computer/files.ts';
import { type Copied, copyAt } from '#backend/local/github/copies.ts';
import { guard } from '#backend/local/published-apps/guests.ts';
import {
  type AppFiles,
  filesOfPublished,
  publishedAt,
} from '#backend/local/published-apps/published.ts';
import { countVisit } from '#backend/local/published-apps/visits.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { type Answer, NO_PAGE } from '#backend/local/web/answer.ts';

/** Bots write these pages, and may have been talked into it: they reach nothing but their own files. */
const POLICY = [
  "default-src 'self' 'unsafe-inline' 'unsafe-eval' data: blob:",
  "form-action 'self'",
  "base-uri 'self'",
  'sandbox allow-scripts allow-forms allow-same-origin',
].join('; ');

const TYPES: Record<string, string> = {
  css: 'text/css; charset=utf-8',
  csv: 'text/csv; charset=utf-8',
  gif: 'image/gif',
  htm: 'text/html; charset=utf-8',
  html: 'text/html; charset=utf-8',
  ico: 'image/x-icon',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  js: 'text/javascript; charset=utf-8',
  json: 'application/json',
  mjs: 'text/javascript; charset=utf-8',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
  pdf: 'application/pdf',
  png: 'image/png',
  svg: 'image/svg+xml',
  txt: 'text/plain; charset=utf-8',
  wasm: 'application/wasm',
  wav: 'audio/wav',
  webp: 'image/webp',
  woff2: 'font/woff2',
};

const NOTHING: Answer = {
  status: 404,
  headers: { 'content-type': 'text/plain', 'content-security-policy': POLICY },
  body: 'There is nothing here.',
};

/** Answers requests to the hosts of apps; nothing for those to the backend itself. */
export async function answerApp(
  backend: Backend,
  request: IncomingMessage,
): Promise<Answer | undefined> {
  const { host = '', cookie } = request.headers;
  const page = answerWindow(backend, host, request.url);
  if (page) return page;
  const id = appOfHost(host);
  const published = publishedAt(backend.tables, host);
  if (id === undefined && !published) return;
  if (request.method !== 'GET') return { status: 405, headers: { allow: 'GET', ...NO_PAGE } };
  // It would answer the next load itself, with a page that no policy holds.
  if (request.headers['service-worker']) return NOTHING;
  if (id !== undefined && !published && request.headers['sec-fetch-dest'] === 'document') {
    return leadToWindow(backend, id, request.url);
  }
  const path = pathOf(request.url);
  if (!published) return answerFile(await servedFiles(backend, id ?? '', path), path);
  const denied = guard(backend, published, { host, path, cookie });
  if (denied) return denied;
  const served = await servedFiles(backend, published.app_id, path);
  const answer = answerFile(served ?? filesOfPublished(backend.tables, published), path);
  if (answer.headers?.['content-type'] === TYPES.html) countVisit(backend, published.bot_id);
  return answer;
}

async function servedFiles(backend: Backend, id: string, path: string) {
  const app = backend.tables.apps.get(id);
  const bot = backend.tables.bots.get(app?.bot_id ?? '');
  if (!app || !bot) return;
  const copied = await copyAt({ backend, bot, placeId: app.place_id }, app.folder);
  if (copied) return copiedFiles(copied, app.folder, path);
  const people = audienceOf(backend.tables, app.place_id);
  return { folder: app.folder, files: filesOf(backend.tables, app.bot_id, people) };
}

/** Of a repository, no more than is asked for. */
async function copiedFiles(
  { copy }: Copied,
  folder: string,
  path: string,
): Promise<AppFiles | undefined> {
  const paths = [path, `${path}/index.html`].map((name) => posix.normalize(folder + name));
  if (path.endsWith('/')) paths.push(`${folder}${path}index.html`);
  const found = await copy.objects.read(
    paths.map((name) => `${copy.row.files}:${name.slice(copy.folder.length + 1)}`),
  );
  const files = new Map(
    paths.flatMap((name, index) => {
      const file = found[index];
      if (file?.type !== 'blob') return [];
      const content = file.bytes.toString('base64');
      return [[name, { path: name, encoding: 'base64' as const, content }]];
    }),
  );
  return { folder, files };
}

function answerFile(found: AppFiles | undefined, path: string): Answer {
  if (!found) return NOTHING;
  const { folder, files } = found;
  const file = files.get(folder + (path.endsWith('/') ? `${path}index.html` : path));
  if (!file) {
    // Its page names what lies beside it, and so has to be asked for as a folder.
    const isFolder = files.has(`${folder}${path}/index.html`);
    const location = `${encodeURIComponent(posix.basename(path))}/`;
    return isFolder ? { status: 302, headers: { location } } : NOTHING;
  }
  return {
    status: 200,
    headers: {
      'content-type': TYPES[posix.extname(file.path).slice(1).toLowerCase()] ?? 'text/plain',
      'content-security-policy': POLICY,
      'x-content-type-options': 'nosniff',
      'referrer-policy': 'no-referrer',
      // The bot may be changing it at this moment.
      'cache-control': 'no-cache',
    },
    body: bytesOf(file),
  };
}

function pathOf(url = '/'): string {
  const [asked = '/'] = url.split('?');
  try {
    return posix.normalize(decodeURIComponent(asked));
  } catch {
    // A % that begins no character. No file has that name.
    return '/%';
  }
}
