/*
 * Asks for a title and a project, and makes a card from them. The title is held as unsaved text
 * under a key, while the chosen project is plain state that starts from the default. `FormDialog`
 * runs the submit and tells the fields through `making` to hold still meanwhile. Title and project
 * are both checked against the present props on each render, so what is shown is also what gets
 * made.
 */
import { useState } from 'react';
import { type CardGroup, MAX_TICKET_TITLE } from '#backend/records/project.ts';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import {
  NO_PROJECT,
  projectItems,
} from '#storybook/src/components/app/project/board/project-items.tsx';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  Select,
  SelectContent,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';

type NewCardProps = {
  /** Those in which the person may make cards. */
  readonly projects: readonly CardGroup[];
  /**
   * Read once, when the dialog mounts. A later change doesn't move the choice.
   */
  readonly defaultProject: string | undefined;
  /** Fails with words for the person. */
  readonly onMake: (project: CardGroup | undefined, title: string) => Promise<unknown>;
  readonly onClose: () => void;
};

export function NewCard({ projects, defaultProject, onMake, onClose }: NewCardProps) {
  const [title, setTitle] = useUnsavedText('new-card');
  // An id, `NO_PROJECT` or undefined. The last two match no project, so they both make a card
  // without one.
  const [chosen, choose] = useState(defaultProject);
  // It may be gone since, or closed to the person.
  const project = projects.find(({ groupId }) => groupId === chosen);

  return (
    <FormDialog
      title="New card"
      action="Make card"
      ready={!!title.trim()}
      confirm={`Makes the card "${title.trim()}" as you`}
      failed="Couldn’t make the card. Try again."
      onSubmit={async () => {
        // Trimmed here as in `ready`, so a title of spaces can't be sent.
        await onMake(project, title.trim());
        // Only after success: if `onMake` rejects, this is skipped and the title stays for another
        // try.
        setTitle('');
      }}
      onClose={onClose}
    >
      {(making) => (
        <>
          <Field>
            <FieldLabel>Title</FieldLabel>
            <Input
              maxLength={MAX_TICKET_TITLE}
              placeholder="What needs doing?"
              autoComplete="off"
              readOnly={making}
              value={title}
              onValueChange={setTitle}
            />
          </Field>
          <Field>
            <FieldLabel>Project</FieldLabel>
            <Select value={project?.groupId ?? NO_PROJECT} disabled={making} onValueChange={choose}>
              <SelectTrigger>
                <SelectValue />
              </SelectTrigger>
              <SelectContent position="popper">{projectItems(projects)}</SelectContent>
            </Select>
          </Field>
        </>
      )}
    </FormDialog>
  );
}
