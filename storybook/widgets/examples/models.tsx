/*
 * Shows the model pickers, model labels and model grids with data held in memory, so that no
 * backend is needed. The model list feeds the balanced policy, and that policy goes into the
 * routing options, so the constants must be built in this order. The examples at the end hand
 * these values to the components. Saves and toggles end in empty callbacks; the hidden models of
 * the grid are the one thing kept in state.
 */
import { useState } from 'react';
import type { BotModel } from '#common/routing/models.ts';
import { ROUTING_PRESETS, routingPreset, routingValue } from '#common/routing/presets.ts';
import { BotModelSettings } from '#storybook/src/components/app/model-picker/bot-model-settings.tsx';
import { BotRoutingModelRow } from '#storybook/src/components/app/model-picker/model-labels.tsx';
import { ModelSettings } from '#storybook/src/components/app/model-settings/model-settings.tsx';
import { RoutingModels } from '#storybook/src/components/app/routing-editor/routing-models.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const nothing = () => {};
const done = async () => {};

/**
 * Two entries share a name but differ in id and provider, so a name can't identify a model; the
 * rows are keyed by id.
 */
const MODELS: BotModel[] = [
  { id: 'openai/gpt-6.1-sol', name: 'GPT-6.1 Sol', provider: 'openai', gateway: 'vercel' },
  { id: 'openai/gpt-6-luna', name: 'GPT-6 Luna', provider: 'openai' },
  { id: 'xai/grok-4.7', name: 'Grok 4.7', provider: 'xai', gateway: 'vercel' },
  { id: '@cf/meta/llama-4-scout', name: 'Llama 4 Scout', provider: 'workers-ai' },
  { id: 'meta/llama-4-scout', name: 'Llama 4 Scout', provider: 'meta', gateway: 'vercel' },
];

const CONNECTIONS = [
  { id: 'cloudflare', label: 'Cloudflare', provider: 'cloudflare' },
  { id: 'vercel', label: 'Vercel', provider: 'vercel' },
];

const balanced = routingPreset('balanced', MODELS);

/**
 * Option values pass through routingValue, as do the values the pickers get, so that both sides
 * match. Each option carries the same balanced policy, whichever preset it stands for.
 */
const routing = {
  options: ROUTING_PRESETS.map(({ value, label, description }) => ({
    value: routingValue(value),
    name: label,
    description,
    editable: value === 'custom',
    policy: balanced,
  })),
  onEdit: nothing,
};

function Grid() {
  const [hidden, setHidden] = useState(['openai/gpt-6-luna']);
  return (
    <ModelSettings
      models={MODELS}
      connections={CONNECTIONS}
      hidden={hidden}
      onHiddenChange={setHidden}
    />
  );
}

/**
 * The last two pickers get no routing: one has no value, the other an id that is missing from
 * MODELS.
 */
export const examples: Examples = {
  "A bot's model": () => (
    <div className="grid w-86 max-w-full gap-4">
      <BotModelSettings
        models={MODELS}
        value={routingValue('balanced')}
        routing={routing}
        onSave={done}
      />
      <BotModelSettings
        models={MODELS}
        value={routingValue('custom')}
        routing={routing}
        onSave={done}
      />
      <BotModelSettings models={MODELS} value={undefined} onSave={done} />
      <BotModelSettings models={MODELS} value="gone/model" onSave={done} />
    </div>
  ),
  'Models of a route': () => (
    <div className="grid w-120 max-w-full gap-2">
      {MODELS.slice(0, 3).map((model) => (
        <BotRoutingModelRow key={model.id} model={model} policy={balanced} />
      ))}
    </div>
  ),
  'Models for a routing': () => (
    <div className="w-148 max-w-full">
      <RoutingModels
        models={MODELS}
        chosen={['xai/grok-4.7']}
        onToggle={nothing}
        onAll={nothing}
        onNone={nothing}
        disabled={false}
      />
    </div>
  ),
  'Models that bots may use': () => (
    <div className="w-148 max-w-full">
      <Grid />
    </div>
  ),
};
