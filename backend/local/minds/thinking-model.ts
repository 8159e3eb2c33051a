import { GREETING } from '#backend/local/bots/jobs/welcome-job.ts';
import { chooseModel, modelsFor, routingOf } from '#backend/local/bots/models/bot-routing.ts';
import { CATALOG } from '#backend/local/bots/models/catalog.ts';
import { priceOfModel } from '#backend/local/bots/models/prices.ts';
import { isForScript } from '#backend/local/bots/setup/profile-tool.ts';
import { keyOf } from '#backend/local/minds/keys.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import { readConnectorCommand } from '#common/connector-command.ts';
import { QUICK_TEXT } from '#common/routing/models.ts';
import type { RoutingChoice } from '#common/routing/policy.ts';

const MAKER = 'anthropic/';

/** The model that thinks for whoever asks a bot; nothing where there is no key for it. */
export function thinkingModel(
  backend: Backend,
  bot: BotRow,
  request: string,
  keyHolder: string | undefined,
): RoutingChoice | undefined {
  // Whoever is greeted hasn't asked for it.
  if (request === GREETING || isForScript({ bot, text: request })) return;
  // It says itself which tool is meant.
  if (readConnectorCommand(request)) return;
  if (keyHolder === undefined || keyOf(backend, keyHolder) === undefined) return;
  const { tables } = backend;
  const chosen = chooseModel(tables, bot, request);
  if (chosen.model.startsWith(MAKER)) return chosen;
  const available = modelsFor(tables, bot).map(({ id }) => id);
  const candidates = routingOf(tables, bot).policy?.candidates ?? [];
  const name = CATALOG.models.find(({ id }) => id === chosen.model)?.name ?? chosen.model;
  // People chose by what it may cost, too.
  const distance = (id: string) =>
    Math.abs(priceOfModel(id).write - priceOfModel(chosen.model).write);
  const [model] = candidates
    .filter((id) => id.startsWith(MAKER) && available.includes(id))
    .sort((a, b) => distance(a) - distance(b));
  return {
    model: model ?? QUICK_TEXT.id,
    fallback: true,
    reason: `${name} was chosen: ${chosen.reason} With a key for Anthropic, one of its models answers.`,
  };
}

/** As the service itself calls it. */
export const serviceModel = (id: string): string => id.slice(MAKER.length);
