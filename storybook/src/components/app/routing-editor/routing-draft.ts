/** How a person's own routing changes while it is edited. */
import type { BotModel } from '#common/routing/models.ts';
import type { RoutingPolicy } from '#common/routing/policy.ts';

/** Where the editing of a policy begins: a preset keeps the models that it takes, and its words. */
export function ownPolicy(policy: RoutingPolicy): RoutingPolicy {
  // A policy that is already custom comes back as the very same object, with its `uses` and mode
  // untouched.
  if (policy.preset === 'custom') return policy;
  const { candidates, uses = {}, fallback } = policy;
  // Only candidates with a use, or the fallback, stay: of a, b and c with a use for a and fallback
  // c, a and c remain.
  return {
    ...policy,
    mode: 'router',
    preset: 'custom',
    candidates: candidates.filter((id) => uses[id] || id === fallback),
    uses: {},
  };
}

/**
 * Taking the id out first prevents duplicates and puts a newly chosen model last.
 */
export function withModel(policy: RoutingPolicy, id: string, on: boolean): Partial<RoutingPolicy> {
  const others = policy.candidates.filter((one) => one !== id);
  const candidates = on ? [...others, id] : others;
  // A fallback that was just unchosen gives way to the first model left, or to an empty string
  // when none is.
  const fallback = candidates.includes(policy.fallback) ? policy.fallback : (candidates[0] ?? '');
  return { candidates, fallback, fixed: fallback };
}

export const withAll = (
  { fallback }: RoutingPolicy,
  models: readonly BotModel[],
): Partial<RoutingPolicy> => ({
  candidates: models.map(({ id }) => id),
  fallback: fallback || (models[0]?.id ?? ''),
});

export const WITH_NONE: Partial<RoutingPolicy> = { candidates: [], fallback: '', fixed: '' };

export function isSamePolicy(a: RoutingPolicy, b: RoutingPolicy): boolean {
  // Sorting makes the key order of `uses` irrelevant, while the order of candidates still counts.
  const plain = ({ uses = {}, ...policy }: RoutingPolicy) =>
    JSON.stringify([
      policy.mode,
      policy.preset,
      policy.candidates,
      policy.fallback,
      policy.fixed,
      policy.prompt,
      Object.entries(uses).sort(),
    ]);
  return plain(a) === plain(b);
}
