/**
 * Serves the app's pages to this machine's own Chromium, which knows them under one lasting origin
 * whatever the port is.
 *
 * A new window first asks for an address of its own, and gets no answer before the shell knows the
 * window and has put its bridge into it. The answer then sends it to its page.
 */
import { readFile } from 'node:fs/promises';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, isAbsolute, join, relative, resolve } from 'node:path';

export const PAGE_HOST = 'plenora.localhost';
export const PAGE_ORIGIN = `http://${PAGE_HOST}`;

const OPENING = '/opening/';

const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

export type PageServer = Awaited<ReturnType<typeof startPageServer>>;

export async function startPageServer() {
  const openings = new Map<string, (response: ServerResponse) => void>();
  let site: { folder: string; headers: Record<string, string> } | undefined;
  let lastOpening = 0;

  async function answer(address: string, response: ServerResponse) {
    const file = site && fileIn(site.folder, address);
    if (!file) return refuse(response);
    const content = await readFile(file).catch(() => undefined);
    if (!content) return refuse(response);
    response
      .writeHead(200, {
        'content-type': TYPES[extname(file)] ?? 'application/octet-stream',
        // The build names these after their contents.
        'cache-control': address.startsWith('/assets/')
          ? 'public, max-age=31536000, immutable'
          : 'no-cache',
        ...site?.headers,
      })
      .end(content);
  }

  const server = createServer((request, response) => {
    const [address = '/'] = (request.url ?? '/').split('?');
    const open = openings.get(address);
    if (open) open(response);
    else answer(address, response);
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(0, '127.0.0.1', resolve);
  });

  return {
    port: (server.address() as AddressInfo).port,

    serve(folder: string, headers: Record<string, string>) {
      site = { folder, headers };
    },

    /** An address that is answered only once `sendTo` says where it leads. */
    createOpening() {
      const path = OPENING + ++lastOpening;
      let waiting: ServerResponse | undefined;
      let target: string | undefined;

      function lead() {
        if (!waiting || !target) return;
        openings.delete(path);
        waiting.writeHead(302, { location: target }).end();
      }
      openings.set(path, (response) => {
        waiting = response;
        lead();
      });

      return {
        address: PAGE_ORIGIN + path,
        sendTo(url: string) {
          target = url;
          lead();
        },
      };
    },

    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

const refuse = (response: ServerResponse) => {
  response.writeHead(404).end('Not found');
};

/** Nothing for an address that leads out of the folder, or that no file can have. */
function fileIn(folder: string, address: string) {
  try {
    const file = resolve(join(folder, decodeURIComponent(address)));
    const inside = relative(folder, file);
    return inside.startsWith('..') || isAbsolute(inside) ? undefined : file;
  } catch {
    // No valid percent encoding.
  }
}
