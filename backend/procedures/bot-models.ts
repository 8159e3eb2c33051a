/*
 * Declares the calls for choosing the models that bots answer with: the catalog, the models a
 * person hides, and the routing of one bot by its key. Each call pairs a schema for its input with
 * the type of its answer. Drafting and trying take a whole policy as input, so they can work on
 * one that hasn't been set.
 */
import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type { BotRouting } from '#backend/records/routing.ts';
import type { ModelCatalog } from '#common/routing/models.ts';
import { PROMPT_LENGTH, type RoutingChoice, type RoutingPolicy } from '#common/routing/policy.ts';

const modelIds = z.array(id).max(1_000);
/**
 * Has no least length, so an empty string passes.
 */
const maybeModel = z.string().max(200);

/**
 * Typed as RoutingPolicy, so a schema that no longer fits that type fails to compile. Only `uses`
 * may be left out.
 */
const policy: z.ZodType<RoutingPolicy> = z.object({
  mode: z.enum(['router', 'fixed']),
  preset: z.enum(['balanced', 'faster', 'cost', 'custom']),
  candidates: modelIds,
  fallback: maybeModel,
  fixed: maybeModel,
  prompt: z.string().max(PROMPT_LENGTH),
  uses: z.record(id, z.string().max(100)).optional(),
});

/** Which models bots answer with. */
export const botModels = {
  models: procedure(nothing).answers<ModelCatalog>(),

  modelPreferences: procedure(nothing).answers<{ hidden: string[] }>(),
  setModelPreferences: procedure(z.object({ hidden: modelIds })).answers<void>(),

  routing: procedure(z.object({ key: id })).answers<BotRouting>(),
  setRouting: procedure(z.object({ key: id, policy })).answers<void>(),
  setModel: procedure(z.object({ key: id, model: id })).answers<void>(),

  /** Takes the models that the instructions speak of. */
  draftRoutingSettings: procedure(
    z.object({ key: id, policy, request: z.string().max(PROMPT_LENGTH) }),
  ).answers<{ policy: RoutingPolicy }>(),
  tryRouting: procedure(
    z.object({ key: id, policy, text: z.string().max(PROMPT_LENGTH) }),
  ).answers<RoutingChoice>(),
};
