import { backendUrl } from '#src/lib/backend/link.ts';

/** A backend of this machine keeps repositories of its own: GitHub has no pages for them. */
export function hasGithubPages(): boolean {
  const address = backendUrl('/');
  const host = URL.canParse(address) ? new URL(address).hostname : '';
  return host !== '127.0.0.1' && host !== 'localhost';
}
