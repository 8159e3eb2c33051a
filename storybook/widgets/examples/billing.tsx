/*
 * Shows the billing screens in states that take long to reach with a real account: credits low or
 * used up, a card refused, a wallet in debt, seats ended. Examples spread a few base objects and
 * name only what differs. Plan statuses pass through "toUsage" first, so its sums show up here
 * too, while wallets go to their fields as they are. The handlers change nothing, so what is shown
 * stays as it was given.
 */
import type { ReactNode } from 'react';
import type { PlanStatus, Wallet } from '#backend/records/billing.ts';
import { PlanFields } from '#storybook/src/components/app/billing/plan-fields.tsx';
import {
  AppDomains,
  PublishedApps,
} from '#storybook/src/components/app/billing/published-apps.tsx';
import {
  MemberSeat,
  ServerBusiness,
  ServerSeats,
} from '#storybook/src/components/app/billing/server-seats.tsx';
import { UsageSection } from '#storybook/src/components/app/billing/usage-section.tsx';
import { WalletFields } from '#storybook/src/components/app/billing/wallet-fields.tsx';
import { DAY_MS } from '#storybook/src/lib/format-time.ts';
import { MICROS } from '#storybook/src/lib/usage/money.ts';
import { toUsage } from '#storybook/src/lib/usage/plan-usage.ts';
import type { Examples } from '#storybook/widgets/example.ts';
import { endless, maud } from '#storybook/widgets/people.ts';

const nothing = () => {};
/**
 * Read once as the module loads, so that dates before and after it keep their distance from each
 * other.
 */
const now = Date.now();

/**
 * Makes a container named "settings", so that styles inside can go by its width and not by the
 * window's.
 */
const Page = ({ children }: { children: ReactNode }) => (
  <div data-wide="" className="@container/settings flex min-w-0 flex-col gap-6.5">
    {children}
  </div>
);

/**
 * Resolves at once, so a payment here neither takes time nor fails.
 */
const pay = async () => {};

const onPlan = {
  onUpgrade: nothing,
  onManage: nothing,
  onReopen: nothing,
  onCancel: nothing,
  onCheck: nothing,
  onRetry: nothing,
  onBuy: pay,
  onTopUp: pay,
};

/**
 * The figures hang together, so change them together. Of $20, 16.58 are used and 3.42 left: 17%,
 * under LOW_SHARE. The breakdown's 738,182 and 458,182 neurons make the meter's 1,196,364, at 11
 * micros each. With the app's 1.91 that is 15.07, which leaves 1.51 not split; among the meters,
 * where the app has none, 3.42 are left.
 */
const plus: PlanStatus = {
  name: 'Plus',
  plan: 'plus',
  subscribed: true,
  price: '$20 a month, not charged here',
  renewsAt: now + 20 * DAY_MS,
  resetsAt: now + 20 * DAY_MS,
  credits: {
    includedMicros: 20 * MICROS,
    usedMicros: 16.58 * MICROS,
    remainingMicros: 3.42 * MICROS,
    out: false,
  },
  verify: false,
  offers: [{ id: 'pro', name: 'Pro', price: '$100 a month', includes: ['$100 of credits'] }],
  paused: false,
  buying: true,
  autoTopUp: null,
  names: {
    cafe: { kind: 'project', name: 'Repair café, March' },
    pip: { kind: 'bot', name: endless.name },
  },
  breakdown: [
    { source: 'cafe', model: 'anthropic/claude-sonnet-5-6', aiNeurons: 738_182 },
    { source: 'pip', model: 'openai/gpt-6-luna', aiNeurons: 458_182 },
  ],
  meters: [{ meter: 'aiNeurons', quantity: 1_196_364, costMicros: 13.16 * MICROS }],
  hosted: { projects: [{ projectId: 'pip', slug: 'booking', costMicros: 1.91 * MICROS }] },
};

/**
 * "credits" must be undefined, or "balanceOf" would never come to "credit" and "creditGrant".
 * These two are in dollars, not micros: 0 of 2 left means 2,000,000 micros used. The use taken
 * over from "plus" is more than that, so no split shows a rest.
 */
const free: PlanStatus = {
  ...plus,
  name: 'Free',
  subscribed: false,
  buying: false,
  credits: undefined,
  credit: 0,
  creditGrant: 2,
};

/**
 * The pending $20 are those of the first entry in "adds". The two people's use comes to 13.20 of
 * 14.77, so 1.57 belong to nobody listed. Limits come in three kinds: none, an amount, and 0,
 * which is a limit too and must not be taken for none. One budget has room left, the other is
 * spent to the last micro.
 */
const wallet: Wallet = {
  kind: 'server',
  name: 'Harbour Lane Workshop',
  balanceMicros: 46.2 * MICROS,
  pendingMicros: 20 * MICROS,
  business: false,
  buying: true,
  controls: true,
  editLimits: true,
  autoTopUp: {
    enabled: true,
    thresholdMicros: 5 * MICROS,
    amountMicros: 20 * MICROS,
    monthlyLimitMicros: 40 * MICROS,
  },
  adds: [
    {
      id: '1',
      byName: maud.name,
      how: 'moved',
      at: now - DAY_MS,
      pendingUntil: now + DAY_MS,
      micros: 20 * MICROS,
    },
    { id: '2', byName: endless.name, how: 'bought', at: now - 7 * DAY_MS, micros: 40 * MICROS },
  ],
  use: [
    { id: 'endless', name: endless.name, usedMicros: 8.4 * MICROS },
    { id: 'maud', name: maud.name, usedMicros: 4.8 * MICROS },
  ],
  usedMicros: 14.77 * MICROS,
  limits: [
    { subject: 'user:endless', name: endless.name },
    { subject: 'user:maud', name: maud.name, monthlyLimitMicros: 10 * MICROS },
    { subject: 'user:joe', name: 'Joe', monthlyLimitMicros: 0 },
  ],
  budgets: [
    {
      id: 'cafe',
      name: 'Repair café, March',
      usedMicros: 7.2 * MICROS,
      budgetMicros: 15 * MICROS,
    },
    {
      id: 'frame',
      name: 'Cold frame for the yard',
      usedMicros: 5 * MICROS,
      budgetMicros: 5 * MICROS,
    },
  ],
};

/**
 * For the wallets with money or debt; the empty one and the unreadable one get "onRetry" alone.
 */
const onWallet = { onAdd: pay, onTopUp: pay, onLimit: pay, onRetry: nothing };

/**
 * Some states differ by little. Usage that is undefined comes once with an error, for a plan that
 * can't be read, and once without, for one that isn't there yet. A null "hosted" isn't an empty
 * list: it gives rows for apps without amounts. Budgets are an empty list for the bot's wallet and
 * undefined for the empty one, so the fields have to take both. The names are keys of one object,
 * so a name used twice would drop the earlier example.
 */
export const examples: Examples = {
  'A plan whose credits run low': () => (
    <Page>
      <PlanFields {...onPlan} usage={toUsage(plus)} payment={{ state: 'waiting' }} />
    </Page>
  ),

  'Starter credit, used up': () => (
    <Page>
      <PlanFields {...onPlan} usage={toUsage(free)} payment={{ state: 'unseen' }} />
    </Page>
  ),

  'A card that was refused, and apps that can’t be counted': () => (
    <Page>
      <PlanFields
        {...onPlan}
        usage={toUsage({ ...plus, hosted: null, paymentFailed: { for: 'subscription' } })}
        payment={{ state: 'changed', what: 'credits' }}
      />
    </Page>
  ),

  'A plan that can’t be shown, or not yet': () => (
    <Page>
      <PlanFields {...onPlan} usage={undefined} error="Plenora can't reach billing right now." />
      <PlanFields {...onPlan} usage={undefined} />
    </Page>
  ),

  'A server’s wallet': () => (
    <Page>
      <WalletFields {...onWallet} wallet={wallet} />
    </Page>
  ),

  'A bot’s wallet that owes': () => (
    <Page>
      <WalletFields
        {...onWallet}
        wallet={{ ...wallet, kind: 'bot', balanceMicros: -1.5 * MICROS, budgets: [] }}
      />
    </Page>
  ),

  'Wallets that are empty, or can’t be read': () => (
    <Page>
      <WalletFields
        onRetry={nothing}
        wallet={{
          ...wallet,
          balanceMicros: 0,
          business: true,
          seats: 3,
          plan: 'business',
          adds: [],
          use: [],
          usedMicros: 0,
          limits: [],
          budgets: undefined,
        }}
      />
      <WalletFields onRetry={nothing} wallet={undefined} error="The program is offline." />
    </Page>
  ),

  'Seats of a business server': () => (
    <Page>
      <ServerBusiness kind="community" isPublic canPay onPay={nothing} />
      <ServerSeats
        seats={{ held: 1, paid: 1, chatOnly: 4, chatOnlyCap: 5 }}
        mine={{ seat: false, seatAsked: null, seatAnswer: { ok: false, at: now } }}
        requests={[{ id: 'endless', name: endless.name, at: now }]}
        giveable={[{ id: 'endless', name: endless.name }]}
        onAsk={nothing}
        onApprove={nothing}
        onDecline={nothing}
      />
      <MemberSeat name={endless.name} seat onGive={nothing} onTake={nothing} />
    </Page>
  ),

  'A business server whose seats ended': () => (
    <Page>
      <ServerBusiness
        kind="business"
        endsAt={now + 30 * DAY_MS}
        isPublic={false}
        canPay
        onPay={nothing}
      />
    </Page>
  ),

  'Published apps': () => (
    <Page>
      <PublishedApps
        description="Apps bots published for you."
        empty="No apps yet."
        apps={[
          {
            projectId: '1',
            slug: 'booking',
            url: 'http://booking.apps.localhost:4321/',
            by: endless.name,
            at: now,
            protected: true,
          },
          { projectId: '2', slug: 'tools', by: maud.name, at: now, protected: false },
        ]}
        detail={() => <p>What unfolds</p>}
        move={{ servers: [{ id: '1', name: endless.name }], onMove: nothing }}
      />
      <AppDomains
        canChange
        state={{
          domains: [
            { domainId: '1', hostname: 'tools.localhost', status: 'active' },
            {
              domainId: '2',
              hostname: 'tools.harbour-lane.example',
              status: 'pending',
              dns: { type: 'CNAME', name: 'tools', target: 'tools.apps.localhost' },
            },
          ],
          signInDomains: ['harbour-lane.example'],
        }}
        onAdd={async () => true}
        onCheck={nothing}
        onRemove={nothing}
        onProtect={nothing}
      />
      <AppDomains
        canChange={false}
        state={{ domains: [], signInDomains: [] }}
        onAdd={async () => true}
        onCheck={nothing}
        onRemove={nothing}
        onProtect={nothing}
      />
    </Page>
  ),

  'What a project’s bots used': () => (
    <Page>
      <UsageSection
        models={[{ id: 'anthropic/claude-sonnet-5-6', name: 'Claude Sonnet 5.6' }]}
        usage={{
          tokens: 1_234_567,
          threads: [
            { id: '1', name: endless.name, turns: 1, tokens: 1_200_000 },
            { id: '2', name: 'Repair café', turns: 1_500, tokens: 34_567 },
          ],
          models: [
            { id: 'anthropic/claude-sonnet-5-6', turns: 1_400, tokens: 1_200_000 },
            { id: 'default', turns: 101, tokens: 34_567 },
          ],
        }}
      />
      <UsageSection models={[]} usage={{ tokens: 0, threads: [], models: [] }} />
      <UsageSection models={[]} usage={undefined} />
    </Page>
  ),
};
