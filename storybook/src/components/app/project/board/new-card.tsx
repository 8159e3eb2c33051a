import { useState } from 'react';
import { type CardGroup, MAX_TICKET_TITLE } from '#backend/records/project.ts';
import {
  NO_PROJECT,
  projectItems,
} from '#storybook/src/components/app/project/board/project-items.tsx';
import { useUnsavedText } from '#storybook/src/components/app/unsaved-texts.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogCancel,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Field, FieldError, FieldGroup, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  Select,
  SelectContent,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

type NewCardProps = {
  /** Those in which the person may make cards. */
  readonly projects: readonly CardGroup[];
  readonly defaultProject: string | undefined;
  /** Fails with words for the person. */
  readonly onMake: (project: CardGroup | undefined, title: string) => Promise<unknown>;
  readonly onClose: () => void;
};

export function NewCard({ projects, defaultProject, onMake, onClose }: NewCardProps) {
  const [title, setTitle] = useUnsavedText('new-card');
  const [chosen, choose] = useState(defaultProject);
  // It may be gone since, or closed to the person.
  const project = projects.find(({ groupId }) => groupId === chosen);
  const { busy, error, run } = useRun('Couldn’t make the card. Try again.');

  async function make() {
    await onMake(project, title.trim());
    setTitle('');
    onClose();
  }

  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent initialFocus="input">
        <form
          onSubmit={(event) => {
            event.preventDefault();
            if (title.trim()) void run(make);
          }}
        >
          <DialogHeader>
            <DialogTitle>New card</DialogTitle>
          </DialogHeader>
          <FieldGroup>
            <Field>
              <FieldLabel>Title</FieldLabel>
              <Input
                maxLength={MAX_TICKET_TITLE}
                placeholder="What needs doing?"
                autoComplete="off"
                readOnly={busy}
                value={title}
                onValueChange={setTitle}
              />
            </Field>
            <Field>
              <FieldLabel>Project</FieldLabel>
              <Select value={project?.groupId ?? NO_PROJECT} disabled={busy} onValueChange={choose}>
                <SelectTrigger>
                  <SelectValue />
                </SelectTrigger>
                <SelectContent position="popper">{projectItems(projects)}</SelectContent>
              </Select>
            </Field>
            {error && <FieldError>{error}</FieldError>}
          </FieldGroup>
          <DialogFooter>
            <DialogCancel disabled={busy} />
            <Button
              type="submit"
              data-agent-confirm={`Makes the card "${title.trim()}" as you`}
              disabled={busy || !title.trim()}
            >
              {busy ? 'Making…' : 'Make card'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
