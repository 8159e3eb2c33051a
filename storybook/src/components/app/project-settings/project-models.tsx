/** Which models the bots of a project think with, and how much. */
import { Check } from 'lucide-react';
import type { ProjectModels as Chosen, Effort } from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import type { BotModel } from '#common/routing/models.ts';
import { connectionOf } from '#storybook/src/components/app/model-settings/group-models.ts';
import { ChoiceField } from '#storybook/src/components/app/project-settings/choice-field.tsx';
import { useSavedChoice } from '#storybook/src/components/app/project-settings/use-saved.ts';
import { ProviderIcon } from '#storybook/src/components/app/provider-icon.tsx';
import { SelectGroup, SelectItem, SelectLabel } from '#storybook/src/components/ui/select.tsx';
import { modelMaker, providerLabel } from '#storybook/src/lib/brands/model-makers.ts';

type Role = 'coordinator' | 'threads';

/**
 * The saved model of each role, with null for no choice, and the ways to change it. Effort rows
 * need both effort and onSaveEffort; with one of them absent, the rows and the note on effort are
 * left out.
 */
export type ProjectModels = Pick<Chosen, Role> & {
  readonly options: readonly BotModel[];
  readonly effort?: Chosen['effort'] | undefined;
  readonly onSave: (role: Role, model: string | null) => Promise<unknown>;
  readonly onSaveEffort?: ((role: Role, effort: Effort | null) => Promise<unknown>) | undefined;
};

/** Stands for no choice. */
const DEFAULT = '__default__';

/**
 * The ids are what is saved, and the order is the order in the picker.
 */
export const efforts: readonly { readonly id: Effort; readonly name: string }[] = [
  { id: 'low', name: 'Low' },
  { id: 'medium', name: 'Medium' },
  { id: 'high', name: 'High' },
];

/**
 * The const assertion keeps the roles as literal types, so they can index the models and efforts
 * without a cast.
 */
const ROLES = [
  { role: 'coordinator', name: 'Coordinator' },
  { role: 'threads', name: 'Threads' },
] as const;

type ProjectModelRowsProps = {
  readonly models: ProjectModels;
  readonly disabled?: boolean;
  readonly note?: string;
};

/**
 * Draws a column for each role, with a model picker and, where effort can be saved, an effort
 * picker. Each row saves by itself with its role filled in, so a failure in one shows under that
 * one.
 */
export function ProjectModelRows({
  models,
  disabled = false,
  note = 'A change applies from a bot’s next turn.',
}: ProjectModelRowsProps) {
  const { options, effort, onSave, onSaveEffort } = models;
  return (
    <section aria-label="Models" className="flex min-w-0 flex-col gap-4">
      <div className="grid min-w-0 gap-x-6 gap-y-4 sm:grid-cols-2">
        {ROLES.map(({ role, name }) => (
          <div key={role} className="flex min-w-0 flex-col gap-2.5">
            <p className="font-semibold text-body">{name}</p>
            <ModelRow
              id={`project-model-${role}`}
              label="Model"
              name={`${name} model`}
              value={models[role]}
              disabled={disabled}
              models={options}
              onSave={(model) => onSave(role, model)}
            />
            {effort && onSaveEffort && (
              <ModelRow
                id={`project-effort-${role}`}
                label="Effort"
                name={`${name} effort`}
                value={effort[role]}
                disabled={disabled}
                onSave={(next) => onSaveEffort(role, next as Effort | null)}
              />
            )}
          </div>
        ))}
      </div>
      <div className="text-pretty text-muted-foreground text-note">
        {effort && onSaveEffort && (
          <p>
            Lower effort answers faster and costs less. A bot started in fast or expert mode keeps
            that mode.
          </p>
        )}
        <p>{note}</p>
      </div>
    </section>
  );
}

type ModelRowProps = {
  readonly id: string;
  readonly label: string;
  readonly name: string;
  /**
   * Null stands for the default and is turned into DEFAULT on the way into the select, which works
   * with strings.
   */
  readonly value: string | null;
  readonly disabled: boolean;
  /** Without them, it picks an effort. */
  readonly models?: readonly BotModel[];
  /**
   * Gets null when the default is picked, never the DEFAULT marker.
   */
  readonly onSave: (value: string | null) => Promise<unknown>;
};

/**
 * Serves for both models and efforts: whether models is given decides the items and the wording of
 * the default. The id, label and name pass straight on to ChoiceField.
 */
function ModelRow({ value, disabled, models, onSave, ...texts }: ModelRowProps) {
  // Holds the value to show along with the pending, saved and error states. The row is locked
  // while a save is pending, so a second pick can't overtake the first.
  const choice = useSavedChoice(value, onSave);
  const shown = choice.value;
  const options: readonly { readonly id: string }[] = models ?? efforts;
  // A saved value may no longer be among the options. It then gets an item of its own, named by
  // what follows the last slash: "maker/model-x" shows as "model-x". Without it the select would
  // have no item for its value. The null test comes first because the default has its own item,
  // and it lets the compiler take shown as a string below.
  const isKnown = shown === null || options.some(({ id }) => id === shown);
  return (
    <ChoiceField
      {...texts}
      value={shown ?? DEFAULT}
      disabled={disabled || choice.pending}
      error={choice.error}
      mark={
        <span role="status" className="flex items-center gap-1.5 text-muted-foreground text-note">
          {choice.saved && (
            <>
              <Check className="size-3.5 text-success" /> Saved
            </>
          )}
        </span>
      }
      onValueChange={(next) => void choice.pick(next === DEFAULT ? null : next)}
    >
      <SelectItem value={DEFAULT}>
        {models ? 'Automatic (default)' : 'Model’s own (default)'}
      </SelectItem>
      {!isKnown && <SelectItem value={shown}>{shown.split('/').at(-1) ?? shown}</SelectItem>}
      {models ? itemsByMaker(models) : efforts.map(itemOf)}
    </ChoiceField>
  );
}

/**
 * Shared by efforts and models; models pass a name that may already carry the gateway.
 */
const itemOf = ({ id, name }: { readonly id: string; readonly name: string }) => (
  <SelectItem key={id} value={id}>
    {name}
  </SelectItem>
);

/** In groups by who makes them, in the order of the catalogue. */
const itemsByMaker = (models: readonly BotModel[]) =>
  [...groupBy(models, modelMaker)].map(([maker, own]) => (
    <SelectGroup key={maker}>
      <SelectLabel className="flex items-center gap-1.5">
        <ProviderIcon provider={maker} />
        {providerLabel(maker)}
      </SelectLabel>
      {own.map((model) => itemOf({ id: model.id, name: nameAmong(own, model) }))}
    </SelectGroup>
  ));

/** One model may come by several gateways: then its name alone would say nothing. */
function nameAmong(models: readonly BotModel[], model: BotModel) {
  const { name } = model;
  // The model itself is in the list, so a count of one means no other shares its name. The list is
  // one maker's group, so equal names under different makers stay short.
  const isAlone = models.filter((other) => other.name === name).length === 1;
  // With two models named "Model X" in the group, both get their provider in parentheses, not just
  // the second.
  return isAlone ? name : `${name} (${providerLabel(connectionOf(model))})`;
}
