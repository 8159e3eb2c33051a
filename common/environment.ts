/** What people type about an environment, brought into the one form in which it is kept. */

const HOST = /^(\*\.)?([a-z0-9-]+\.)*[a-z0-9-]+(:\d{1,5})?$/;
const PLUGIN = /^[\w.-]+\/[\w.-]+(\/[\w./-]+)?$/;

/** "https://API.example.com/v1" gives "api.example.com"; nothing where it names no host. */
export function cleanHost(text: string): string | undefined {
  const host = text
    .trim()
    .toLowerCase()
    .replace(/^[a-z]+:\/\//, '')
    .replace(/\/.*$/s, '');
  return HOST.test(host) ? host : undefined;
}

/** A repository on GitHub, or a folder in one, as "owner/name/folder". */
export function cleanPlugin(text: string): string | undefined {
  const reference = text
    .trim()
    .replace(/^https?:\/\/github\.com\//i, '')
    .replace(/\.git$/, '')
    .replace(/\/tree\/[^/]+/, '')
    .replace(/\/+$/, '');
  const climbs = reference.split('/').includes('..');
  return PLUGIN.test(reference) && !climbs ? reference : undefined;
}

/** Whether a cleaned host, which may begin with "*.", takes in the host of an address. */
export function takesIn(host: string, { hostname, port, protocol }: URL): boolean {
  // An address leaves out the port that is usual for it.
  const withPort = `${hostname}:${port || (protocol === 'https:' ? 443 : 80)}`;
  const address = host.includes(':') ? withPort : hostname;
  const domain = host.replace(/^\*\./, '');
  return address === domain || (domain !== host && address.endsWith(`.${domain}`));
}
