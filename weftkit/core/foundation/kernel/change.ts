/**
 * The one way on which a component's value changes: its owner hears of it first, may refuse, and
 * writes it where the owner holds the value.
 */
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import {
  createDetails,
  type GivenDetails,
  type InputSource,
  withSource,
} from '#weftkit/core/foundation/kernel/details.ts';
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import { isDestroying } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import { inputSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { watchers } from '#weftkit/core/foundation/kernel/watchers.ts';

type Context<State extends object> = Pick<
  PrimitiveContext<object, State>,
  'id' | 'store' | 'options' | 'onOptions'
>;
type Details = GivenDetails & { readonly [field: string]: unknown };
type SourceOf = (reason: string, event?: Event) => InputSource;

/** Gives the function that asks for a change and tells whether it went ahead. */
export function changeFrom<State extends object>(context: Context<State>, sourceOf: SourceOf) {
  const { store } = context;
  const changing = new Map<string, unknown>();
  const requests = new Map<string, number>();
  /** What was asked of an owner who holds the value, until the next options tell. */
  const awaited = new Map<string, { value: unknown; source: InputSource }>();

  context.onOptions((_options, patch) => {
    let landed: InputSource | undefined;
    for (const [key, { value, source }] of awaited) {
      if (!patch || !Object.hasOwn(patch, key)) continue;
      awaited.delete(key);
      if (sameValue(Reflect.get(patch, key), value)) landed = source;
    }
    return landed;
  });

  return <Key extends keyof State & string>(key: Key, value: State[Key], details: Details) => {
    if (changing.has(key) && sameValue(changing.get(key), value)) return false;
    const request = (requests.get(key) ?? 0) + 1;
    requests.set(key, request);
    const previous = store.get()[key];
    if (sameValue(previous, value)) return false;

    const source = details.source ?? sourceOf(details.reason, details.event);
    const full = createDetails(details, source);
    const controlled = Reflect.get(context.options(), key) !== undefined;
    const outer = changing.has(key) ? { value: changing.get(key) } : undefined;
    changing.set(key, value);
    try {
      withSource(source, () => {
        tell(context, key, 'Change', value, full);
        // Whoever asks for another value while it's being told wins.
        if (full.canceled || controlled || requests.get(key) !== request) return;
        const patch: Partial<State> = {};
        patch[key] = value;
        store.set(patch);
      });
    } finally {
      if (outer) changing.set(key, outer.value);
      else changing.delete(key);
    }
    if (full.canceled) return false;
    watchers.change?.(context.id, key, value, full, previous);
    if (controlled) awaited.set(key, { value, source });
    return true;
  };
}

export const createChange = <State extends object>(
  context: Context<State>,
  sourceOf: SourceOf = inputSource(),
) => changeFrom(context, sourceOf);

/** Gives the function that reports the last value of a gesture that went through many. */
export function createCommit<State extends object>(
  context: Context<State>,
  sourceOf: SourceOf = inputSource(),
) {
  return <Key extends keyof State & string>(key: Key, value: State[Key], details: Details) => {
    if (isDestroying()) return;
    const source = details.source ?? sourceOf(details.reason, details.event);
    const full = createDetails(details, source, false);
    withSource(source, () => tell(context, key, 'Commit', value, full));
    watchers.commit?.(context.id, key, value, full);
  };
}

/** Calls the option `on<Key>Change` or `on<Key>Commit`. */
function tell(
  { options }: Pick<PrimitiveContext<object>, 'options'>,
  key: string,
  of: 'Change' | 'Commit',
  value: unknown,
  details: object,
) {
  const callback = Reflect.get(options(), `on${key.charAt(0).toUpperCase()}${key.slice(1)}${of}`);
  if (typeof callback === 'function') callback(value, details);
}
