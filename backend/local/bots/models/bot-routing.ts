import { CATALOG } from '#backend/local/bots/models/catalog.ts';
import { readInstructions, sharedWords } from '#backend/local/bots/models/instructions.ts';
import type { ModelSetting } from '#backend/local/bots/tables.ts';
import { prefsOf } from '#backend/local/people/prefs.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { Effort } from '#backend/records/project.ts';
import type { BotRouting } from '#backend/records/routing.ts';
import type { BotModel } from '#common/routing/models.ts';
import {
  type RoutingChoice,
  type RoutingPolicy,
  routingWithModels,
} from '#common/routing/policy.ts';
import { ROUTING_PRESETS, routingPreset } from '#common/routing/presets.ts';

type Maker = Pick<BotRow, 'by_id'>;

/** The models that the bots of its maker may use. */
export function modelsFor(tables: Tables, { by_id }: Maker): BotModel[] {
  const { hiddenModels = [] } = prefsOf(tables, by_id);
  return CATALOG.models.filter(({ id }) => !hiddenModels.includes(id));
}

export function routingOf(tables: Tables, bot: BotRow): BotRouting & { model?: string } {
  const {
    model,
    preset = 'balanced',
    custom,
  } = tables.botModels.get(bot.id) ?? projectSetting(tables, bot);
  const policy = preset === 'custom' ? custom : routingPreset(preset, modelsFor(tables, bot));
  return {
    hidden: prefsOf(tables, bot.by_id).hiddenModels ?? [],
    model,
    policy,
    enabled: model === undefined,
    customPolicy: custom,
  };
}

/** Bots of a project go by its settings, unless somebody has chosen for one of them. */
function projectSetting({ projects }: Tables, { worker, channel_id }: BotRow): ModelSetting {
  const models = worker && projects.get(channel_id)?.models;
  const model = models?.[worker === 'coordinator' ? 'coordinator' : 'threads'];
  return model ? { model } : {};
}

/** How much a bot of a project is to think; nothing leaves it to the model. */
export function effortOf({ projects }: Tables, { worker, channel_id }: BotRow): Effort | undefined {
  const effort = worker && projects.get(channel_id)?.models?.effort;
  return effort?.[worker === 'coordinator' ? 'coordinator' : 'threads'] ?? undefined;
}

/** Which model answers a request to a bot, and why. */
export function chooseModel(tables: Tables, bot: BotRow, request: string): RoutingChoice {
  const { model, policy } = routingOf(tables, bot);
  if (model) return { model, fallback: false, reason: `${bot.name} always takes this model.` };
  return tryPolicy(
    policy ?? routingPreset('balanced', CATALOG.models),
    modelsFor(tables, bot),
    request,
  );
}

/** The instruction that shares most words with the request decides, else the fallback. */
export function tryPolicy(
  policy: RoutingPolicy,
  available: readonly BotModel[],
  request: string,
): RoutingChoice {
  const ids = available.map(({ id }) => id);
  const { mode, candidates, fallback, fixed, prompt, preset } = routingWithModels(policy, ids);
  if (mode === 'fixed' && fixed) {
    return { model: fixed, fallback: false, reason: 'It is the one model of this routing.' };
  }
  const usable = available.filter(({ id }) => candidates.includes(id));
  const [best] = readInstructions(prompt, usable)
    .map((instruction) => ({ ...instruction, shared: sharedWords(request, instruction) }))
    .sort((a, b) => b.shared.length - a.shared.length);
  if (best?.shared.length) {
    const words = best.shared.slice(0, 3).map((word) => `“${word}”`);
    const label = ROUTING_PRESETS.find(({ value }) => value === preset)?.label;
    return {
      model: best.model.id,
      fallback: false,
      reason: `${label} routing takes it for ${words.join(', ')}.`,
    };
  }
  return {
    // All that it chose from may have been turned off since.
    model: fallback || routingPreset('balanced', available).fallback,
    fallback: true,
    reason: 'No routing instruction fits this request.',
  };
}
