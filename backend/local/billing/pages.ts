/** What a browser shows where a service would take money: this one takes none, and says so. */
import { personWallet, sumOf } from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import type { Entry } from '#backend/local/billing/ledger.ts';
import { sayDay } from '#backend/local/billing/months.ts';
import {
  bookOrder,
  findOrder,
  openOrder,
  runningFor,
  sayOrder,
  sayRunning,
} from '#backend/local/billing/orders.ts';
import { paidUntil } from '#backend/local/billing/periods.ts';
import { MICROS, offersBeside } from '#backend/local/billing/plans.ts';
import type { Subscription } from '#backend/local/billing/tables.ts';
import { controlsWallet, tellSeats } from '#backend/local/billing/wallet-rights.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { type Answer, escapeHtml, readForm } from '#backend/local/web/answer.ts';
import { page } from '#backend/local/web/page.ts';
import type { Route } from '#backend/local/web/route.ts';

const RETURN = '/plan/return';
const NOT_CHARGED = '<p>Nothing is charged: this Plenora takes no money and asks for no card.</p>';
/**
 * Most entries that `purchasesOf` lists: it stops there, so older bookings drop off the page once
 * somebody has more than this.
 */
const MOST_BOOKED = 100;

/** No other page may show these within itself, and so get somebody to press their buttons. */
function ownPage(title: string, content: string, status?: number): Answer {
  const answer = page(title, content, status);
  const policy = "frame-ancestors 'none'; form-action 'self'";
  // The policy is spread in last, so it replaces one that `page` may have set under the same name,
  // while the other headers stay.
  return { ...answer, headers: { ...answer.headers, 'content-security-policy': policy } };
}

/**
 * 303 makes the browser fetch the next address with GET, so reloading after a form was sent
 * doesn't send it again.
 */
const leadTo = (location: string): Answer => ({ status: 303, headers: { location } });

/**
 * Only a `Refusal` becomes a page, with its own status and its message escaped. Anything else is
 * thrown on, so that a programming error isn't shown as an answer to the person.
 */
const failed = (failure: unknown): Answer => {
  if (!(failure instanceof Refusal)) throw failure;
  return ownPage('That didn’t go through', `<p>${escapeHtml(failure.message)}</p>`, failure.status);
};

export const billingRoutes: Route[] = [
  {
    method: 'GET',
    path: '/pay/',
    run({ backend, rest }) {
      const { order, isBooked } = findOrder(backend, rest);
      // Looked at before `order`, so that an address opened again after booking leads to the
      // return page whatever `order` holds then.
      if (isBooked) return leadTo(RETURN);
      if (!order) return tooLate();
      const [what, price] = sayOrder(backend, order).map(escapeHtml);
      // The form names no action, so it posts to the address it was opened at, and the POST route
      // below gets the same `rest`.
      return ownPage(
        'Your order',
        `<p>${what}</p><p><b>${price}</b></p>${NOT_CHARGED}
        <form method="post"><button autofocus>Book it</button></form>`,
      );
    },
  },
  {
    method: 'POST',
    path: '/pay/',
    run({ backend, rest }) {
      const { id, order, isBooked } = findOrder(backend, rest);
      // Pressed twice.
      if (isBooked) return leadTo(RETURN);
      if (!order) return tooLate();
      try {
        bookOrder(backend, id, order);
      } catch (failure) {
        return failed(failure);
      }
      return leadTo(RETURN);
    },
  },
  {
    method: 'GET',
    path: RETURN,
    run: () =>
      ownPage('It’s booked', '<p>Close this page and go back to Plenora: it shows there now.</p>'),
  },
  {
    method: 'GET',
    path: '/billing/',
    run({ backend, rest }) {
      const personId = backend.codes.readTicket(PORTAL, rest);
      return personId === undefined ? tooLate() : portal(backend, personId);
    },
  },
  {
    method: 'POST',
    path: '/billing/',
    async run({ backend, request, rest }) {
      const form = await readForm(request);
      const personId = backend.codes.readTicket(PORTAL, rest);
      if (personId === undefined) return tooLate();
      const { tables, records } = backend;
      const me = tables.accounts.get(personId);
      const plan = form.get('plan');
      // A browser sends the name of the pressed button only, so `plan` is there just when a
      // "Change to" button was pressed. The hidden `wallet` may come along with it and is ignored
      // then.
      if (me && plan) {
        try {
          const { url = '' } = openOrder({ ...backend, me }, { kind: 'plan', plan });
          return leadTo(url);
        } catch (failure) {
          return failed(failure);
        }
      }
      const wallet = form.get('wallet') ?? '';
      // The wallet's name comes from the form, so it is checked against the subscription's
      // `by_id`. A name without a subscription gives undefined, which is no person's id, and the
      // page is shown again unchanged.
      const isTheirs = tables.subscriptions.get(wallet)?.by_id === personId;
      // What they no longer decide about has ended for them, and stays so.
      if (!isTheirs || !controlsWallet(tables, wallet, personId)) return leadTo(`/billing/${rest}`);
      try {
        // Only "yes" ends the subscription; any other value lets it go on.
        records.together(() =>
          tables.subscriptions.patch(wallet, { ends: form.get('ends') === 'yes' }),
        );
        tellSeats(backend, wallet);
      } catch (failure) {
        return failed(failure);
      }
      return leadTo(`/billing/${rest}`);
    },
  },
];

/**
 * Stands below the routes that use it, which works because they call it while answering a request,
 * when the whole module has been evaluated.
 */
const tooLate = () =>
  ownPage('This page doesn’t work any more', '<p>Open a new one in Plenora.</p>', 404);

/**
 * Has to be the same in `openPortal`, which makes a ticket from `billing:` and the person's id,
 * and in both billing routes, which read the id back with it.
 */
const PORTAL = 'billing:';

/** The address of a page that shows what somebody pays for, and ends it. */
export const openPortal = ({ codes, address }: Backend, personId: string): string =>
  `${address()}/billing/${codes.makeTicket(PORTAL + personId)}`;

function portal(backend: Backend, personId: string): Answer {
  // Comes before the reads below, so that the page shows the subscriptions and entries as they are
  // after it.
  catchUp(backend);
  const running = runningFor(backend, personId).map(([wallet, subscription]) => {
    const { ends } = subscription;
    const date = sayDay(paidUntil(subscription));
    // The button carries the opposite of the present state: while `ends` is false it reads "End"
    // and sends "yes", and afterwards "Go on with it" sends "no".
    const button = `<input type="hidden" name="wallet" value="${escapeHtml(wallet)}">
      <button name="ends" value="${ends ? 'no' : 'yes'}">${ends ? 'Go on with it' : 'End'}</button>`;
    return `<form method="post"><p>${escapeHtml(sayRunning(backend, wallet, subscription))}<br>
      ${ends ? 'Ends' : 'Renews'} on ${date}</p>
      ${controlsWallet(backend.tables, wallet, personId) ? button : ''}
      ${wallet === personWallet(personId) ? otherPlans(subscription) : ''}</form>`;
  });
  // Lines are in micros, so a sum of 20_000_000 is shown as $20.00.
  const booked = purchasesOf(backend, personId).map(
    ({ at, kind, lines }) =>
      `<li>${sayDay(at)}: ${BOOKED[kind]}, $${(sumOf(lines) / MICROS).toFixed(2)} of credits</li>`,
  );
  return ownPage(
    'Your billing',
    `${NOT_CHARGED}<h2>What runs</h2>${running.join('') || '<p>Nothing.</p>'}
    <h2>What was booked</h2>${booked.length ? `<ul>${booked.join('')}</ul>` : '<p>Nothing.</p>'}
    <p>Days are counted in UTC.</p>`,
  );
}

/**
 * The running plan is left out: beside `plus` there is one button, "Change to Pro".
 */
const otherPlans = ({ plan }: Subscription) =>
  offersBeside(plan)
    .map(({ id, name }) => `<button name="plan" value="${id}">Change to ${name}</button>`)
    .join(' ');

/**
 * Label and filter in one: `purchasesOf` skips entries whose kind has no label here, so a new kind
 * stays off the page until it gets one.
 */
const BOOKED: Partial<Record<Entry['kind'], string>> = {
  plan: 'Plan',
  seats: 'Seats',
  bought: 'Credits',
  topUp: 'Auto top-up',
};

function purchasesOf({ tables }: Backend, personId: string): Entry[] {
  const found: Entry[] = [];
  // Walks a reversed copy, so the entries added last are found first and the cap cuts off the
  // oldest. Entries without lines are skipped, as there is no sum to show for them.
  for (const entry of [...tables.ledger.values()].reverse()) {
    if (entry.by_id === personId && BOOKED[entry.kind] && entry.lines.length) found.push(entry);
    if (found.length === MOST_BOOKED) break;
  }
  return found;
}
