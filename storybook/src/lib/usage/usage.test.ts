/*
 * Checks how a plan's status becomes the amounts, balances and splits that people read. One bare,
 * subscribed status is the base, and the cases spread over it what they need. Splits are boiled
 * down to strings of key and micros, so that one comparison covers both the amounts and their
 * order.
 */
import { expect, test } from 'vitest';
import type { PlanStatus } from '#backend/records/billing.ts';
import { purchaseOf, usd } from '#storybook/src/lib/usage/money.ts';
import { balanceOf, toUsage } from '#storybook/src/lib/usage/plan-usage.ts';
import { count, hours, splitsOf } from '#storybook/src/lib/usage/split-use.ts';

const status: PlanStatus = {
  name: 'Plus',
  plan: 'plus',
  subscribed: true,
  verify: false,
  offers: [],
  paused: false,
  buying: false,
  names: {},
};

test.each([
  [0, '$0.00'],
  [1, '<$0.01'],
  [4_999, '<$0.01'],
  [5_000, '$0.01'],
  [-3_000_000, '$0.00'],
  [1_234_565_000, '$1,234.57'],
])('%i micros are %s', (micros, text) => {
  expect(usd(micros)).toBe(text);
});

test('amounts go by steps, and quantities are short', () => {
  // The nearest step counts: 29 is 1.45 steps and goes down to 20, while 30 is 1.5 and goes up to
  // 40.
  expect([10, 29, 30, 500].map(purchaseOf)).toEqual([20, 20, 40, 500]);
  expect([999, 1_000, 1_250_000].map(count)).toEqual(['999', '1.0K', '1.25M']);
  expect([1_800, 35_999, 36_000].map(hours)).toEqual(['0.5 hours', '10.0 hours', '10 hours']);
});

test('monthly credits go before those that were given once', () => {
  // "out" outweighs the 6 that remain, so nothing is left. The credit given once isn't looked at
  // while there are monthly credits.
  const credits = { includedMicros: 10, usedMicros: 4, remainingMicros: 6, out: true };
  expect(balanceOf({ ...status, credits, resetsAt: 5, credit: 1, creditGrant: 2 })).toEqual({
    includedMicros: 10,
    usedMicros: 4,
    leftMicros: 0,
    resetsAt: 5,
  });
  expect(balanceOf({ ...status, credit: 1.5, creditGrant: 2 })).toEqual({
    includedMicros: 2_000_000,
    leftMicros: 1_500_000,
    usedMicros: 500_000,
  });
  expect(toUsage({ ...status, subscribed: false, verify: true }).detail).toContain('Verify');
  const rest = { ...status, subscribed: false, credit: 1.5, creditGrant: 2 };
  expect(toUsage(rest).detail).toContain('starter credit');
  expect(toUsage({ ...rest, bought: true }).detail).not.toContain('starter');
});

const rowsOf = (more: Partial<PlanStatus>, used: number) =>
  Object.fromEntries(
    splitsOf({ ...status, ...more }, used).map(({ id, rows }) => [
      id,
      rows.map(({ key, micros }) => `${key} ${micros === undefined ? '?' : Math.round(micros)}`),
    ]),
  );

test('each split accounts for all that was used', () => {
  // The meter makes a neuron cost 20 micros. The sandbox has no meter, so its hour costs the
  // default 100,000.
  const use = {
    names: { cafe: { kind: 'project', name: 'Café' }, pip: { kind: 'bot', name: 'Pip' } },
    meters: [{ meter: 'aiNeurons', quantity: 10_000, costMicros: 200_000 }],
    breakdown: [
      { source: 'cafe', model: 'a', aiNeurons: 5_000 },
      { source: 'pip', model: 'b', aiNeurons: 4_000, sandboxSeconds: 3_600 },
      { source: 'gone', model: 'a', aiNeurons: 1_000 },
    ],
    hosted: { projects: [{ projectId: 'pip', slug: 'booking', costMicros: 50_000 }] },
  };
  // Pip's 180,000 are 80,000 of AI and 100,000 of sandbox; with the 20,000 of "gone", which has no
  // name, they make up "elsewhere". Three of the splits reach 350,000 of the 400,000, hence a rest
  // of 50,000.
  expect(rowsOf(use, 400_000)).toEqual({
    meters: ['aiNeurons 200000', 'rest 200000'],
    projects: ['elsewhere 200000', 'cafe 100000', 'app:pip 50000', 'rest 50000'],
    bots: ['pip 180000', 'projects 100000', 'apps 50000', 'other 20000', 'rest 50000'],
    models: ['a 120000', 'sandbox 100000', 'b 80000', 'apps 50000', 'rest 50000'],
  });
});

test('what can’t be counted says so, and what is left alone is one row', () => {
  const uncounted = rowsOf({ hosted: null }, 0);
  // The five rows marked as hosted stay, though no meter was given.
  expect(uncounted.meters).toHaveLength(5);
  expect(uncounted).toMatchObject({ projects: ['apps ?'], bots: ['apps ?'], models: ['apps ?'] });
  expect(rowsOf({}, 0)).toEqual({});
  expect(rowsOf({}, 1_000_000)).toEqual({ meters: ['rest 1000000'] });
  // One micro too little for a row, yet still taken off the rest.
  const small = { meters: [{ meter: 'aiNeurons', quantity: 1, costMicros: 4_999 }] };
  expect(rowsOf(small, 10_000)).toEqual({ meters: ['rest 5001'] });
});
