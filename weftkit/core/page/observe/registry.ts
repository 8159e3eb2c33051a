/**
 * Every component on the page, under a short name that stays its own: "c1", "c2" and so on.
 *
 * It's the only way in which the page agent sees the page. The kernel tells it of components and their
 * changes, and knows nothing of it. A component that comes back, as a tab's fields do, takes back the
 * ref that it had.
 */
import type {
  AnyDefinition,
  PrimitiveInstance,
} from '#weftkit/core/foundation/kernel/definition.ts';
import type {
  ChangeDetails,
  CommitDetails,
  InputSource,
} from '#weftkit/core/foundation/kernel/details.ts';
import type { Part } from '#weftkit/core/foundation/kernel/slot.ts';
import { watchEarlier, watchers } from '#weftkit/core/foundation/kernel/watchers.ts';
import type { AgentComponent } from '#weftkit/core/page/agent/agent-types.ts';
import { isOffLimits, isSecret } from '#weftkit/core/page/agent/guard.ts';
import { componentLabel, rowOf } from '#weftkit/core/page/observe/labels.ts';

export type BoundPart = Part & { readonly el: HTMLElement };

/** What is left to tell of a part that may have gone by now. */
export type SeenPart = Pick<BoundPart, 'slot' | 'key' | 'props' | 'el'>;

export type RegistryEntry = {
  ref: string;
  readonly id: string;
  readonly component: string;
  readonly definition: AnyDefinition;
  /** Weakly: nothing stays because an agent might ask for it. */
  readonly instance: WeakRef<PrimitiveInstance>;
  /** What its values were when the gesture began that still changes them. */
  readonly started: Map<string, unknown>;
  /** Once private, always private. */
  secret: boolean;
  offLimits: boolean;
  label: string | undefined;
  row: string | undefined;
  /** What it's known by when it comes back; nothing before somebody looked at it. */
  key: string | undefined;
};

export type AgentChange = {
  readonly ref: string;
  readonly component: string;
  readonly id: string;
  readonly key: string;
  readonly value: unknown;
  readonly previous: unknown;
  readonly reason: string;
  readonly source: InputSource;
  readonly label?: string;
  readonly row?: string;
};

export type ChangeListener = (change: AgentChange, parts: readonly BoundPart[]) => void;

export const REDACTED = '[redacted]';

const RETIRED_LIMIT = 500;
const OFF_PAGE_LIMIT = 50;

const PRIVATE_FIELD =
  /\b(password|current-password|new-password|one-time-code|cc-[a-z-]+)(?![\w-])/i;

/** By ref, in the order in which they came. */
export const entries = new Map<string, RegistryEntry>();
/** The last state of components that left, the oldest first. */
export const offPage = new Map<string, AgentComponent>();

const byId = new Map<string, RegistryEntry>();
const parts = new WeakMap<object, ReadonlyMap<string, Part>>();
/** Refs that like components left behind, with the count at which they did. */
const retired = new Map<string, { readonly at: number; readonly refs: string[] }>();
const listeners = new Map<ChangeListener, boolean>();
let count = 0;

/** Begins to hear of components, those that are there already included. */
export function install() {
  if (typeof document === 'undefined' || watchers.add) return;
  watchers.add = watch;
  watchers.change = report;
  watchers.commit = settle;
  watchEarlier();
}

/** `steps` hears a gesture's every step; else one change is told when it ends. */
export function listen(listener: ChangeListener, steps = false) {
  install();
  listeners.set(listener, steps);
  return () => {
    listeners.delete(listener);
  };
}

export function elementsOf(ref: string): HTMLElement[] {
  const instance = entries.get(ref)?.instance.deref();
  return instance ? bound(instance).map(({ el }) => el) : [];
}

/** The parts that are in the page. They keep their elements, also where these go while somebody waits. */
export function bound(instance: object): BoundPart[] {
  const found: BoundPart[] = [];
  for (const part of parts.get(instance)?.values() ?? []) {
    const { el } = part;
    if (el?.isConnected) found.push(Object.create(part, { el: { value: el } }));
  }
  return found;
}

/** The keys that tell what a component holds. */
export const stateKeys = ({ definition }: RegistryEntry, state: object): readonly string[] =>
  definition.controlled ?? ['open', 'value', 'checked'].filter((key) => Object.hasOwn(state, key));

export const setterOf = (key: string) => `set${key.charAt(0).toUpperCase()}${key.slice(1)}`;

/** A private value, unless there is none. */
export const redact = ({ secret }: RegistryEntry, value: unknown) =>
  secret && value !== '' && value !== null && value !== undefined ? REDACTED : value;

/** Looks at a component anew. One that came back takes its old ref here. */
export function remember(entry: RegistryEntry, seen: readonly BoundPart[]) {
  const elements = seen.map(({ el }) => el);
  entry.label = componentLabel(seen);
  entry.row = rowOf(seen);
  entry.secret ||= isSecret(elements) || elements.some(isPrivateField);
  entry.offLimits = isOffLimits(elements) || elements.every(isHiddenInput);
  const isFirst = entry.key === undefined;
  entry.key = [entry.component, entry.label, entry.row].join('|');
  if (isFirst) takeBack(entry, entry.key);
}

/** The component left, or is gone without a word. */
export function retire(entry: RegistryEntry) {
  const { ref, id, key } = entry;
  if (entries.get(ref) !== entry) return;
  entries.delete(ref);
  if (byId.get(id) === entry) byId.delete(id);
  if (key === undefined || entry.secret || entry.offLimits) return;

  const queue = retired.get(key);
  // Only what left together may be told apart by its order.
  if (queue?.at === count) {
    queue.refs.push(ref);
  } else {
    retired.delete(key);
    retired.set(key, { at: count, refs: [ref] });
    dropOldest(retired, RETIRED_LIMIT);
  }

  const state = entry.instance.deref()?.get();
  const keys = state ? stateKeys(entry, state).filter((name) => name !== 'open') : [];
  if (!state || !keys.length) return;
  const last: Record<string, unknown> = {};
  for (const name of keys) {
    if (name === 'value' || state[name] !== '') last[name] = state[name] ?? null;
  }
  offPage.delete(ref);
  offPage.set(ref, {
    ref,
    component: entry.component,
    offPage: true,
    actions: [],
    ...(entry.label !== undefined && { label: entry.label }),
    ...(entry.row !== undefined && { row: entry.row }),
    ...last,
  });
  dropOldest(offPage, OFF_PAGE_LIMIT);
}

/** Somebody else sits at the page now: what it held before is nothing to them. */
export function forgetGone() {
  offPage.clear();
  retired.clear();
}

function watch(
  instance: PrimitiveInstance,
  instanceParts: ReadonlyMap<string, Part>,
  definition: AnyDefinition,
) {
  const entry: RegistryEntry = {
    ref: `c${++count}`,
    id: instance.id,
    component: definition.label ?? definition.name,
    definition,
    instance: new WeakRef(instance),
    started: new Map(),
    secret: definition.agent?.secret ?? false,
    offLimits: false,
    label: undefined,
    row: undefined,
    key: undefined,
  };
  entries.set(entry.ref, entry);
  byId.set(entry.id, entry);
  parts.set(instance, instanceParts);
  return () => retire(entry);
}

function report(
  id: string,
  key: string,
  value: unknown,
  details: ChangeDetails,
  previous: unknown,
) {
  const entry = listeners.size ? byId.get(id) : undefined;
  if (!entry) return;
  const { started } = entry;
  const { source } = details;
  const isStep =
    (entry.definition.commits?.includes(key) ?? false) &&
    source !== 'programmatic' &&
    source !== 'agent';
  if (isStep && !started.has(key)) started.set(key, previous);
  // Whoever waits for the end has just seen this one.
  if (!isStep && started.has(key)) started.set(key, value);
  send(entry, key, value, previous, details, (steps) => steps || !isStep);
}

function settle(id: string, key: string, value: unknown, details: CommitDetails) {
  const entry = listeners.size ? byId.get(id) : undefined;
  if (!entry?.started.has(key)) return;
  const first = entry.started.get(key);
  entry.started.delete(key);
  send(entry, key, value, first, details, (steps) => !steps);
}

function send(
  entry: RegistryEntry,
  key: string,
  value: unknown,
  previous: unknown,
  { reason, source }: CommitDetails,
  isFor: (steps: boolean) => boolean,
) {
  const instance = entry.instance.deref();
  if (!instance) return;
  const seen = bound(instance);
  if (seen.length) remember(entry, seen);
  const { secret, label, row } = entry;
  const change: AgentChange = {
    ref: entry.ref,
    component: entry.component,
    id: entry.id,
    key,
    value: secret ? REDACTED : value,
    previous: secret ? REDACTED : previous,
    reason,
    source,
    ...(label !== undefined && { label }),
    ...(row !== undefined && { row }),
  };
  for (const [listener, steps] of [...listeners]) if (isFor(steps)) listener(change, seen);
}

function takeBack(entry: RegistryEntry, key: string) {
  const queue = retired.get(key);
  const ref = queue?.refs.shift();
  if (!queue || !ref) return;
  if (!queue.refs.length) retired.delete(key);
  offPage.delete(ref);
  entries.delete(entry.ref);
  entry.ref = ref;
  entries.set(ref, entry);
}

const isPrivateField = (element: Element) =>
  PRIVATE_FIELD.test(
    `${element.getAttribute('type') ?? ''} ${element.getAttribute('autocomplete') ?? ''}`,
  );

const isHiddenInput = (element: Element) => element.matches('input[type=hidden]');

function dropOldest(map: Map<string, unknown>, limit: number) {
  for (const key of map.keys()) {
    if (map.size <= limit) return;
    map.delete(key);
  }
}
