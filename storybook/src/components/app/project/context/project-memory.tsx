/*
 * Lists a project's memory files as rows that unfold, and lets those who may edit add, change and
 * delete them. Nothing is stored here: a change goes through `save` to `onChange`, and the list
 * changes only when the parent passes new `files`. The form stands above the list for a new or
 * lost file and inside the open row otherwise. A file's `at` goes back with an edit or a delete,
 * telling the parent which version the change was made from.
 */
import { BookOpen, Brain, Plus } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { MemoryFile } from '#backend/records/project.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import {
  MemoryForm,
  type MemoryWords,
} from '#storybook/src/components/app/project/context/memory-form.tsx';
import {
  projectRow,
  projectRowIcon,
  projectRowMeta,
} from '#storybook/src/components/app/project/looks.ts';
import { ProjectEmpty } from '#storybook/src/components/app/project/project-empty.tsx';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { shortDate, shortDateYear } from '#storybook/src/lib/format-time.ts';

/**
 * `from` is the name the file had and `name` the one it gets, so renaming 'steps' to
 * 'release-steps' sends both. A create carries neither `from` nor `at`, as there is no earlier
 * version to point to.
 */
export type MemoryChange =
  | ({ operation: 'write'; create: true } & MemoryWords)
  | ({ operation: 'write'; from: string; at: number } & MemoryWords)
  | { operation: 'delete'; name: string; at: number };

type ProjectMemoryProps = {
  readonly files: readonly MemoryFile[];
  readonly canEdit: boolean;
  readonly onChange: (change: MemoryChange) => Promise<unknown>;
};

/** A new file, or the one that was there when its form was opened. */
type Editing = 'new' | MemoryFile;

export function ProjectMemory({ files, canEdit, onChange }: ProjectMemoryProps) {
  // Kept by name, so at most one row is open, and a renamed or deleted file no longer matches.
  const [open, setOpen] = useState<string>();
  // Holds the file itself, not just its name, so its `at` stays the one the form started from
  // while `files` moves on.
  const [editing, setEditing] = useState<Editing>();
  const [deleting, setDeleting] = useState<boolean>();
  const { busy, error, setError, run } = useRun('Couldn’t save. Try again.');
  const isNew = editing === 'new';
  const newest = useRef(files);
  // Set on each render so that `save`, which waits, can see files that arrived meanwhile; its own
  // `files` is from the render that started it.
  newest.current = files;

  function edit(next: Editing) {
    // The form for a new file stands above the list, so no row stays open. Editing a file leaves
    // its row open, because the form appears in it.
    if (next === 'new') setOpen(undefined);
    setEditing(next);
    setDeleting(undefined);
    // A message from an earlier failed change would otherwise show in the form just opened.
    setError('');
  }

  // Takes the form away too, but not through its cancel, so this doesn't discard the drafts.
  function toggle(name: string) {
    setOpen(open === name ? undefined : name);
    setEditing(undefined);
    setDeleting(undefined);
  }

  /** Tells whether it went through. */
  async function save(change: MemoryChange): Promise<boolean> {
    if (!(await run(() => onChange(change)))) {
      // Whoever has read that somebody else changed it decides which of both stays.
      const { from } = { from: undefined, ...change };
      // Only an edit has a `from`; a failed create or delete finds nothing here. Say the form
      // began with `at` 5 and `files` now has 7 under that name: the form gets the newer file, and
      // the next save sends 7. If the name is gone, `editing` stays as it is and the next save
      // creates a file.
      const now = newest.current.find(({ name }) => name === from);
      if (now) setEditing(now);
      return false;
    }
    // Reached on success only. After a failed delete the question stays open, with the error below
    // the list.
    setOpen(undefined);
    setEditing(undefined);
    setDeleting(undefined);
    return true;
  }

  // Somebody else has deleted or renamed it: what is written there becomes a new file.
  const isLost = editing && !isNew && !busy && !files.some(({ name }) => name === editing.name);
  // The key is the name, so another file gets a fresh form, while a newer version of the same file
  // goes into the form that is already there. Without the right to edit there is no form, even if
  // `editing` is set.
  const form = editing && canEdit && (
    <MemoryForm
      key={isNew ? '' : editing.name}
      file={isNew ? undefined : editing}
      busy={busy}
      error={error}
      onSave={(words) =>
        save({
          operation: 'write',
          ...words,
          ...(isNew || isLost ? { create: true } : { from: editing.name, at: editing.at }),
        })
      }
      onCancel={() => setEditing(undefined)}
    />
  );

  return (
    <ProjectSection
      prominent
      icon={<Brain />}
      label="Memory"
      count={files.length}
      description="Decisions and learnings that bots keep between threads."
      action={
        canEdit && (
          <Button
            variant="ghost"
            size="icon-sm"
            label="New memory file"
            disabled={busy}
            onClick={() => edit('new')}
          >
            <Plus />
          </Button>
        )
      }
    >
      {(isNew || isLost) && form}
      {files.length > 0 && (
        <ul aria-label="Memory files">
          {files.map((file) => (
            <Row
              key={file.name}
              file={file}
              open={open === file.name}
              onToggle={() => !busy && toggle(file.name)}
            >
              {form && !isNew ? (
                form
              ) : (
                <>
                  <p dir="auto" className="wrap-anywhere whitespace-pre-wrap text-note">
                    {file.text}
                  </p>
                  {canEdit && (
                    <Actions
                      file={file}
                      busy={busy}
                      deleting={deleting}
                      onDeleting={setDeleting}
                      onEdit={() => edit(file)}
                      onDelete={() =>
                        void save({ operation: 'delete', name: file.name, at: file.at })
                      }
                    />
                  )}
                </>
              )}
            </Row>
          ))}
        </ul>
      )}
      {!files.length && !isNew && !isLost && (
        <ProjectEmpty
          title="Nothing remembered yet"
          description="Bots save decisions and learnings here for future threads."
          action={
            canEdit && (
              <Button variant="outline" size="sm" onClick={() => edit('new')}>
                Add a memory
              </Button>
            )
          }
          className="mx-1 mb-1"
        />
      )}
      {error && !form && (
        <div className="ps-13 pe-4 pt-1 pb-2">
          <FormError>{error}</FormError>
        </div>
      )}
    </ProjectSection>
  );
}

type RowProps = {
  readonly file: MemoryFile;
  readonly open: boolean;
  readonly onToggle: () => void;
  readonly children: ReactNode;
};

/**
 * The children are mounted only while the row is open. The list relies on this, as it hands the
 * same form to its rows and only the open one may show it. An `at` of 0 hides the date together
 * with the author; without an author the title is the date alone.
 */
function Row({ file: { name, description, at, by }, open, onToggle, children }: RowProps) {
  return (
    <li>
      <button
        type="button"
        aria-expanded={open}
        onClick={onToggle}
        className={cn(projectRow, 'gap-5 ps-4 focus-visible:-outline-offset-2')}
      >
        <BookOpen aria-hidden="true" className={projectRowIcon} />
        <span className="flex min-w-0 flex-1 items-baseline gap-2.5">
          <span dir="auto" className="max-w-2/3 shrink-0 truncate font-mono text-note">
            {name}
          </span>
          <span dir="auto" className="min-w-0 truncate text-muted-foreground text-note">
            {description}
          </span>
        </span>
        {at > 0 && (
          <span
            className={projectRowMeta}
            title={[by, shortDateYear(at)].filter(Boolean).join(' · ')}
          >
            {by && <span className="@max-[32rem]/context:hidden">{by} · </span>}
            {shortDate(at)}
          </span>
        )}
        <FoldArrow />
      </button>
      {open && <div className="flex flex-col gap-2 ps-13 pe-4 pt-1 pb-3">{children}</div>}
    </li>
  );
}

type ActionsProps = {
  readonly file: MemoryFile;
  readonly busy: boolean;
  /** False once they have kept it. */
  readonly deleting: boolean | undefined;
  readonly onDeleting: (on: boolean) => void;
  readonly onEdit: () => void;
  readonly onDelete: () => void;
};

/**
 * Deleting takes two steps: `onDelete` can be reached only once `deleting` is true. Keep sets it
 * to false, not undefined, so Delete asks for focus after a question that was turned down, but not
 * when a row is first opened.
 */
const Actions = ({ file, busy, deleting, onDeleting, onEdit, onDelete }: ActionsProps) => (
  <div className="-ms-2.5 flex flex-wrap gap-1">
    {deleting ? (
      <>
        <Button
          variant="destructive"
          size="sm"
          data-agent-confirm={`Deletes ${file.name}, which the bots here remember`}
          disabled={busy}
          focusableWhenDisabled
          onClick={onDelete}
        >
          Delete {file.name}
        </Button>
        <Button
          variant="ghost"
          size="sm"
          autoFocus
          disabled={busy}
          onClick={() => onDeleting(false)}
        >
          Keep
        </Button>
      </>
    ) : (
      <>
        <Button variant="ghost" size="sm" aria-label={`Edit ${file.name}`} onClick={onEdit}>
          Edit
        </Button>
        <Button
          variant="ghost"
          size="sm"
          autoFocus={deleting === false}
          aria-label={`Delete ${file.name}…`}
          onClick={() => onDeleting(true)}
        >
          Delete
        </Button>
      </>
    )}
  </div>
);
