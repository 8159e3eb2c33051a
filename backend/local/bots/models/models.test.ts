/*
 * Checks how a model is picked for a request, first with plain functions over the catalogue, then
 * through the calls of a running backend. The upper tests hand a policy, a list of models and a
 * text straight to the routing functions and store nothing. The lower ones patch by_id on the bot,
 * so that the member called maker may change it, and then go through that member's rpc. The policy
 * named custom serves both halves.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { chooseModel, tryPolicy } from '#backend/local/bots/models/bot-routing.ts';
import { CATALOG } from '#backend/local/bots/models/catalog.ts';
import { namedModels } from '#backend/local/bots/models/instructions.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { type RoutingPolicy, routingErrors } from '#common/routing/policy.ts';
import { routingPreset } from '#common/routing/presets.ts';

const { models } = CATALOG;
const LUNA = 'openai/gpt-6-luna';
const SOL = 'openai/gpt-6.1-sol';
const GROK = 'xai/grok-4.7';

/**
 * What the balanced preset holds and this object doesn't override, such as its fallback, stays in
 * force. The spread has to come first, or the preset's own name and candidates would win.
 */
const custom: RoutingPolicy = {
  ...routingPreset('balanced', models),
  preset: 'custom',
  candidates: [GROK, LUNA, SOL],
  prompt:
    'Talk goes to Grok: thanks, jokes. Lists, labels and letters to borrowers go to Luna. When something has to be worked out over several files, take Sol.',
};

test('presets find their own models in the catalogue', () => {
  const ids = models.map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).toContain(CATALOG.defaultModel);
  for (const preset of ['balanced', 'faster', 'cost'] as const) {
    expect(Object.keys(routingPreset(preset, models).uses ?? {})).toHaveLength(3);
  }
});

// The names are expected in the order of the text. A bare family name brings one model, yet adds
// none where a fuller name of that family stands beside it, as in the third case. Parts of words
// don't count: console holds the letters sol and still names nothing.
test.each([
  { text: 'Use GPT-6.1 Sol, else luna', names: ['GPT-6.1 Sol', 'GPT-6 Luna'] },
  { text: 'Small tasks by Llama 4 Scout', names: ['Llama 4 Scout'] },
  { text: 'Claude writes, and Claude Sonnet 5.6 codes', names: ['Claude Sonnet 5.6'] },
  { text: 'Kimi for letters; Claude otherwise', names: ['Kimi K2', 'Claude Opus 5.6'] },
  { text: 'be pro, mini and console', names: [] },
])('“$text” names $names', ({ text, names }) => {
  expect(namedModels(text, models).map(({ name }) => name)).toEqual(names);
});

test.each([
  { request: 'Debug this across my files', policy: 'balanced', model: SOL },
  { request: 'summarize the last week', policy: 'balanced', model: LUNA },
  { request: 'tell me something with humor', policy: 'balanced', model: GROK },
  { request: 'xyzzy', policy: 'balanced', model: LUNA, fallback: true },
  { request: 'Print a label for the shelf', policy: 'custom', model: LUNA },
  { request: 'A joke, please!', policy: 'custom', model: GROK },
] as const)(
  '"$request" goes to $model by $policy routing',
  ({ request, policy, model, ...rest }) => {
    const chosen = tryPolicy(
      policy === 'custom' ? custom : routingPreset(policy, models),
      models,
      request,
    );
    // A row without a fallback of its own expects false; the spread comes later, so the row for
    // xyzzy turns it to true.
    expect(chosen).toMatchObject({ model, fallback: false, ...rest });
  },
);

test('a routing that has none of its models left takes none that was turned off', () => {
  // All three candidates are taken out, so the answer can't be one of them and has to come from
  // the models that are left.
  const left = models.filter(({ id }) => !custom.candidates.includes(id));
  expect(left.map(({ id }) => id)).toContain(tryPolicy(custom, left, 'labels').model);
});

test('a bot answers with what was set for it by those who may', async () => {
  const backend = await newBackend();
  const [pip] = backend.tables.bots.values();
  const maker = backend.join('maker');
  const other = backend.join('other');
  const key = pip?.id ?? '';
  backend.tables.bots.patch(key, { by_id: maker.id });
  const { rpc } = maker;
  const room = pip?.room ?? '';
  const routing = () => rpc.bots.routing({ key });

  expect(await routing()).toMatchObject({ enabled: true, policy: { preset: 'balanced' } });
  await rpc.bots.setRouting({ key, policy: custom });
  expect(await routing()).toMatchObject({ enabled: true, policy: custom, customPolicy: custom });

  // A fixed model turns routing off, but the custom policy stays stored beside it, as the next
  // check shows.
  await rpc.bots.setModel({ key, model: SOL });
  await rpc.bots.setModelPreferences({ hidden: [SOL, 'gone/model'] });
  expect(await routing()).toMatchObject({ enabled: false, hidden: [SOL], customPolicy: custom });
  const listed = (await rpc.bots.list({ room })).find(({ id }) => id === key);
  expect(listed).toMatchObject({ model: SOL, canEditModel: true });
  // It keeps what it has; nothing new may have it.
  await rpc.bots.setModel({ key, model: SOL });
  // SOL is among the candidates of custom and is hidden by now, so the policy that was accepted
  // above is refused.
  await expect(rpc.bots.setRouting({ key, policy: custom })).rejects.toThrow('Remove unavailable');

  await expect(other.rpc.bots.routing({ key })).rejects.toThrow("can't change this bot");
  await expect(other.rpc.bots.setModel({ key, model: LUNA })).rejects.toThrow("can't change");
  await expect(
    rpc.bots.setModelPreferences({ hidden: models.map(({ id }) => id) }),
  ).rejects.toThrow('Keep at least one');
});

test('the next answer goes by what was chosen, also after a restart', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-models-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const first = await newBackend({ folder });
  const maker = first.join('maker');
  const key = [...first.tables.bots.values()][0]?.id ?? '';
  first.tables.bots.patch(key, { by_id: maker.id });
  await maker.rpc.bots.setRouting({ key, policy: custom });
  await maker.rpc.bots.setModelPreferences({ hidden: [GROK] });
  const chosen = (backend: typeof first, request: string) => {
    const pip = backend.tables.bots.get(key);
    return pip && chooseModel(backend.tables, pip, request);
  };
  const jokes = chosen(first, 'tell us jokes');
  // The policy would send jokes to GROK, which is hidden, so the fallback LUNA answers and is
  // marked as such.
  expect(jokes).toMatchObject({ model: LUNA, fallback: true });
  expect(chosen(first, 'labels')).toEqual(
    await maker.rpc.bots.tryRouting({ key, policy: custom, text: 'labels' }),
  );
  await first.close();
  expect(chosen(await newBackend({ folder }), 'tell us jokes')).toEqual(jokes);
});

test('instructions are matched with the models that they name', async () => {
  const backend = await newBackend();
  const maker = backend.join('maker');
  const [pip] = backend.tables.bots.values();
  const key = pip?.id ?? '';
  backend.tables.bots.patch(key, { by_id: maker.id });

  const { policy } = await maker.rpc.bots.draftRoutingSettings({
    key,
    policy: routingPreset('balanced', models),
    request: custom.prompt,
  });
  // Three names are found, in the order of the text: GROK, LUNA, SOL. The fallback is LUNA and not
  // the first name, because the balanced preset already falls back to LUNA and that is among the
  // candidates.
  expect(policy).toMatchObject({ preset: 'custom', candidates: [GROK, LUNA, SOL], fallback: LUNA });
  expect(routingErrors(policy, models)).toEqual([]);
  await expect(
    maker.rpc.bots.draftRoutingSettings({ key, policy, request: 'whatever is best' }),
  ).rejects.toThrow('name no model');
});
