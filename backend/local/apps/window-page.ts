/** A page around an app that somebody opened in their browser: by itself it could lead them anywhere. */
import { appUrl } from '#backend/local/apps/addresses.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { type Answer, escapeHtml } from '#backend/local/web/answer.ts';

// The site is that of the apps, so that what people entered there is the same. The origin isn't.
const HOST = /^([a-z0-9]+)\.window\.apps\.localhost(?::\d+)?$/;

/** Sends on whoever comes without a frame. */
export function leadToWindow(backend: Pick<Backend, 'address'>, id: string, path = '/'): Answer {
  const { port } = new URL(backend.address());
  return {
    status: 302,
    headers: { location: `http://${id}.window.apps.localhost:${port}${path}` },
  };
}

/** Nothing where the host isn't that of such a page. */
export function answerWindow(backend: Backend, host = '', path = '/'): Answer | undefined {
  const id = HOST.exec(host)?.[1];
  if (id === undefined) return;
  const app = appUrl(backend, id);
  const title = escapeHtml(backend.tables.apps.get(id)?.title ?? 'App');
  const policy = [
    "default-src 'none'",
    "style-src 'unsafe-inline'",
    `frame-src ${app}`,
    "frame-ancestors 'none'",
  ];
  return {
    status: 200,
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy': policy.join('; '),
      'referrer-policy': 'no-referrer',
    },
    body: `<!doctype html><title>${title}</title>
<style>body{margin:0}iframe{display:block;width:100vw;height:100vh;border:0}</style>
<iframe src="${escapeHtml(app + path.slice(1))}" title="${title}" sandbox="allow-scripts allow-forms allow-same-origin"></iframe>`,
  };
}
