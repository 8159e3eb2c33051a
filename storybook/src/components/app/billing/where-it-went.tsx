/*
 * Shows how the used amount divides up, with one tab for each split and one row for each of its
 * parts. WhereItWent takes the total from the balance and hands it down through SplitRows to Row,
 * which works out the percentage and the bar from it. The only state is the id of the chosen tab,
 * checked against the present splits on each render. With nothing used, or no splits, a short
 * explanation stands there instead.
 */
import { useId, useState } from 'react';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { usd } from '#storybook/src/lib/usage/money.ts';
import type { PlanUsage } from '#storybook/src/lib/usage/plan-usage.ts';
import type { SplitRow, UsageSplit } from '#storybook/src/lib/usage/split-use.ts';

export function WhereItWent({ usage: { balance, splits } }: { usage: PlanUsage }) {
  const heading = useId();
  const [first] = splits;
  // The first split is only the starting value; later renders don't reset it. If the chosen split
  // goes, the first one opens while the choice is kept, so the chosen one opens again if it comes
  // back. If there were no splits at the start, this is undefined and the same fallback applies.
  const [chosen, setChosen] = useState(first?.id);
  const used = balance?.usedMicros ?? 0;
  // Stands after the hooks, since React needs them called in the same order on every render. A
  // missing balance counts as 0 and ends here too, so the rows below get a total above zero.
  if (used <= 0 || !first) {
    return (
      <div className="rounded-xl border border-dashed px-6 py-5 text-center">
        <p className="font-medium">Nothing used yet</p>
        <p className="text-balance text-muted-foreground text-note">
          When a bot answers or an app you host gets a visit, the cost shows here within a few
          minutes.
        </p>
      </div>
    );
  }
  // A split may go while it is open.
  const open = splits.some(({ id }) => id === chosen) ? chosen : first.id;
  // An empty value from the tabs is ignored, so there is always a tab open. Triggers and contents
  // are paired by split id, which therefore has to be unique among the splits.
  return (
    <section aria-label="Where it went" className="flex min-w-0 flex-col gap-1">
      <h4 id={heading} className="font-semibold text-title">
        Where the {usd(used)} went
      </h4>
      <Tabs value={open ?? first.id} onValueChange={(id) => id && setChosen(String(id))}>
        <TabsList
          variant="line"
          aria-label="Split by"
          // The first word stands where all the others do.
          className="gap-5 *:px-0 data-[orientation=horizontal]:*:after:inset-x-0"
        >
          {splits.map(({ id, label }) => (
            <TabsTrigger key={id} value={id} className="text-note">
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        {splits.map((split) => (
          <TabsContent key={split.id} value={split.id}>
            <SplitRows split={split} total={used} />
          </TabsContent>
        ))}
      </Tabs>
    </section>
  );
}

/**
 * The total is what the balance says was used, not the sum of these rows, so the shares need not
 * add up to 100%.
 */
const SplitRows = ({ split, total }: { split: UsageSplit; total: number }) => (
  <ul className="-mt-1.5 flex flex-col">
    {split.rows.map((row) => (
      <Row key={row.key} row={row} total={total} />
    ))}
  </ul>
);

/**
 * An amount that is undefined is shown as "Not known", with an empty bar and no percentage. An
 * amount of 0 is known, and shows as an amount with 0%.
 */
function Row({ row, total }: { row: SplitRow; total: number }) {
  const { label, detail, micros } = row;
  // 1,250,000 of 5,000,000 gives 25. Each share is rounded by itself, so three equal thirds show
  // 33% each. The bar is held to 100% of its track, while the printed number is not held back.
  const share = micros === undefined || !total ? undefined : Math.round((micros / total) * 100);
  return (
    <li className="grid min-h-11 grid-cols-[minmax(0,1fr)_minmax(0,11rem)_4.25rem_2.5rem] items-center gap-x-3 text-note @max-[40rem]/settings:grid-cols-[minmax(0,1fr)_4.25rem_2.5rem]">
      <div className="flex min-w-0 flex-col">
        <span className="wrap-anywhere font-medium text-body leading-note">{label}</span>
        {detail && <span className="text-caption text-muted-foreground">{detail}</span>}
      </div>
      <span
        aria-hidden="true"
        data-slot="progress-track"
        className="h-1 rounded-full bg-accent-strong @max-[40rem]/settings:hidden"
      >
        <span
          data-slot="progress-indicator"
          className="block h-full rounded-full bg-primary"
          style={{ width: `${Math.min(share ?? 0, 100)}%` }}
        />
      </span>
      <span
        className="whitespace-nowrap text-end tabular-nums data-unknown:text-muted-foreground"
        data-unknown={micros === undefined ? '' : undefined}
      >
        {micros === undefined ? 'Not known' : usd(micros)}
      </span>
      <span className="text-end text-muted-foreground tabular-nums">
        {share !== undefined && `${share}%`}
      </span>
    </li>
  );
}
