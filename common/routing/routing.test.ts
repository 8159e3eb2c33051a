/*
 * Checks how routing policies are made, judged and repaired, without calling a model. Presets are
 * built from small lists of models, to see what they do when some of their own are absent. The
 * rules for saving and for models that disappear are tried on one valid custom policy, which each
 * case changes a little.
 */
import { expect, test } from 'vitest';
import type { BotModel } from '#common/routing/models.ts';
import { type RoutingPolicy, routingErrors, routingWithModels } from '#common/routing/policy.ts';
import {
  ROUTING_PRESETS,
  routingKind,
  routingPreset,
  routingValue,
} from '#common/routing/presets.ts';

const model = (id: string, name: string): BotModel => ({
  id,
  name,
  provider: id.split('/')[0] ?? '',
});
/**
 * The ids of these three have to match those in the presets' routes, or the routes would be
 * dropped.
 */
const grok = model('xai/grok-4.7', 'Grok 4.7');
const luna = model('openai/gpt-6-luna', 'GPT-6 Luna');
const sol = model('openai/gpt-6.1-sol', 'GPT-6.1 Sol');
/**
 * No preset has a route for this one, so it shows what happens to models that are merely
 * available.
 */
const other = model('google/gemini-3-pro', 'Gemini 3 Pro');

test('each preset has a value that leads back to it', () => {
  const names = ROUTING_PRESETS.map(({ value }) => value);
  expect(names.map(routingValue).map(routingKind)).toEqual(names);
  expect(routingValue('custom')).toBe('custom-router');
  expect(routingKind(luna.id)).toBeUndefined();
});

// The models come in another order than the routes: candidates keep the order given, while the
// prompt follows the routes.
test('a preset routes to its own models, and may use all', () => {
  const policy = routingPreset('balanced', [other, sol, luna, grok]);

  expect(policy).toMatchObject({
    mode: 'router',
    preset: 'balanced',
    candidates: [other.id, sol.id, luna.id, grok.id],
    fallback: luna.id,
    fixed: luna.id,
    uses: { [grok.id]: 'Conversation', [luna.id]: 'Everyday work', [sol.id]: 'Complex tasks' },
  });
  // The list of names, three routes and the closing rule make five.
  const paragraphs = policy.prompt.split('\n\n');
  expect(paragraphs).toHaveLength(5);
  expect(paragraphs[0]).toBe('Use only these models: Grok 4.7, GPT-6 Luna, GPT-6.1 Sol.');
  expect(paragraphs[4]).toBe(
    'For tasks outside these categories, use GPT-6 Luna. Use GPT-6 Luna as the fallback. Do not use models outside the list above.',
  );
  expect(routingErrors(policy, [other, sol, luna, grok])).toEqual([]);
});

// `count` is two paragraphs, the list and the closing rule, and one for each route that is left.
// With Grok alone among the routes, the fallback is still the other model, since conversation
// never becomes it.
test.each([
  {
    name: 'only for conversation',
    models: [other, grok],
    named: 'Grok 4.7',
    fallback: other,
    count: 3,
  },
  { name: 'none of its own', models: [other], named: 'Gemini 3 Pro', fallback: other, count: 2 },
  { name: 'nothing at all', models: [], named: '', fallback: undefined, count: 2 },
])('a preset makes do with $name', ({ models, named, fallback, count }) => {
  const { prompt, ...policy } = routingPreset('cost', models);
  expect(policy.fallback).toBe(fallback?.id ?? '');
  expect(prompt.split('\n\n')).toHaveLength(count);
  expect(prompt).toContain(`Use only these models: ${named}.`);
  expect(prompt).toContain(`use ${fallback?.name ?? 'the selected fallback'}.`);
});

/**
 * Valid, but just so: its prompt has exactly the 4,000 characters allowed, and one more fails
 * below.
 */
const custom: RoutingPolicy = {
  mode: 'router',
  preset: 'custom',
  candidates: [luna.id, sol.id],
  fallback: luna.id,
  fixed: luna.id,
  prompt: 'x'.repeat(4000),
};

// Errors come in the order of the checks. An empty list of candidates isn't also called
// unavailable, because `every` holds for an empty list. In fixed mode neither the prompt nor the
// fallback is looked at.
test.each<{ change: Partial<RoutingPolicy>; errors: string[] }>([
  { change: {}, errors: [] },
  {
    change: { candidates: [], fallback: '', fixed: '', prompt: ' ' },
    errors: [
      'Select at least one model for your bots.',
      'Add routing instructions, up to 4,000 characters.',
      'Choose a fallback from the selected models.',
    ],
  },
  {
    change: { candidates: [luna.id, luna.id, other.id], prompt: 'x'.repeat(4001) },
    errors: [
      'Select each model once.',
      'Remove unavailable models before saving.',
      'Add routing instructions, up to 4,000 characters.',
    ],
  },
  { change: { mode: 'fixed', prompt: '', fallback: '' }, errors: [] },
  { change: { mode: 'fixed', fixed: other.id }, errors: ['Choose a selected model.'] },
])('a policy with $change has $errors.length errors', ({ change, errors }) => {
  expect(routingErrors({ ...custom, ...change }, [luna, sol])).toEqual(errors);
});

// A lost fallback gives way to the first candidate left, and a lost fixed model to that fallback;
// both are empty when nothing is left.
test('a policy lets go of models that are gone', () => {
  expect(routingWithModels(custom, [sol.id, other.id])).toMatchObject({
    candidates: [sol.id],
    fallback: sol.id,
    fixed: sol.id,
  });
  expect(routingWithModels(custom, [other.id])).toMatchObject({
    candidates: [],
    fallback: '',
    fixed: '',
  });
  // A preset takes all models given, even new ones, and keeps Luna as its fallback although it
  // isn't first.
  expect(routingWithModels({ ...custom, preset: 'balanced' }, [other.id, luna.id])).toMatchObject({
    candidates: [other.id, luna.id],
    fallback: luna.id,
  });
});
