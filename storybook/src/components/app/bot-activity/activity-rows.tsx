/*
 * Draws the single entries of the bot activity view: a turn, a decision about speaking up, and a
 * bot with its routines and pull requests. Turns and decisions share the Row frame, with a time, a
 * title and a line of details, and put their own content beneath it. Their statuses go through one
 * badge, which picks its colour from a table. The three exported parts are memoized and keep no
 * state of their own, so what they show follows from their props.
 */
import { memo, type ReactNode } from 'react';
import type { ActiveBot, BotDecision, BotTurn } from '#backend/records/bot-activity.ts';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Disclosure } from '#storybook/src/components/ui/disclosure.tsx';
import { clockTime } from '#storybook/src/lib/format-time.ts';

/**
 * Holds the words of several sources at once: the status of a turn, the status of a tool call and
 * the outcome of a decision for a bot. A word that isn't listed gets the secondary look, so a new
 * status still shows without a change here.
 */
const VARIANTS: Record<string, 'destructive' | 'default'> = {
  error: 'destructive',
  canceled: 'destructive',
  done: 'default',
  say: 'default',
};

const StatusBadge = ({ status }: { readonly status: string }) => (
  <Badge variant={VARIANTS[status] ?? 'secondary'}>{status}</Badge>
);

type RowProps = {
  readonly at: number;
  readonly title: string;
  readonly meta?: string | undefined;
  readonly children?: ReactNode;
};

/**
 * An empty meta draws no paragraph, so the header leaves no gap for it. The children are stacked
 * below, and from the sm width up they are set in from the start edge.
 */
const Row = ({ at, title, meta, children }: RowProps) => (
  <article className="min-w-0 border-b px-4 py-3 text-note">
    <header className="flex flex-wrap items-baseline gap-x-3 gap-y-0.5">
      <time className="font-mono text-caption text-muted-foreground">{clockTime(at)}</time>
      <h3 className="wrap-anywhere min-w-0 font-medium">{title}</h3>
      {meta && <p className="wrap-anywhere min-w-0 text-caption text-muted-foreground">{meta}</p>}
    </header>
    <div className="mt-1.5 flex min-w-0 flex-col items-start gap-1.5 sm:ps-21">{children}</div>
  </article>
);

/**
 * max is the hand-off ceiling of the whole report, not of this turn. A turn with 2 hops under a
 * ceiling of 5 reads "hand-offs 2/5".
 */
type TurnRowProps = { readonly turn: BotTurn; readonly max: number };

/** What a bot did at one go. */
export const TurnRow = memo(({ turn, max }: TurnRowProps) => {
  // The field named for is read as turn.for further down, because for is a reserved word and can't
  // be a variable name. Since the component is memoized, a turn that changed has to arrive as a
  // new object; one altered in place would go on showing its old state.
  const { at, bot, where, kind, hops, limited, status, error, text, tools, approvals } = turn;
  // Tool calls and approvals have a status of their own, renamed to went so that it doesn't hide
  // the turn's status. Error, text and tools don't exclude each other: a turn that failed still
  // shows what it had said and called.
  return (
    <Row
      at={at}
      title={`${bot} in #${where}`}
      meta={`${kind} · for ${turn.for} · hand-offs ${hops}/${max}${limited ? ' · limited' : ''}`}
    >
      <StatusBadge status={status} />
      {error && <p className="wrap-anywhere text-destructive">{error}</p>}
      {text && <p className="wrap-anywhere whitespace-pre-wrap text-muted-foreground">{text}</p>}
      {tools.map(({ tool, arg, output, status: went }, index) => (
        <Disclosure
          // biome-ignore lint/suspicious/noArrayIndexKey: calls only join at the end
          key={index}
          className="w-full"
          label={
            <>
              <StatusBadge status={went} /> {tool}
              {arg && ` ${arg}`}
            </>
          }
        >
          {output && <pre className="wrap-anywhere whitespace-pre-wrap font-mono">{output}</pre>}
        </Disclosure>
      ))}
      {approvals.map(({ status: went, what }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they only join at the end
        <p key={index} className="wrap-anywhere text-caption">
          Approval ({went}): {what}
        </p>
      ))}
    </Row>
  );
});

/**
 * Takes a fraction, so 0.236 becomes 24%. Nothing is clamped: a score of 1.2 would read 120%.
 */
const percent = (score: number) => `${Math.round(score * 100)}%`;

/** Whether bots were to speak up, and what spoke for it. */
export const DecisionRow = memo(({ decision }: { readonly decision: BotDecision }) => {
  // The emoji joins the model in the details line only when there is one. The error and the bots
  // are drawn independently, so scores show beside an error if the decision has both.
  const { at, why, where, model, emoji, error, bots } = decision;
  return (
    <Row at={at} title={`${why} in #${where}`} meta={emoji ? `${model} · ${emoji}` : model}>
      {error && <p className="wrap-anywhere text-destructive">{error}</p>}
      {bots.map(({ key, name, quiet, react, say, annoyance, outcome }) => (
        <p key={key} className="flex flex-wrap items-center gap-x-3 font-mono text-caption">
          <span className="w-28 truncate">{name}</span>
          <span>quiet {percent(quiet)}</span>
          <span>react {percent(react)}</span>
          <span>say {percent(say)}</span>
          <span>annoyance {percent(annoyance)}</span>
          <StatusBadge status={outcome} />
        </p>
      ))}
    </Row>
  );
});

/** A bot and what it has to do. */
export const BotLine = memo(({ bot }: { readonly bot: ActiveBot }) => {
  // The bot and its routines each have a paused flag; the routine's is renamed to rests below so
  // that the two aren't mixed up.
  const { name, role, where, model, paused, ready, owes_report, routines, pull_requests } = bot;
  // Conditions that don't hold leave false in the list, and the filter drops these before joining.
  // A ready bot in "general" that is paused and owes nothing reads "#general", its model and
  // "paused", with no stray dots between. An empty model would be dropped in the same way.
  const state = [
    `#${where}`,
    model,
    paused && 'paused',
    !ready && 'not ready',
    owes_report && 'owes its lead a report',
  ];
  // A paused routine still shows its next time, with the word paused after it. Pull requests are
  // keyed by their url, so one bot must not list the same url twice.
  return (
    <div className="min-w-0 px-4 py-2 text-note">
      <p className="flex flex-wrap items-center gap-2">
        <span className="wrap-anywhere font-medium">{name}</span>
        <Badge variant="secondary">{role}</Badge>
        <span className="wrap-anywhere text-caption text-muted-foreground">
          {state.filter(Boolean).join(' · ')}
        </span>
      </p>
      <div className="wrap-anywhere ps-4 text-caption text-muted-foreground">
        {routines.map(({ text, due_at, paused: rests, last }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they have no names
          <p key={index}>
            Routine: {text} (next {clockTime(due_at)}
            {rests && ', paused'}
            {last && `, last ${last}`})
          </p>
        ))}
        {pull_requests.map(({ url, checks, fixes }) => (
          <p key={url}>
            Watching {url}: checks {checks}, {fixes} fixes
          </p>
        ))}
      </div>
    </div>
  );
});
