/*
 * Turns a preset that a person picks into the routing policy of a bot. A preset travels as a
 * string value, and routingValue and routingKind translate between the two. routingPreset joins
 * the shared conversation route with the preset's own, drops those whose model isn't available,
 * and writes the rest into a prompt. The fallback is settled from the same routes, so the order of
 * the tables here decides more than how the prompt reads.
 */
import { type BotModel, QUICK_TEXT } from '#common/routing/models.ts';
import type { PresetName, RoutingPolicy } from '#common/routing/policy.ts';

/**
 * routingKind searches this list, so a preset that is left out here can't be found again by its
 * value.
 */
export const ROUTING_PRESETS: readonly {
  value: PresetName;
  label: string;
  description: string;
}[] = [
  {
    value: 'balanced',
    label: 'Balanced',
    description: 'Everyday work first; deeper reasoning when the task needs it.',
  },
  {
    value: 'faster',
    label: 'Faster',
    description: 'Prioritize a quick response for writing and code.',
  },
  {
    value: 'cost',
    label: 'Lower cost',
    description: 'Start small; use a stronger budget model for harder work.',
  },
  {
    value: 'custom',
    label: 'Custom',
    description: 'Your own instructions for choosing a model.',
  },
];

/** One way to choose models, as people pick it. */
export type RoutingOption = {
  value: string;
  name: string;
  description: string;
  /** Its instructions are the person's own. */
  editable: boolean;
  policy?: RoutingPolicy;
};

/** Stands for a bot's own routing where else a model's id stands. */
export const CUSTOM_ROUTER = 'custom-router';

/**
 * "balanced" becomes "router/balanced", while "custom" becomes "custom-router" without a slash.
 */
export const routingValue = (preset: PresetName): string =>
  preset === 'custom' ? CUSTOM_ROUTER : `router/${preset}`;

/** Which preset a value stands for; none for a model's id. */
export const routingKind = (value: string | undefined): PresetName | undefined =>
  ROUTING_PRESETS.find((preset) => routingValue(preset.value) === value)?.value;

/**
 * `id` has to equal a model's id exactly, or the route is dropped. `use` ends up in the policy's
 * `uses`, `when` as a paragraph of its prompt.
 */
type Route = { id: string; use: string; when: string };

/**
 * Part of each preset. Its text speaks of the task rules below, so it has to come first in the
 * prompt.
 */
const conversation: Route = {
  id: 'xai/grok-4.7',
  use: 'Conversation',
  when: "Use Grok 4.7 for conversation, casual questions, humor, companionship, and creative replies where the bot's personality is the main purpose. For a concrete task such as editing, extracting data, or debugging, follow the task rules below even when the request is phrased casually. Keep the bot's configured tone across models.",
};

/**
 * The first route whose model is available becomes the fallback, so the model for general work
 * belongs on top. An id may stand in several presets, but twice in one it would keep only its last
 * `use`. These texts count towards PROMPT_LENGTH, beyond which routingErrors refuses the policy.
 */
const ROUTES: Record<Exclude<PresetName, 'custom'>, Route[]> = {
  balanced: [
    {
      id: 'openai/gpt-6-luna',
      use: 'Everyday work',
      when: 'Use GPT-6 Luna for everyday work: summaries, rewrites, extraction, straightforward questions, small code changes, and simple tool tasks. Prefer it when the task has a clear solution.',
    },
    {
      id: 'openai/gpt-6.1-sol',
      use: 'Complex tasks',
      when: 'Use GPT-6.1 Sol when the work needs deeper reasoning: debugging across files, architecture tradeoffs, multi-step planning with dependencies, difficult math, or reconciling conflicting documents. A long input alone does not need Sol.',
    },
  ],
  faster: [
    {
      id: QUICK_TEXT.id,
      use: 'Quick text',
      when: `Use ${QUICK_TEXT.name} for quick text work: summaries, rewrites, translations, extraction, classification, and short factual answers. Prefer it for non-code tasks.`,
    },
    {
      id: 'openai/gpt-4.1-mini',
      use: 'Code & tools',
      when: 'Use GPT-4.1 mini for direct code answers, debugging, calculations, structured output with a strict schema, and tasks that need several tool calls. Favor a quick useful answer among the listed models rather than a heavyweight reasoning model.',
    },
  ],
  cost: [
    {
      id: 'openai/gpt-5-nano',
      use: 'Simple tasks',
      when: 'Use GPT-5 Nano for small, well-defined tasks: labeling, extracting a few fields, short summaries, basic formatting, and simple factual answers. Prefer it when the task can be completed in a few clear steps.',
    },
    {
      id: 'openai/gpt-6-luna',
      use: 'Harder tasks',
      when: 'Use GPT-6 Luna for code, math, multi-step tool work, long documents, or ambiguous requests that need more reasoning. Keep harder work on this budget model instead of upgrading to a premium model.',
    },
  ],
};

/** A preset's policy for the models that a bot may use. */
export function routingPreset(
  preset: Exclude<PresetName, 'custom'>,
  models: readonly BotModel[],
): RoutingPolicy {
  // Undefined for a model that isn't available, which is how routes are filtered below.
  const nameOf = (id: string) => models.find((model) => model.id === id)?.name;
  const routes = [conversation, ...ROUTES[preset]].filter(({ id }) => nameOf(id) !== undefined);
  // All models stay candidates, even those without a route; only the prompt narrows the choice.
  const candidates = models.map(({ id }) => id);
  // Conversation is passed over, by identity, as it suits no general task. With only Grok and
  // another model that has no route, the first of `models` is taken, even if the prompt names Grok
  // alone. Without models it is empty.
  const fallback = routes.find((route) => route !== conversation)?.id ?? candidates[0] ?? '';
  // Without routes the prompt names the fallback alone. An empty fallback has no name, and flatMap
  // leaves it out of the list.
  const named = routes.length ? routes.map(({ id }) => id) : [fallback];
  const last = nameOf(fallback) ?? 'the selected fallback';
  return {
    mode: 'router',
    preset,
    candidates,
    fallback,
    fixed: fallback,
    prompt: [
      `Use only these models: ${named.flatMap((id) => nameOf(id) ?? []).join(', ')}.`,
      ...routes.map(({ when }) => when),
      `For tasks outside these categories, use ${last}. Use ${last} as the fallback. Do not use models outside the list above.`,
    ].join('\n\n'),
    uses: Object.fromEntries(routes.map(({ id, use }) => [id, use])),
  };
}
