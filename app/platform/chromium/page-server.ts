/**
 * Serves the app's pages to this machine's own Chromium, which knows them under one lasting origin
 * whatever the port is.
 */
import { readFile } from 'node:fs/promises';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, isAbsolute, join, relative, resolve } from 'node:path';

export const PAGE_HOST = 'plenora.localhost';
export const PAGE_ORIGIN = `http://${PAGE_HOST}`;

/**
 * Where a new window starts, each at a number of its own. Nothing answers there: the window stays
 * empty until the shell knows it, has put its bridge into it and sends it to its page.
 */
const OPENING = '/opening/';
export const openingAddress = (number: number) => PAGE_ORIGIN + OPENING + number;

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

export type PageServer = ReturnType<typeof createPageServer>;

export function createPageServer() {
  let site: { folder: string; headers: Record<string, string> } | undefined;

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
    if (!address.startsWith(OPENING)) answer(address, response);
  });

  return {
    /** Gives the port. */
    async listen() {
      await new Promise<void>((resolve, reject) => {
        server.once('error', reject);
        server.listen(0, '127.0.0.1', resolve);
      });
      return (server.address() as AddressInfo).port;
    },

    serve(folder: string, headers: Record<string, string>) {
      site = { folder, headers };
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
