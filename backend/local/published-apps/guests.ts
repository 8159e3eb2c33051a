/**
 * Company sign-in: a published app that only people of some email domains get into.
 *
 * The password is asked for on the backend's own page. The app's page never sees it, nor what the
 * browser keeps afterwards.
 */
import { randomBytes } from 'node:crypto';
import { hashOf } from '#backend/local/account/sessions.ts';
import { verifiedDomain } from '#backend/local/people/email-domain.ts';
import { hostOf, publishedAt, publishedUrl } from '#backend/local/published-apps/published.ts';
import type { PublishedRow } from '#backend/local/published-apps/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import { type Answer, escapeHtml, readForm } from '#backend/local/web/answer.ts';
import { page } from '#backend/local/web/page.ts';
import { accountIn, passwordForm } from '#backend/local/web/password-form.ts';
import type { Route } from '#backend/local/web/route.ts';

const ENTRY = '/~plenora/enter/';
const COOKIE = 'plenora-app';
/**
 * Both the guest's row and the cookie's Max-Age come from this, so they run out together after 30
 * days, which is 2,592,000 seconds.
 */
const STAY_MS = 30 * 24 * 3_600_000;

/**
 * The account's domain is worked out anew at each call. As guard calls this on every request with
 * a guest's cookie, somebody whose address has changed is turned away even while their row still
 * has time to run.
 */
const isAdmitted = ({ protected: domains = [] }: PublishedRow, account: Account | undefined) =>
  domains.includes(verifiedDomain(account) ?? '');

/** What a browser gets that isn't let in, or is just coming in; nothing for who may see the app. */
export function guard(
  backend: Backend,
  app: PublishedRow,
  { host, path, cookie }: { host: string; path: string; cookie: string | undefined },
): Answer | undefined {
  if (!app.protected) return;
  const { tables, now, codes, address } = backend;
  // A ticket is ended before the guest is welcomed, so the same link doesn't work twice. One that
  // can't be read for this app falls through to the cookie check below, and somebody who is
  // already in stays in.
  if (path.startsWith(ENTRY)) {
    const ticket = path.slice(ENTRY.length);
    const personId = codes.readTicket(ticketFor(app), ticket);
    if (personId !== undefined) {
      codes.endTicket(ticket);
      return welcome(backend, app, personId);
    }
  }
  // The name has to follow the start or "; ", so a cookie called "x-plenora-app" doesn't match.
  // The value is hex because welcome makes it so.
  const token = new RegExp(`(?:^|; )${COOKIE}=([0-9a-f]+)`).exec(cookie ?? '')?.[1] ?? '';
  const guest = tables.appGuests.get(hashOf(token));
  // The table holds the guests of all protected apps, hence the check that the row belongs to this
  // one.
  const isIn =
    guest?.bot_id === app.bot_id &&
    guest.until > now() &&
    isAdmitted(app, tables.accounts.get(guest.person_id));
  if (isIn) return;
  return { status: 302, headers: { location: `${address()}/app-sign-in/${host}` } };
}

/**
 * The colon at the end keeps one id from passing as the beginning of another: "app:1:" doesn't
 * begin "app:12:".
 */
const ticketFor = ({ bot_id }: PublishedRow) => `app:${bot_id}:`;

function welcome({ tables, records, now }: Backend, app: PublishedRow, person_id: string): Answer {
  const token = randomBytes(32).toString('hex');
  records.together(() => {
    for (const [key, { until }] of tables.appGuests) {
      if (until <= now()) tables.appGuests.delete(key);
    }
    const guest = { bot_id: app.bot_id, person_id, until: now() + STAY_MS };
    tables.appGuests.set(hashOf(token), guest);
  });
  // Without a Domain attribute the browser sends this back only to the host that set it. Somebody
  // who comes by another of the app's domains signs in there separately.
  const kept = `${COOKIE}=${token}; Path=/; HttpOnly; SameSite=Lax; Max-Age=${STAY_MS / 1_000}`;
  // Going on to "/" takes the ticket out of the address, and the page first asked for isn't
  // remembered.
  return { status: 302, headers: { location: '/', 'set-cookie': kept } };
}

export const signInRoutes: Route[] = [
  {
    method: 'GET',
    path: '/app-sign-in/',
    run({ backend, rest }) {
      const app = publishedAt(backend.tables, rest);
      return app?.protected ? form(app) : nothing();
    },
  },
  {
    method: 'POST',
    path: '/app-sign-in/',
    async run({ backend, request, rest }) {
      const { account, problem } = await accountIn(backend, await readForm(request));
      // It may have been taken down while the password was checked.
      const app = publishedAt(backend.tables, rest);
      if (!app?.protected) return nothing();
      if (!account) return form(app, problem);
      if (!isAdmitted(app, account)) return form(app, 'Your email isn’t one of theirs.');
      const ticket = backend.codes.makeTicket(ticketFor(app) + account._id);
      const location = publishedUrl(backend, rest.replace(/:\d+$/, '')) + ENTRY.slice(1) + ticket;
      return { status: 303, headers: { location } };
    },
  },
];

const nothing = () => page('There’s no such app', '', 404);

function form(app: PublishedRow, problem = ''): Answer {
  const answer = page(
    `Sign in to ${hostOf(app)}`,
    `<p>Only people with an email at ${escapeHtml((app.protected ?? []).join(' or '))} get in. Use
    the email and password of your Plenora account.</p>
    ${passwordForm('Sign in', problem)}`,
  );
  // No other page may show this form in a frame, since a password is typed into it.
  const policy = "frame-ancestors 'none'";
  return { ...answer, headers: { ...answer.headers, 'content-security-policy': policy } };
}
