/*
 * Times how long the plan and wallet pages take to paint with a lot to show, beside the same pages
 * with little. `planOf` and `walletOf` make up the answers, `timePlan` and `timeWallet` turn them
 * into elements, and `time` mounts an element in a scrolling box of fixed size. The handlers
 * passed in do nothing, since the pages are only painted.
 */
import type { ReactNode } from 'react';
import type { PlanStatus, Wallet } from '#backend/records/billing.ts';
import type { Figure } from '#bench/figure.ts';
import { timePainted } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { PlanFields } from '#storybook/src/components/app/billing/plan-fields.tsx';
import { WalletFields } from '#storybook/src/components/app/billing/wallet-fields.tsx';
import { toUsage } from '#storybook/src/lib/usage/plan-usage.ts';
import '#storybook/src/styles.css';

const nothing = () => {};

/** As 50,000 answers of so many bots and models add up. */
function planOf(count: number): PlanStatus {
  // Each bot gets a row for each of 20 models, so 200 bots make 4,000 rows and one bot makes 20.
  // The same ids are the keys of `names`, so each source of the breakdown has its name there. The
  // credits stay the same whatever the count.
  const bots = Array.from({ length: count }, (_, index) => `bot-${index}`);
  return {
    name: 'Plus',
    plan: 'plus',
    subscribed: true,
    verify: false,
    offers: [],
    paused: false,
    buying: false,
    credits: { includedMicros: 9e8, usedMicros: 5e8, remainingMicros: 4e8, out: false },
    resetsAt: 1_800_000_000_000,
    names: Object.fromEntries(bots.map((id) => [id, { kind: 'bot', name: id }])),
    breakdown: bots.flatMap((source) =>
      Array.from({ length: 20 }, (_, index) => ({
        source,
        model: `maker/model-${index}`,
        aiNeurons: 9_000,
      })),
    ),
  };
}

/**
 * The count sets both lists, so 200 people make 200 top-ups and 200 lines of use. Limits and
 * budgets stay empty at either size.
 */
const walletOf = (count: number): Wallet => ({
  kind: 'server',
  name: 'Harbour Lane Workshop',
  balanceMicros: 4e8,
  pendingMicros: 0,
  business: false,
  buying: true,
  controls: true,
  editLimits: true,
  autoTopUp: null,
  adds: Array.from({ length: count }, (_, index) => ({
    id: String(index),
    byName: `Person ${index}`,
    how: 'bought',
    at: 1_800_000_000_000,
    micros: 2e7,
  })),
  use: Array.from({ length: count }, (_, index) => ({
    id: String(index),
    name: `Person ${index}`,
    usedMicros: 1e6,
  })),
  limits: [],
  budgets: [],
});

/**
 * `page` is only an element when it arrives; its components render once it is mounted, inside the
 * timed callback.
 */
const time = (page: ReactNode) =>
  timePainted(() =>
    mount(
      <div className="@container/settings" style={{ height: 800, width: 640, overflow: 'auto' }}>
        {page}
      </div>,
    ),
  );

const on = {
  onUpgrade: nothing,
  onReopen: nothing,
  onCancel: nothing,
  onCheck: nothing,
  onRetry: nothing,
};

/**
 * Returns a promise that resolves at once, unlike `nothing`.
 */
const pay = async () => {};

const timePlan = (bots: number) => {
  const status = planOf(bots);
  // `toUsage` runs while the element is being made, before `time` is called, so adding up the
  // breakdown isn't part of the figure.
  return time(<PlanFields {...on} usage={toUsage(status)} />);
};

const timeWallet = (people: number) => {
  // Made ahead of the timed part, like the plan's answer.
  const wallet = walletOf(people);
  return time(<WalletFields wallet={wallet} onAdd={pay} onLimit={pay} onRetry={nothing} />);
};

/** Pages of money once their answers are there. */
export default async function billing(): Promise<Figure[]> {
  // The awaits run in the order written, so one page is done before the next is mounted.
  return [
    {
      name: 'a plan with 200 bots and 20 models, painted, beside one bot',
      ours: await timePlan(200),
      bare: await timePlan(1),
      unit: 'ms',
    },
    {
      name: 'a wallet of 200 people, painted, beside one of two',
      ours: await timeWallet(200),
      bare: await timeWallet(2),
      unit: 'ms',
    },
  ];
}
