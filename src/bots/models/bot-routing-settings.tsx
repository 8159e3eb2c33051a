/** What a bot runs on, for whoever may change it: each choice becomes what the backend keeps. */
import { useRef, useState } from 'react';
import type { RoomBot } from '#backend/records/bot.ts';
import type { BotModel } from '#common/routing/models.ts';
import { type RoutingPolicy, routingWithModels } from '#common/routing/policy.ts';
import {
  ROUTING_PRESETS,
  type RoutingOption,
  routingKind,
  routingPreset,
  routingValue,
} from '#common/routing/presets.ts';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { noAnswer, sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { BotModelSettings } from '#storybook/src/components/app/model-picker/bot-model-settings.tsx';
import { RoutingEditor } from '#storybook/src/components/app/routing-editor/routing-editor.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

/**
 * Option values as the picker knows them, kept here to compare them with what is chosen or edited.
 */
const BALANCED = routingValue('balanced');
const CUSTOM = routingValue('custom');

/** Fails with a sentence that others add to: what to do about it follows there. */
async function worded<Value>(call: Promise<Value>): Promise<Value> {
  // An answer that never came gets words of its own; other failures are put into words by
  // sayError. The first error stays attached as the cause.
  try {
    return await call;
  } catch (cause) {
    const words = noAnswer(cause) ? 'No answer came. Check your connection.' : sayError(cause);
    throw new Error(words, { cause });
  }
}

type BotRoutingSettingsProps = {
  bot: Pick<RoomBot, 'id' | 'name' | 'model'>;
  models: readonly BotModel[];
  /** Something was saved, and its answer is there. */
  onSaved?: () => void;
};

/**
 * Joins the model picker with the routing editor. Both save through the same function, but a
 * preset or policy goes to setRouting and a single model to setModel.
 */
export function BotRoutingSettings({ bot, models, onSaved }: BotRoutingSettingsProps) {
  const { id: key, name } = bot;
  const { data, status, fetching, refetch } = useQuery('bots.routing', { key });
  const [editing, setEditing] = useState<string>();
  const row = useRef<HTMLDivElement>(null);

  // Until the query answers all of these are empty; the picker is disabled for that time, so
  // nothing can be saved from the defaults.
  const { hidden = [], policy, enabled, customPolicy } = data ?? {};
  // Presets are built from these alone, so a model the person has hidden is not routed to by a
  // preset chosen here.
  const available = models.filter(({ id }) => !hidden.includes(id));
  // An enabled policy comes before the bot's own model: with 'balanced' enabled the picker shows
  // balanced, whatever bot.model says.
  const value = enabled && policy ? routingValue(policy.preset) : bot.model;
  // The editor starts from the kept custom policy, else from the current one if that is custom,
  // else from the balanced preset over the available models.
  const custom =
    customPolicy ?? (policy?.preset === 'custom' ? policy : routingPreset('balanced', available));
  const options = ROUTING_PRESETS.map(
    (preset): RoutingOption => ({
      value: routingValue(preset.value),
      name: preset.label,
      description: preset.description,
      editable: preset.value === 'custom',
      policy: preset.value === 'custom' ? custom : routingPreset(preset.value, available),
    }),
  );

  // Rejects when the call fails, and then neither refetches nor reports a save; the component that
  // called it gets the worded error.
  async function save(call: Promise<unknown>) {
    // Has to be read before the first await: the picker's key contains the value, so a new value
    // remounts it and the focus is lost. The timeout lets the new button be drawn first.
    const hadFocus = row.current?.contains(document.activeElement);
    await worded(call);
    await refetch();
    onSaved?.();
    // The row is made anew for what it shows now.
    if (hadFocus) setTimeout(() => row.current?.querySelector('button')?.focus());
  }

  // Presets other than custom are stored as a policy made from the models available now. Anything
  // else goes to setModel, with no choice sent as an empty text.
  const saveModel = (next: string | undefined) => {
    const preset = routingKind(next);
    return save(
      preset && preset !== 'custom'
        ? rpc.bots.setRouting({ key, policy: routingPreset(preset, available) })
        : rpc.bots.setModel({ key, model: next ?? '' }),
    );
  };

  const savePolicy = (next: RoutingPolicy) => save(rpc.bots.setRouting({ key, policy: next }));

  // The editor's draft is kept per bot and per edited option, and balanced opens with its fresh
  // preset while other options open with the custom policy. Saving custom while it is already the
  // value is not an activation, hence the negated test for activate.
  return (
    <div ref={row} className="grid grid-cols-1 gap-1.25">
      <BotModelSettings
        key={`${key}/${value}`}
        models={models}
        hidden={hidden}
        value={value}
        routing={{ options, onEdit: setEditing }}
        disabled={!data || fetching}
        onSave={saveModel}
      />
      {status === 'error' && (
        <p role="alert" className="text-destructive text-note">
          Couldn't load routing.{' '}
          <Button variant="link" size="xs" className="px-0" onClick={() => void refetch()}>
            Retry
          </Button>
        </p>
      )}
      {editing !== undefined && (
        <KeptTexts of={`${key}:${editing}`}>
          <RoutingEditor
            name={name}
            models={available}
            policy={routingWithModels(
              editing === BALANCED ? routingPreset('balanced', available) : custom,
              available.map(({ id }) => id),
            )}
            activate={!(editing === CUSTOM && value === CUSTOM)}
            onSave={savePolicy}
            onGenerate={(draft, request) =>
              worded(rpc.bots.draftRoutingSettings({ key, policy: draft, request }))
            }
            onPreview={(draft, text) => worded(rpc.bots.tryRouting({ key, policy: draft, text }))}
            onClose={() => setEditing(undefined)}
          />
        </KeptTexts>
      )}
    </div>
  );
}
