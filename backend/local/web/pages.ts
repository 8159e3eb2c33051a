/** What a browser opens here: links to servers and bots, and the sign-in that ends back in the app. */

import { openInvite } from '#backend/local/servers/open-invite.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { type Answer, json, readForm } from '#backend/local/web/answer.ts';
import { page, toApp } from '#backend/local/web/page.ts';
import { accountIn, passwordForm } from '#backend/local/web/password-form.ts';
import type { Route } from '#backend/local/web/route.ts';

const PROVIDERS = new Map([
  ['discord', 'Discord'],
  ['google', 'Google'],
  ['microsoft', 'Microsoft'],
]);

export function createPageRoutes(): Route[] {
  // Opened by somebody who may not have the app yet: its first start asks for it.
  let pendingInvite: string | undefined;

  return [
    {
      method: 'GET',
      path: '/i/',
      run({ backend, rest }) {
        const found = openInvite(backend, rest);
        if (!found) return page('This invite doesn’t work any more', '', 404);
        pendingInvite = rest;
        return toApp(`Join ${found.server.name}`, `plenora://invite/${rest}`);
      },
    },
    {
      method: 'GET',
      path: '/b/',
      run({ backend: { tables }, rest }) {
        const shared = tables.sharedBots.get(rest);
        if (!shared) return page('This bot link doesn’t work any more', '', 404);
        pendingInvite = `bot-${rest}`;
        return toApp(`Add ${shared.copy.name}`, `plenora://bot/${rest}`);
      },
    },
    {
      method: 'POST',
      path: '/invite/pending',
      run() {
        const code = pendingInvite;
        pendingInvite = undefined;
        return json({ code });
      },
    },
    {
      method: 'GET',
      path: '/sign-in/',
      run: ({ rest }) => signInForm(rest),
    },
    {
      method: 'POST',
      path: '/sign-in/',
      async run({ backend, request, rest, url }) {
        const { account, problem } = await accountIn(backend, await readForm(request));
        if (!account) return signInForm(rest, problem);
        const link = new URLSearchParams({
          token: backend.codes.makeTicket(`sign-in:${account._id}`),
          app: url.searchParams.get('app') ?? '',
        });
        return toApp('You’re signed in', `plenora://signed-in?${link}`);
      },
    },
  ];
}

/** No provider vouches for anybody on this machine, so the account's own password has to. */
function signInForm(provider: string, problem = ''): Answer {
  const name = PROVIDERS.get(provider);
  if (!name) throw notFound('page');
  return page(
    `Sign in with ${name}`,
    `<p>${name} isn’t asked on this machine. Use the email and password of your account here.</p>
    ${passwordForm('Sign in', problem)}`,
  );
}
