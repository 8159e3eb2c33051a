/*
 * Answers the calls about which models a member hides and how a bot picks its own. The calls that
 * take a bot's key go through requireOwnBot first, and those that write a bot's setting check it
 * against modelsFor before they store it in botModels and tell of the bot. Drafting and trying a
 * routing store nothing.
 */
import { requireOwnBot } from '#backend/local/bots/bot-rights.ts';
import { modelsFor, routingOf, tryPolicy } from '#backend/local/bots/models/bot-routing.ts';
import { CATALOG } from '#backend/local/bots/models/catalog.ts';
import { namedModels } from '#backend/local/bots/models/instructions.ts';
import { changePrefs, prefsOf } from '#backend/local/people/prefs.ts';
import { tellBot } from '#backend/local/shared/bots.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { routingErrors } from '#common/routing/policy.ts';

export const modelProcedures: Router<'bots'> = {
  models: () => CATALOG,

  modelPreferences: (_, { tables, me }) => ({
    hidden: prefsOf(tables, me._id).hiddenModels ?? [],
  }),

  setModelPreferences({ hidden }, call) {
    // Going through the catalogue drops unknown ids and duplicates, so the count below compares
    // real models only: SOL and gone/model leave just SOL.
    const known = CATALOG.models.filter(({ id }) => hidden.includes(id)).map(({ id }) => id);
    if (known.length === CATALOG.models.length) {
      throw new Refusal(400, 'NO_MODEL', 'Keep at least one model selected.');
    }
    changePrefs(call, call.me._id, { hiddenModels: known });
  },

  routing({ key }, call) {
    const { model: _, ...routing } = routingOf(call.tables, requireOwnBot(call, key));
    return routing;
  },

  setRouting({ key, policy }, call) {
    const { tables } = call;
    const bot = requireOwnBot(call, key);
    const [error] = routingErrors(policy, modelsFor(tables, bot));
    if (error) throw new Refusal(400, 'BAD_ROUTING', error);
    const { preset } = policy;
    // A preset leaves the custom policy stored for later. The new row has no model, so a fixed one
    // ends here.
    const custom = preset === 'custom' ? policy : tables.botModels.get(key)?.custom;
    tables.botModels.set(key, { preset, custom });
    tellBot(call, bot);
  },

  setModel({ key, model }, call) {
    const { tables } = call;
    const bot = requireOwnBot(call, key);
    const held = tables.botModels.get(key);
    // Comes before the check, so a bot can be set again to the model it has even after that was
    // hidden.
    if (held?.model === model) return;
    if (!modelsFor(tables, bot).some(({ id }) => id === model)) {
      throw new Refusal(400, 'NO_MODEL', "That model can't be used any more.");
    }
    tables.botModels.set(key, { ...held, model });
    tellBot(call, bot);
  },

  draftRoutingSettings({ key, policy, request }, call) {
    const named = namedModels(request, modelsFor(call.tables, requireOwnBot(call, key)));
    const [first] = named;
    if (!first) {
      throw new Refusal(400, 'NO_MODEL', 'The instructions name no model that can be used.');
    }
    const candidates = named.map(({ id }) => id);
    // The policy's fallback stays if the request names it, else the first named model takes its
    // place; fixed follows it.
    const fallback = candidates.includes(policy.fallback) ? policy.fallback : first.id;
    return { policy: { ...policy, preset: 'custom', candidates, fallback, fixed: fallback } };
  },

  tryRouting({ key, policy, text }, call) {
    return tryPolicy(policy, modelsFor(call.tables, requireOwnBot(call, key)), text);
  },
};
