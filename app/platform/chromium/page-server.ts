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
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

export type PageServer = ReturnType<typeof createPageServer>;

export function createPageServer() {
  /** The first addresses of new windows, each with the answer that it waits for. */
  const openings = new Map<string, ServerResponse | undefined>();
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
    if (openings.has(address)) openings.set(address, response);
    else answer(address, response);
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

    /**
     * An address for a new window. It gets no answer until the shell knows the window and has put
     * its bridge there; Chromium makes everything else ready meanwhile.
     */
    createOpening() {
      // Any program of this machine may ask here, and none is to get there before the window.
      const path = `/opening/${crypto.randomUUID()}`;
      openings.set(path, undefined);
      return {
        address: PAGE_ORIGIN + path,
        /** Sends the window on to its page; false when it hasn't asked yet. */
        lead(url: string) {
          const response = openings.get(path);
          if (!response || response.destroyed) return false;
          openings.delete(path);
          response.writeHead(302, { location: url, 'cache-control': 'no-store' }).end();
          return true;
        },
      };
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
