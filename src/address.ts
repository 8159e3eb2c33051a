/**
 * The path behind the window's "#". A link's query stands before it, and would stay in the address
 * when the person goes elsewhere: each path here brings its own, or none.
 */
import { navigate as goTo, useHashLocation } from 'wouter/use-hash-location';
import type { Release } from '#common/releases.ts';

type GoOptions = { replace?: boolean; state?: unknown };

export function go(path: string, options?: GoOptions) {
  goTo(path.includes('?') ? path : `${path}?`, options);
}

/** For the router. */
export const useAddress = Object.assign(
  (): [string, typeof go] => {
    const [path] = useHashLocation();
    return [path, go];
  },
  { hrefs: (path: string) => `#${path}` },
);

export const currentPath = () => `/${location.hash.replace(/^#?\/?/, '')}`;

/** Whether another screen stands there in place of the workspace: just what the router takes for one. */
export const replacesWorkspace = (path: string) =>
  /^\/(?:(?:invite|join|bot)\/[^/]+|servers|dev)\/?$/i.test(path);

export function watchAddress(notify: () => void): Release {
  // Going back changes the query alone at times, which is no change of the hash.
  addEventListener('hashchange', notify);
  addEventListener('popstate', notify);
  return () => {
    removeEventListener('hashchange', notify);
    removeEventListener('popstate', notify);
  };
}
