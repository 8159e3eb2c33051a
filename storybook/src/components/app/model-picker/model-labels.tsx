/*
 * Names models for the picker: one label for a single model, and a row that adds what a route uses
 * the model for. The row builds on the label, so both name a model alike.
 */
import type { BotModel } from '#common/routing/models.ts';
import type { RoutingPolicy } from '#common/routing/policy.ts';
import { fullName, makerLabel } from '#storybook/src/components/app/model-picker/model-words.ts';
import { ProviderIcon } from '#storybook/src/components/app/provider-icon.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { modelMaker } from '#storybook/src/lib/brands/model-makers.ts';

type BotModelLabelProps = {
  /**
   * Undefined when the chosen model can't be found; the label then reads "Unavailable model",
   * without an icon.
   */
  readonly model: BotModel | undefined;
  /** Stands in place of the maker's name. */
  readonly prefix?: string | undefined;
};

/**
 * A prefix also stands before "Unavailable model", so that a missing one can still be told from
 * others.
 */
export const BotModelLabel = ({ model, prefix }: BotModelLabelProps) => (
  <span className="flex min-w-0 items-center gap-2">
    {model && <ProviderIcon provider={modelMaker(model)} />}
    <span className="truncate">
      {model
        ? `${prefix ?? makerLabel(model)} · ${model.name}`
        : `${prefix ? `${prefix} · ` : ''}Unavailable model`}
    </span>
  </span>
);

/**
 * Uses are looked up by the model's id. One model can carry both badges, its use and "Fallback",
 * or neither.
 */
type RoutingModelRowProps = { readonly model: BotModel; readonly policy: RoutingPolicy };

/** A model of a route, and what the route takes it for. */
export const BotRoutingModelRow = ({ model, policy }: RoutingModelRowProps) => (
  <span title={fullName(model)} className="flex min-w-0 flex-1 items-center gap-2 text-note">
    <BotModelLabel model={model} />
    {policy.uses?.[model.id] && (
      <Badge variant="secondary" className="shrink">
        {policy.uses[model.id]}
      </Badge>
    )}
    {policy.fallback === model.id && (
      <Badge variant="outline" className="shrink">
        Fallback
      </Badge>
    )}
  </span>
);
