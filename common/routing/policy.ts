import type { BotModel } from '#common/routing/models.ts';

export const PROMPT_LENGTH = 4000;

export type PresetName = 'balanced' | 'faster' | 'cost' | 'custom';

/** How the model for each request of a bot is chosen. */
export type RoutingPolicy = {
  /** "router" picks among the candidates by the instructions, "fixed" always takes one. */
  mode: 'router' | 'fixed';
  preset: PresetName;
  candidates: string[];
  /** For what no instruction decides; empty without candidates. */
  fallback: string;
  fixed: string;
  /** The instructions, in plain words. */
  prompt: string;
  /** What a preset uses a model for, in a word or two. */
  uses?: Record<string, string>;
};

/** Which model a request goes to, and why. */
export type RoutingChoice = { model: string; fallback: boolean; reason: string };

/** What keeps a policy from being saved, in sentences. */
export function routingErrors(policy: RoutingPolicy, models: readonly BotModel[]): string[] {
  const { mode, candidates, fallback, fixed, prompt } = policy;
  const available = new Set(models.map(({ id }) => id));
  const isRouter = mode === 'router';
  const checks: [boolean, string][] = [
    [!candidates.length, 'Select at least one model for your bots.'],
    [new Set(candidates).size < candidates.length, 'Select each model once.'],
    [!candidates.every((id) => available.has(id)), 'Remove unavailable models before saving.'],
    [
      mode === 'fixed' && !(available.has(fixed) && candidates.includes(fixed)),
      'Choose a selected model.',
    ],
    [
      isRouter && (!prompt.trim() || prompt.length > PROMPT_LENGTH),
      'Add routing instructions, up to 4,000 characters.',
    ],
    [isRouter && !candidates.includes(fallback), 'Choose a fallback from the selected models.'],
  ];
  return checks.flatMap(([fails, sentence]) => (fails ? [sentence] : []));
}

/** The same policy without models that can't be used any more. Presets take all that can. */
export function routingWithModels(policy: RoutingPolicy, ids: readonly string[]): RoutingPolicy {
  const candidates =
    policy.preset === 'custom' ? policy.candidates.filter((id) => ids.includes(id)) : [...ids];
  const kept = (id: string, otherwise: string) => (candidates.includes(id) ? id : otherwise);
  const fallback = kept(policy.fallback, candidates[0] ?? '');
  return { ...policy, candidates, fallback, fixed: kept(policy.fixed, fallback) };
}
