/*
 * Shows a dialog for picking up to a given number of people and hands their ids to the caller on
 * confirmation. The title, the description and the button's words come from the caller, while the
 * search and the rows come from the shared list. The selection lives here and starts empty with
 * each mount. Confirming doesn't close the dialog: whoever rendered it takes it away.
 */
import { useState } from 'react';
import {
  PickablePeople,
  type PickerLoading,
  type PickerRow,
  togglePicked,
} from '#storybook/src/components/app/people/pickable-people.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';

type PeoplePickerProps = PickerLoading & {
  readonly title: string;
  readonly description: string;
  readonly people: readonly PickerRow[] | undefined;
  /**
   * Once this many are picked, pressing another row changes nothing until one is taken out.
   */
  readonly max: number;
  /** What the button says for so many. */
  readonly action: (count: number) => string;
  /**
   * Gets the ids in the order they were picked. The result is awaited, so a plain value will do as
   * well as a promise.
   */
  readonly onPick: (ids: readonly string[]) => unknown;
  readonly onClose: () => void;
};

/**
 * The words for the button are asked for on each render, also with nobody picked, so `action` must
 * have an answer for 0 even though the button is disabled then.
 */
export function PeoplePicker({
  title,
  description,
  people,
  max,
  action,
  onPick,
  onClose,
  ...loading
}: PeoplePickerProps) {
  // A person taken out and picked again moves to the end: a, b, then a twice gives b, a.
  const [picked, setPicked] = useState<readonly string[]>([]);
  const [busy, setBusy] = useState(false);

  async function finish() {
    setBusy(true);
    await onPick(picked);
    setBusy(false);
  }

  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent data-conversations="" initialFocus="input">
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </DialogHeader>
        <PickablePeople
          {...loading}
          label="Find someone"
          groups={[{ heading: 'People', rows: people }]}
          picked={picked}
          onToggle={(id) => setPicked((now) => togglePicked(now, id, max))}
          what="people"
          nobody="Nobody by that name shares a server with you."
        />
        <DialogFooter>
          <p role="status" className="me-auto text-muted-foreground text-note tabular-nums">
            {picked.length ? `${picked.length} of up to ${max} picked` : `Pick up to ${max}`}
          </p>
          <Button
            disabled={!picked.length}
            data-agent-confirm={`${title}: brings others in, as you`}
            onClick={finish}
          >
            {action(picked.length)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
