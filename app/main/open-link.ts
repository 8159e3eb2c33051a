import type { Account } from '#app/session/account.ts';
import type { Shell } from '#app/shell.ts';

/** Follows an address of the app's own scheme. What is none is ignored. */
export async function openLink(text: string, account: Account, shell: Shell) {
  if (!URL.canParse(text)) return;
  const { protocol, host, pathname, search, searchParams } = new URL(text);
  if (protocol !== 'plenora:') return;

  switch (host) {
    case 'signed-in': {
      const token = searchParams.get('token') ?? '';
      const state = searchParams.get('app') ?? '';
      if (await account.finishBrowserSignIn(token, state)) shell.send({ type: 'signed-in' });
      return;
    }
    case 'github-connected':
      // The page looks again by itself once it has the focus.
      return shell.show();
    case 'settings':
      return shell.sendInFront({ type: 'settings', page: pathname.slice(1) || 'profile' });
    default:
      shell.open(`/${host}${pathname}${search}`.replace(/\/+$/, '') || '/');
  }
}
