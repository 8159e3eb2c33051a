/** Where credits went: by meter, by project and app, by bot and by model. */
import type { PlanStatus } from '#backend/records/billing.ts';
import { LEAST_SHOWN } from '#storybook/src/lib/usage/money.ts';

export type SplitRow = {
  key: string;
  label: string;
  /** None where it can't be counted. */
  micros?: number | undefined;
  detail?: string | undefined;
};

export type UsageSplit = { id: string; label: string; rows: SplitRow[] };

/** Prices for a status that tells none, in micros. */
const NEURON_MICROS = 11;
/**
 * 100,000 micros an hour, or about 27.8 a second.
 */
const SANDBOX_SECOND_MICROS = 100_000 / 3_600;

type MeterRow = {
  label: string;
  /**
   * The first also gives the row its key; costs and quantities of those found are summed.
   */
  meters: [string, ...string[]];
  /**
   * When the status has null for "hosted", such a row is shown without an amount.
   */
  hosted?: true;
  detail?: (quantity: number) => string;
};

const METER_ROWS: MeterRow[] = [
  { label: 'Bot AI', meters: ['aiNeurons'] },
  { label: 'Bot sandbox time', meters: ['sandboxSeconds'], detail: hours },
  { label: 'App AI', meters: ['hostedAiNeurons'], hosted: true },
  {
    label: 'App requests',
    meters: ['hostedRequests'],
    hosted: true,
    detail: (quantity) => `${count(quantity)} requests`,
  },
  {
    label: 'App compute',
    meters: ['hostedCpuMs'],
    hosted: true,
    detail: (quantity) => `${(quantity / 3_600_000).toFixed(1)} CPU hours`,
  },
  {
    label: 'App storage',
    meters: ['hostedD1ByteDays', 'hostedR2ByteDays', 'hostedKvByteDays'],
    hosted: true,
    detail: () => 'Databases, files and key-value data',
  },
  { label: 'App sandbox time', meters: ['hostedSandboxSeconds'], hosted: true, detail: hours },
];

export function hours(seconds: number): string {
  // From ten hours on the decimal goes: 35,999 seconds still read "10.0 hours", 36,000 read "10
  // hours".
  return `${(seconds / 3_600).toFixed(seconds >= 36_000 ? 0 : 1)} hours`;
}

export function count(number: number): string {
  if (number >= 1_000_000) return `${(number / 1_000_000).toFixed(2)}M`;
  if (number >= 1_000) return `${(number / 1_000).toFixed(1)}K`;
  return String(Math.round(number));
}

/** Adds up what belongs together; the first of it says how the row is called. */
function createRows() {
  const rows = new Map<string, SplitRow & { micros: number }>();
  return {
    rows,
    add(key: string, micros: number, label: string, detail?: string) {
      const row = rows.get(key) ?? { key, label, detail, micros: 0 };
      // Setting a key again keeps its place in the Map, so rows of equal cost stay in the order
      // they first came.
      rows.set(key, { ...row, micros: row.micros + micros });
    },
  };
}

export function splitsOf(status: PlanStatus, used: number): UsageSplit[] {
  const { breakdown = [], names, hosted } = status;
  const price = priceIn(status);
  // Null means that apps can't be counted, and leaves this undefined. A status without "hosted"
  // counts as having no apps, with a total of 0.
  const apps = hosted === null ? undefined : (hosted?.projects ?? []);
  const hostedTotal = apps?.reduce((sum, { costMicros = 0 }) => sum + costMicros, 0);
  const [projects, bots, models] = [createRows(), createRows(), createRows()];
  const total = { unnamed: 0, inProjects: 0, sandbox: 0 };

  for (const { source, model, aiNeurons = 0, sandboxSeconds = 0 } of breakdown) {
    const ai = aiNeurons * price.neuron;
    const sandbox = sandboxSeconds * price.second;
    const cost = ai + sandbox;
    total.sandbox += sandbox;
    // Models get the AI part alone. Sandbox time is gathered in a row of its own below, so that no
    // cost is counted twice.
    if (model) models.add(model, ai, model);
    const named = source === undefined ? undefined : names[source];
    if (source !== undefined && named?.kind === 'project') {
      projects.add(source, cost, named.name, 'Bots in this project');
      total.inProjects += cost;
      // Use inside a project skips the steps for bots below and reaches their split as one sum,
      // "projects".
      continue;
    }
    if (source !== undefined && named?.kind === 'bot') bots.add(source, cost, named.name);
    else total.unnamed += cost;
    // Named bots and unnamed use both land here, so the split by project covers the same cost as
    // the one by bot.
    projects.add('elsewhere', cost, 'Bots outside projects', 'In DMs and channels');
  }
  for (const { projectId, slug, costMicros = 0 } of apps ?? []) {
    // The prefix keeps an app apart from the bots of a project with the same id; without it the
    // two would merge into one row.
    projects.add(`app:${projectId}`, costMicros, slug, 'App you host');
  }

  const appsRow: SplitRow = { key: 'apps', label: 'Apps you host', micros: hostedTotal };
  // Undefined isn't 0: apps that can't be counted keep their row, while a total of 0 drops it.
  const appsBeside = hostedTotal === 0 ? [] : [appsRow];
  if (total.inProjects > 0) {
    const why = "The split by bot isn't kept inside a project";
    bots.add('projects', total.inProjects, 'Bots in projects', why);
  }
  if (total.unnamed > 0) {
    const why = 'Bots that were removed, or use with no bot named';
    bots.add('other', total.unnamed, 'Other bots', why);
  }
  if (total.sandbox > 0) {
    const why = "Not AI: the time a bot's sandbox was up";
    models.add('sandbox', total.sandbox, 'Sandbox time', why);
  }

  const meters = finish('meters', 'Meters', meterRows(status), used);
  const all = [
    meters,
    finish(
      'projects',
      'Projects and apps',
      [...projects.rows.values(), ...(apps ? [] : [appsRow])],
      used,
    ),
    finish('bots', 'Bots', [...bots.rows.values(), ...appsBeside], used),
    finish('models', 'Models', [...models.rows.values(), ...appsBeside], used),
  ];
  // A split with nothing but the rest tells nothing. If all four are like that, the meters stand
  // for them, so that one "Not split yet" is shown and not four.
  const telling = all.filter(({ rows }) => rows.some(({ key }) => key !== REST));
  return telling.length ? telling : meters.rows.length ? [meters] : [];
}

const meterOf = ({ meters = [] }: PlanStatus, name: string) =>
  meters.find(({ meter }) => meter === name);

function priceIn(status: PlanStatus) {
  const priceOf = (name: string, otherwise: number) => {
    const meter = meterOf(status, name);
    // What was charged for one unit: 200,000 micros for 10,000 neurons make 20 each, in place of
    // the default 11. A quantity of 0 takes the default too, since it can't be divided by.
    return meter && meter.quantity > 0 ? meter.costMicros / meter.quantity : otherwise;
  };
  return {
    neuron: priceOf('aiNeurons', NEURON_MICROS),
    second: priceOf('sandboxSeconds', SANDBOX_SECOND_MICROS),
  };
}

function meterRows(status: PlanStatus): SplitRow[] {
  return METER_ROWS.flatMap(({ label, meters: [key, ...others], hosted, detail }) => {
    // Without micros the row passes the filter in "finish", which would drop a 0.
    if (hosted && status.hosted === null) return [{ key, label }];
    // Meters that the status doesn't have fall out here, and a row with none of its meters is left
    // out.
    const found = [key, ...others].flatMap((name) => meterOf(status, name) ?? []);
    if (!found.length) return [];
    const sum = (field: 'costMicros' | 'quantity') =>
      found.reduce((total, meter) => total + meter[field], 0);
    return [{ key, label, micros: sum('costMicros'), detail: detail?.(sum('quantity')) }];
  });
}

/**
 * Marks the row that "finish" adds, by which "splitsOf" knows a split that holds nothing else.
 */
const REST = 'rest';

/** Sorts the rows, and names what none of them accounts for. */
export function finish(id: string, label: string, rows: SplitRow[], used: number): UsageSplit {
  // Counted over all rows, also those too small to be shown: 10,000 used less a row of 4,999
  // leaves 5,001. Rows without an amount count as 0.
  const rest = used - rows.reduce((sum, { micros = 0 }) => sum + micros, 0);
  // Rows without an amount stay, and sort as -1, below those that have one.
  const shown = rows
    .filter(({ micros }) => micros === undefined || micros >= LEAST_SHOWN)
    .sort((a, b) => (b.micros ?? -1) - (a.micros ?? -1));
  // Added after sorting, so it comes last however large it is. Rows that add up to more than was
  // used make it negative, and then there is none.
  if (rest >= LEAST_SHOWN) {
    shown.push({
      key: REST,
      label: 'Not split yet',
      detail: "Use Platform counted that isn't in a line above",
      micros: rest,
    });
  }
  return { id, label, rows: shown };
}
