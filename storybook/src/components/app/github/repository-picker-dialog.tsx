/*
 * Lets somebody pick one repository in a dialog and hands it to onSelect, whether to link, replace
 * or add. Only the id and the connection's generation are stored; pickedRow looks the row up again
 * in the current state on each render, so a choice lapses by itself when the connection changes or
 * the row is gone. The dialog closes after a run with a truthy result and otherwise stays open
 * with the choice and the error. onClose comes last, when the closing is complete.
 */
import { useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { useGithub } from '#storybook/src/components/app/github/github-connection.tsx';
import { RepositoryPicker } from '#storybook/src/components/app/github/repository-picker.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import { focusOnceThere } from '#storybook/src/lib/focus-once-there.ts';
import type {
  ProjectGithub,
  ProjectGithubState,
  RepositoryRow,
} from '#storybook/src/lib/github/project-github.ts';

/** A row, and the connection that it was picked under. */
export type Pick = { id: number; generation: string | undefined };

/** The picked row, unless the connection has changed since. */
export const pickedRow = (
  { phase, generation, repositories }: ProjectGithubState,
  pick: Pick | undefined,
): RepositoryRow | undefined =>
  phase === 'ready' && pick?.generation === generation
    ? repositories.find(({ id }) => id === pick?.id)
    : undefined;

type RepositoryPickerDialogProps = {
  readonly github: ProjectGithub;
  /** The one that is linked. */
  readonly current?: string | undefined;
  /** For one more, beside the linked one. */
  readonly additional?: boolean;
  /**
   * Full names, compared without regard to case.
   */
  readonly alreadyAdded: readonly string[];
  /**
   * Gets the row as the latest render found it, not a copy kept from when it was picked.
   */
  readonly onSelect: (repository: RepositoryRow) => Promise<unknown>;
  readonly onClose: () => void;
};

/**
 * `additional` is tested first, so it decides the words even where a `current` is given. Without
 * it, a `current` of `team/site` gives "Change linked repository" and names team/site in the
 * description, while undefined or an empty name gives "Link a repository".
 */
function wordsFor(additional: boolean, current: string | undefined) {
  if (additional) {
    return {
      title: 'Add repository',
      description:
        'Add another repository this project can work with. Your linked repository stays unchanged.',
      action: 'Add to project',
    };
  }
  return current
    ? {
        title: 'Change linked repository',
        description: `Replaces ${current} as this project’s linked repository. Additional repositories are unchanged.`,
        action: 'Replace linked repository',
      }
    : {
        title: 'Link a repository',
        description: 'Choose the GitHub repository this project will work in.',
        action: 'Link repository',
      };
}

/** The list comes after the dialog. */
const focusOnSearch = (area: HTMLElement | null) => focusOnceThere(area, 'input');

export function RepositoryPickerDialog({
  github,
  current,
  additional = false,
  alreadyAdded,
  onSelect,
  onClose,
}: RepositoryPickerDialogProps) {
  const state = useGithub(github);
  const [open, setOpen] = useState(true);
  const [pick, setPick] = useState<Pick>();
  const { busy, error, setError, run } = useRun('Couldn’t link the repository. Try again.');
  // Before the first pick the id is undefined and matches no row, even if the state's generation
  // is undefined as well.
  const found = pickedRow(state, pick);
  // With both sides in lower case, `Team/Site` in the list covers a row named `team/site`. When no
  // row is found the right side is undefined, which equals no name.
  const isAdded = alreadyAdded.some((name) => name.toLowerCase() === found?.fullName.toLowerCase());
  // A row that is already added counts as no choice: it isn't marked in the picker and the action
  // stays disabled. This is worked out on each render, so it also holds for a repository added
  // while the dialog is open.
  const selected = isAdded ? undefined : found;
  const { title, description, action } = wordsFor(additional, current);
  return (
    <Dialog
      open={open}
      onOpenChange={closeUnless(busy, () => setOpen(false))}
      onOpenChangeComplete={(isOpen) => isOpen || onClose()}
    >
      <DialogContent showCloseButton={!busy} initialFocus="input" className="max-w-120">
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </DialogHeader>
        <div ref={focusOnSearch} className="min-w-0">
          <RepositoryPicker
            github={github}
            selectedId={selected?.id}
            alreadyAdded={alreadyAdded}
            disabled={busy}
            onSelect={({ id }) => {
              // The id and generation are stored together from the same render. A row picked under
              // generation `a` is dropped once the state says `b`, even if the new list has the
              // same id. Clearing the error keeps a message about the previous choice from
              // standing beside the new one.
              setPick({ id, generation: state.generation });
              setError('');
            }}
          />
        </div>
        <FormError>{error}</FormError>
        <DialogFooter>
          <DialogCancel disabled={busy} />
          {state.phase === 'ready' && (
            <Button
              data-agent-confirm="Lets the bots here work on this repository"
              disabled={!selected || busy}
              focusableWhenDisabled={busy}
              onClick={async () => {
                // The result of `run` decides whether to close. setOpen is called directly, so the
                // busy guard on onOpenChange has no say here.
                if (selected && (await run(() => onSelect(selected)))) setOpen(false);
              }}
            >
              {busy && <QuietSpinner />}
              {busy ? (additional ? 'Adding…' : 'Linking…') : action}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
