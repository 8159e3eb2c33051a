/*
 * Lets a person pick a model or routing as a draft and save it by a button. The picker changes
 * only the draft; the button appears once that differs from what was last saved. Saving hands the
 * draft to onSave, and only success makes it the saved one, so after a failure the choice and the
 * button stay for another try. A draft that is neither offered as a routing nor among the models
 * can't be saved.
 */
import { useId, useState } from 'react';
import type { BotModel } from '#common/routing/models.ts';
import {
  ModelPicker,
  type PickerRouting,
} from '#storybook/src/components/app/model-picker/model-picker.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

type BotModelSettingsProps = {
  readonly models: readonly BotModel[];
  /** Read once: whoever shows another bot or value makes the row anew. */
  readonly value: string | undefined;
  /** Rejects with what to say. */
  readonly onSave: (value: string | undefined) => Promise<unknown>;
  readonly disabled?: boolean | undefined;
  /**
   * Kept from the picker's list only: a hidden model that is in models still counts as available.
   */
  readonly hidden?: readonly string[] | undefined;
  /**
   * Without it a value that names a routing is taken for a missing model.
   */
  readonly routing?: PickerRouting | undefined;
};

/** What a bot runs on. Picking changes a draft, which a button saves. */
export function BotModelSettings(props: BotModelSettingsProps) {
  const { models, value, onSave, disabled = false, hidden, routing } = props;
  const id = useId();
  const [draft, setDraft] = useState(value);
  // Compared with instead of the prop, so that the button goes once saving succeeds, whether or
  // not the caller passes a new value.
  const [saved, setSaved] = useState(value);
  const { busy, error, setError, run } = useRun("Couldn't save the model.");

  const isChanged = draft !== saved;
  // Asked first, since the value of a routing isn't the id of a model and would look unavailable.
  const isRoute = routing?.options.some((option) => option.value === draft) ?? false;
  // An undefined draft, which stands for "Automatic", is available even with no models at all.
  const isAvailable = isRoute || !unavailable(models, draft);

  async function save() {
    // If this rejects, the next line is skipped and the draft still counts as changed.
    await onSave(draft);
    // Still the draft that was sent: the picker is disabled while busy.
    setSaved(draft);
  }

  return (
    <div className="grid grid-cols-1 gap-1.25">
      <Label htmlFor={id} className="font-normal text-caption text-muted-foreground">
        Model
      </Label>
      <div className="flex min-w-0 gap-1.5">
        <ModelPicker
          id={id}
          models={models}
          hidden={hidden}
          routing={routing}
          value={draft}
          onChange={(next) => {
            setDraft(next);
            // The error was about the former choice.
            setError('');
          }}
          disabled={disabled || busy}
        />
        {(isChanged || busy) && (
          <Button
            disabled={disabled || busy || !isAvailable}
            data-agent-confirm="Changes what this bot runs on, for everybody"
            onClick={() => void run(save)}
          >
            {busy && <QuietSpinner />}
            {busy ? 'Saving' : 'Save'}
          </Button>
        )}
      </div>
      {!isAvailable && (
        <p className="wrap-anywhere text-muted-foreground text-note">
          No longer available. Choose another.
        </p>
      )}
      {error && (
        <p role="alert" className="wrap-anywhere text-destructive text-note">
          {error} Try again.
        </p>
      )}
    </div>
  );
}

/** Whether a value names a model that isn't there. */
const unavailable = (models: readonly BotModel[], value: string | undefined) =>
  value !== undefined && !models.some(({ id }) => id === value);
