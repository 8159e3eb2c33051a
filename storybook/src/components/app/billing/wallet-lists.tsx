/** What came into a wallet, and who uses it. */
import type { ComponentProps, ReactNode } from 'react';
import type { Wallet, WalletAdd, WalletLimit } from '#backend/records/billing.ts';
import { LongRows } from '#storybook/src/components/app/settings/long-rows.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { shortDate, shortDateTime } from '#storybook/src/lib/format-time.ts';
import { usd } from '#storybook/src/lib/usage/money.ts';

/**
 * The row height told to LongRows by both Adds and People. A change to the padding or the text
 * lines of their rows may need a new number here.
 */
const ROW_PX = 46;

/**
 * The wrapper carries the list role and each Add carries listitem, so the two have to change
 * together. The index serves only to mark the top row, which goes without a dividing line.
 */
export const Adds = ({ adds }: { adds: readonly WalletAdd[] }) => (
  <SettingsSection title="What came in" table>
    {adds.length ? (
      // biome-ignore lint/a11y/useSemanticElements: of a long list, only some rows are there
      <div role="list" aria-label="Credits added">
        <LongRows plain rowPx={ROW_PX}>
          {adds.map((add, index) => (
            <Add key={add.id} {...add} first={!index} />
          ))}
        </LongRows>
      </div>
    ) : (
      <Nothing>Nobody has added credits yet.</Nothing>
    )}
  </SettingsSection>
);

/**
 * The badge needs both a truthy answer from useDeadline and a date. The second test also narrows
 * pendingUntil, which may be undefined, before it goes to shortDateTime.
 */
function Add({ byName, how, at, pendingUntil, micros, first }: WalletAdd & { first: boolean }) {
  const waits = useDeadline(pendingUntil);
  return (
    <Line role="listitem" first={first}>
      <div className="flex min-w-32 flex-1 flex-col">
        <span className="wrap-anywhere font-medium text-body">{byName}</span>
        <span className="text-muted-foreground">
          {how === 'moved' ? 'Moved from their credits' : 'Bought'} · {shortDate(at)}
        </span>
      </div>
      {waits && pendingUntil !== undefined && (
        <Badge variant="secondary">Ready {shortDateTime(pendingUntil)}</Badge>
      )}
      <span className="min-w-16 text-end font-medium text-body tabular-nums">{usd(micros)}</span>
    </Line>
  );
}

/**
 * One line of the People table, joined from use and limits. usedMicros is absent for someone who
 * only has a limit, and limit is absent for someone who only has use; Person leaves out the half
 * that is missing.
 */
type WalletRow = {
  key: string;
  name: string;
  usedMicros?: number;
  limit?: WalletLimit;
};

/** People by what they used, then those who only have a limit. */
export function rowsOf({ use, limits }: Pick<Wallet, 'use' | 'limits'>): WalletRow[] {
  // Keys take the form `user:<id>` because a limit names its person by such a subject. Without the
  // prefix the two lists would not meet, and a person with both would get two rows.
  const rows = new Map<string, WalletRow>(
    use.map(({ id, name, usedMicros }) => [`user:${id}`, { key: `user:${id}`, name, usedMicros }]),
  );
  // Setting a key that is already in a Map keeps its place, so a limit joins the row of its person
  // without moving it. With use by a and then b, and limits for c and a, the rows come out as a
  // with its limit, b, c.
  for (const limit of limits) {
    const { subject: key, name } = limit;
    // The order of the spread matters: a name from the use list replaces the one in the limit, and
    // usedMicros is carried over. For a person with no use, rows.get gives undefined, which
    // spreads to nothing. The limit comes last, so of two for one subject the later one stays.
    rows.set(key, { key, name, ...rows.get(key), limit });
  }
  return [...rows.values()];
}

type PeopleProps = {
  readonly wallet: Wallet;
  readonly onLimit: ((limit: WalletLimit) => void) | undefined;
};

/**
 * Without onLimit the table is read-only: the buttons go, and so does the spacer that stands in
 * for one in the last line.
 */
export function People({ wallet, onLimit }: PeopleProps) {
  const { business, controls, editLimits, usedMicros, use } = wallet;
  const rows = rowsOf(wallet);
  // What the total holds beyond the people listed. With 10,000,000 in all and people at 4,000,000
  // and 3,000,000, the last line shows the other 3,000,000. A missing total counts as 0, so the
  // result isn't above zero and the line is left out.
  const others = (usedMicros ?? 0) - use.reduce((sum, one) => sum + one.usedMicros, 0);
  return (
    <div className="flex min-w-0 flex-col gap-2.5">
      <SettingsSection title={business ? 'Use by member' : 'People'} table>
        {!rows.length && others <= 0 && <Nothing>No use this month yet.</Nothing>}
        {rows.length > 0 && (
          <LongRows plain rowPx={ROW_PX}>
            {rows.map((row, index) => (
              <Person key={row.key} {...{ row, onLimit }} first={!index} />
            ))}
          </LongRows>
        )}
        {others > 0 && (
          <Line first={!rows.length}>
            <span className="min-w-32 flex-1 text-body text-muted-foreground">
              Apps and other use
            </span>
            <Amount>{usd(others)} used</Amount>
            {/* As wide as the button, whose row ends further out. */}
            {onLimit && <span className="w-15" />}
          </Line>
        )}
      </SettingsSection>
      <Under>
        {controls || editLimits
          ? 'Use this month for each person, and the monthly limit each one can draw.'
          : "Your own use this month. People who control this wallet see everyone's."}
      </Under>
    </div>
  );
}

type PersonProps = { row: WalletRow; first: boolean; onLimit: PeopleProps['onLimit'] };

/**
 * The button hands over the present limit, or a new one with only subject and name when there is
 * none. The row's key can serve as the subject because rowsOf builds both in the same form.
 */
const Person = ({ row: { key, name, usedMicros, limit }, first, onLimit }: PersonProps) => (
  <Line first={first}>
    <Name>{name}</Name>
    <Amount>
      {usedMicros !== undefined && `${usd(usedMicros)} used`}
      {limit && ` · ${sayLimit(limit)}`}
    </Amount>
    {onLimit && (
      <RowButton
        label={`Set ${name}'s limit`}
        onClick={() => onLimit(limit ?? { subject: key, name })}
      >
        Limit
      </RowButton>
    )}
  </Line>
);

/**
 * Only undefined means no limit. A limit of 0 is a real one and is printed as an amount.
 */
const sayLimit = ({ monthlyLimitMicros: limit }: WalletLimit) =>
  limit === undefined ? 'no limit' : `limit ${usd(limit)}`;

type BudgetsProps = {
  readonly budgets: NonNullable<Wallet['budgets']>;
  readonly onLimit: ((limit: WalletLimit) => void) | undefined;
};

/**
 * A budget is set through the same WalletLimit shape as a person's limit, with `project:<id>` as
 * its subject. When there is no budget, monthlyLimitMicros is left out altogether instead of being
 * passed as undefined.
 */
export const Budgets = ({ budgets, onLimit }: BudgetsProps) => (
  <div className="flex min-w-0 flex-col gap-2.5">
    <SettingsSection title="Project budgets" table>
      {!budgets.length && <Nothing>No projects yet.</Nothing>}
      {budgets.map(({ id, name, usedMicros, budgetMicros }, index) => {
        // Reaching the budget is enough to stop, so a budget of 0 counts as stopped even with
        // nothing used. The undefined check keeps a project without a budget from ever counting as
        // stopped.
        const stopped = budgetMicros !== undefined && usedMicros >= budgetMicros;
        // With Tailwind's default spacing and a 16px root, the reserved 1.75rem is 28px; the 7px
        // of padding above and below make it 42px, the same as min-h-10.5 in Line. Change one and
        // the other must follow, or the page jumps as rows are drawn. The auto keyword lets the
        // browser use the last drawn size once it has one.
        return (
          <Line
            key={id}
            first={!index}
            data-state={stopped ? 'stopped' : undefined}
            // The size that it has while out of sight goes without its padding.
            className="[contain-intrinsic-size:auto_1.75rem] [content-visibility:auto]"
          >
            <Name>{name}</Name>
            <Amount className={stopped ? 'text-destructive' : undefined}>
              {usd(usedMicros)} used ·{' '}
              {budgetMicros === undefined
                ? 'no budget'
                : stopped
                  ? `at its ${usd(budgetMicros)} budget, bots stopped`
                  : `budget ${usd(budgetMicros)}`}
            </Amount>
            {onLimit && (
              <RowButton
                label={`Set ${name}'s budget`}
                onClick={() =>
                  onLimit({
                    subject: `project:${id}`,
                    name,
                    ...(budgetMicros !== undefined && { monthlyLimitMicros: budgetMicros }),
                  })
                }
              >
                Budget
              </RowButton>
            )}
          </Line>
        );
      })}
    </SettingsSection>
    <Under>
      Bot turns in each project this month. Unspent budget stays in the server's wallet.
    </Under>
  </div>
);

type LineProps = ComponentProps<'div'> & { first: boolean; 'data-state'?: string | undefined };

/**
 * The divider is a pseudo-element placed against the row, hence relative. A row with a button has
 * less padding at its end, and the spacer in People counts on that: w-15 with pe-4 makes 19 units,
 * as does the button's min-w-17 with pe-2, so the amounts line up. className is merged last, so
 * callers can override.
 */
const Line = ({ first, className, ...props }: LineProps) => (
  <div
    {...props}
    className={cn(
      'relative flex min-h-10.5 min-w-0 flex-wrap items-center gap-x-2 gap-y-0.5 py-1.75 ps-4 pe-4 text-note has-[button]:pe-2',
      !first && 'before:absolute before:inset-x-4 before:top-0 before:h-px before:bg-border',
      className,
    )}
  />
);

const Name = ({ children }: { children: string }) => (
  <span className="wrap-anywhere min-w-32 flex-1 font-medium text-body">{children}</span>
);

/**
 * A className given here replaces the muted colour instead of joining it, so a stopped project is
 * shown in the destructive colour alone.
 */
const Amount = ({
  className,
  children,
}: {
  className?: string | undefined;
  children: ReactNode;
}) => (
  <span className={className ?? 'text-muted-foreground'}>
    <span className="tabular-nums">{children}</span>
  </span>
);

type RowButtonProps = { label: string; children: string; onClick: () => void };

/**
 * The visible word is the same in every row, so the label becomes the accessible name and tells
 * the rows apart. The page test finds the button by it.
 */
const RowButton = ({ label, ...props }: RowButtonProps) => (
  <Button
    size="sm"
    variant="ghost"
    aria-label={label}
    className="ms-auto min-w-17 text-muted-foreground"
    {...props}
  />
);

const Nothing = ({ children }: { children: string }) => (
  <p className="px-4 py-2.75 text-muted-foreground">{children}</p>
);

const Under = ({ children }: { children: string }) => (
  <p className="text-pretty text-muted-foreground text-note">{children}</p>
);
