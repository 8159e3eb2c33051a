import type { BotModel } from '#common/routing/models.ts';
import type { RoutingOption } from '#common/routing/presets.ts';
import { collapseSpaces } from '#common/texts/spaces.ts';
import { modelMaker, providerLabel } from '#storybook/src/lib/brands/model-makers.ts';

/** These makers come first, in this order. */
const FIRST = ['anthropic', 'openai'];

export const makerLabel = (model: BotModel) => providerLabel(modelMaker(model));

export const fullName = (model: BotModel) => `${makerLabel(model)} · ${model.name}`;

/** What stands for a bot's model: the name of a routing, of a model, or why there is none. */
export function modelLabel(
  models: readonly BotModel[],
  value: string | undefined,
  routing?: { readonly options: readonly RoutingOption[] },
): string {
  const route = routing?.options.find((option) => option.value === value);
  if (route) return route.name;
  if (value === undefined) return 'Automatic';
  const model = models.find(({ id }) => id === value);
  return model ? fullName(model) : `${value} · unavailable`;
}

/** Models by who made them. */
export function groupByProvider(models: readonly BotModel[]): [maker: string, BotModel[]][] {
  const groups = new Map<string, BotModel[]>();
  for (const model of models) {
    const maker = modelMaker(model);
    groups.set(maker, [...(groups.get(maker) ?? []), model]);
  }
  const rank = (maker: string) => (FIRST.includes(maker) ? FIRST.indexOf(maker) : FIRST.length);
  return [...groups].sort(
    ([a], [b]) => rank(a) - rank(b) || providerLabel(a).localeCompare(providerLabel(b)),
  );
}

/** Whether somebody has written just the name of a model, which is what they mean then. */
export function isNamed(model: BotModel, search: string): boolean {
  const words = collapseSpaces(search).toLowerCase();
  return [model.name, model.id, fullName(model), `${makerLabel(model)} ${model.name}`].some(
    (name) => name.toLowerCase() === words,
  );
}

/** 1 when each word that is searched for stands somewhere in the entry, else 0. */
export function matchWords(value: string, search: string, keywords: readonly string[]): 0 | 1 {
  const text = [value, ...keywords].join(' ').toLowerCase();
  const words = search.toLowerCase().split(/\s+/);
  return words.every((word) => text.includes(word)) ? 1 : 0;
}
