/** What the pages may load and reach, as their Content-Security-Policy tells the browser. */
export function pagePolicy(backend: string) {
  const { origin, protocol, host, hostname, port } = new URL(backend);
  const socket = `${protocol === 'https:' ? 'wss:' : 'ws:'}//${host}`;
  return [
    "default-src 'self' app:",
    "script-src 'self' app: blob: 'wasm-unsafe-eval'",
    "worker-src 'self' app: blob:",
    "style-src 'self' 'unsafe-inline' app:",
    "font-src 'self' app: data:",
    `img-src 'self' app: data: blob: https: ${origin}`,
    `media-src 'self' app: blob: https: ${origin}`,
    `connect-src 'self' app: https: wss: blob: data: ${origin} ${socket}`,
    // Apps of bots. Those of this machine could otherwise go elsewhere, with what was typed into them.
    `frame-src ${isHere(hostname) ? `http://*.apps.localhost:${port}` : 'https:'}`,
  ].join('; ');
}

const isHere = (hostname: string) => hostname === '127.0.0.1' || hostname === 'localhost';
