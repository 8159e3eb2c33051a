/*
 * Shows how many tokens a project's bots have used, as a total and then split by thread and by
 * model. While usage loads, or when nothing has been counted, a line of text takes the place of
 * the figures. Both splits go through the same list, so model rows are first given a readable name
 * to match the shape of thread rows.
 */
import type { ProjectUsage } from '#backend/records/billing.ts';
import type { BotModel } from '#common/routing/models.ts';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/**
 * Shortens large counts to one decimal at most: 1234 becomes 1.2K and 1500000 becomes 1.5M. Made
 * once, because building a formatter costs more than using it.
 */
const compact = new Intl.NumberFormat('en', { notation: 'compact', maximumFractionDigits: 1 });

type UsageSectionProps = {
  /** Nothing while it loads. */
  readonly usage: ProjectUsage | undefined;
  /**
   * Only used to turn model ids into names, so a model missing here still gets its row.
   */
  readonly models: readonly Pick<BotModel, 'id' | 'name'>[];
};

/** What the bots of a project have read and written. */
export function UsageSection({ usage, models }: UsageSectionProps) {
  if (!usage) return <p role="status">Loading usage…</p>;
  // A total of 0 lands here too, so the lists below are never drawn for a project without use.
  if (!usage.tokens) {
    return (
      <p className="text-muted-foreground">
        Nothing counted yet. Use shows here from the next bot reply in this project.
      </p>
    );
  }
  // Tries the known models first, then the last part of the id: an unlisted `vendor/model-x` shows
  // as `model-x`, and an id without a slash shows whole.
  const nameOf = (id: string) =>
    id === 'default'
      ? 'Automatic'
      : (models.find((model) => model.id === id)?.name ?? id.split('/').at(-1) ?? id);
  return (
    <div className="flex min-w-0 flex-col gap-5">
      <p className="text-pretty text-muted-foreground">
        <span className="font-semibold text-foreground text-title tabular-nums">
          {compact.format(usage.tokens)}
        </span>{' '}
        tokens used by this project’s bots, counted since this view was added.
      </p>
      <Rows title="By thread" rows={usage.threads} />
      <Rows
        title="By model"
        rows={usage.models.map((model) => ({ ...model, name: nameOf(model.id) }))}
      />
    </div>
  );
}

/**
 * Takes rows in the shape of threads. Replies get the singular only at exactly 1, so 0 reads "0
 * replies".
 */
const Rows = ({ title, rows }: { title: string; rows: ProjectUsage['threads'] }) => (
  <SettingsSection title={title} table>
    <ul aria-label={title}>
      {rows.map(({ id, name, turns, tokens }) => (
        <li
          key={id}
          className="flex min-h-10 min-w-0 items-center gap-x-4 px-4 py-1.5 text-note not-first:border-t"
        >
          <span className="wrap-anywhere min-w-0 flex-1 font-medium text-body">{name}</span>
          <span className="shrink-0 text-muted-foreground tabular-nums">
            {turns === 1 ? '1 reply' : `${compact.format(turns)} replies`}
          </span>
          <span className="w-14 shrink-0 text-end tabular-nums">{compact.format(tokens)}</span>
        </li>
      ))}
    </ul>
  </SettingsSection>
);
