/*
 * Collects a project's name, goal and, if wanted, a GitHub repository, and hands them to the
 * owner. What is typed sits in one draft object that is reported outwards on each edit, while the
 * picked repository is kept apart and looked up anew in the connection's state on each render. The
 * fields for the details show only in fresh mode or once a repository is chosen. A successful
 * submit closes the dialog, and the owner's `onClose` follows when the closing has completed.
 */
import { GitBranch, Plus } from 'lucide-react';
import { type FormEvent, useId, useState } from 'react';
import { repoName } from '#common/github-links.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { useGithub } from '#storybook/src/components/app/github/github-connection.tsx';
import {
  GitHubAccess,
  RepositoryCard,
  RepositoryPicker,
} from '#storybook/src/components/app/github/repository-picker.tsx';
import {
  type Pick,
  pickedRow,
} from '#storybook/src/components/app/github/repository-picker-dialog.tsx';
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
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import type { ProjectGithub, RepositoryRow } from '#storybook/src/lib/github/project-github.ts';

/**
 * Both limits hold for the text as typed; the trimming on submit can only make it shorter.
 */
const MAX_NAME = 100;
const MAX_GOAL = 1_000;

type Mode = 'fresh' | 'github';

/** What is written so far. Whoever closes the dialog to come back can keep it. */
export type ProjectDraft = { mode: Mode; name: string; goal: string };

/**
 * `repository` is left out altogether for a project that starts afresh, even if one was picked
 * before the tab was changed.
 */
export type NewProjectInput = { name: string; goal: string; repository?: RepositoryRow };

type NewProjectDialogProps = {
  readonly github: ProjectGithub;
  readonly servers: readonly { readonly id: string; readonly name: string }[];
  /**
   * The owner keeps the chosen server. The select shows another one only when this prop changes.
   */
  readonly serverId: string;
  readonly onServerChange?: ((serverId: string) => void) | undefined;
  readonly defaultName?: string | undefined;
  readonly description?: string | undefined;
  /**
   * Read once, when the dialog mounts. A later change of this prop doesn't reach the fields.
   */
  readonly draft?: ProjectDraft | undefined;
  /**
   * Called for edits of the name and goal and for a change of tab, but not when a repository is
   * picked. A name that came from the repository is passed as empty.
   */
  readonly onDraft?: ((draft: ProjectDraft) => void) | undefined;
  readonly onSubmit: (input: NewProjectInput) => Promise<unknown>;
  readonly onClose: () => void;
};

/** Starts a project: afresh, or with a repository that the server reaches. */
export function NewProjectDialog({
  github,
  servers,
  serverId,
  onServerChange,
  defaultName = '',
  description = 'Start fresh or work with an existing GitHub repository.',
  draft = { mode: 'fresh', name: defaultName, goal: '' },
  onDraft,
  onSubmit,
  onClose,
}: NewProjectDialogProps) {
  const state = useGithub(github);
  // Closing is kept in here so that the dialog can finish closing before `onClose` lets the owner
  // remove it. Calling `onClose` directly would skip that.
  const [open, setOpen] = useState(true);
  const [written, setWritten] = useState(draft);
  // The name beside the id is the one that the repository brought along. Comparing the field with
  // it tells a name that was filled in from one that somebody typed.
  const [pick, setPick] = useState<Pick & { name: string }>();
  // Set while another repository is being looked for. The old pick stays selected in the picker
  // meanwhile, but the details are hidden until `choose` runs.
  const [changing, setChanging] = useState(false);
  const { busy, error, setError, run } = useRun('Couldn’t create the project. Try again.');
  const nameId = useId();
  const goalId = useId();
  const { mode, name, goal } = written;
  // The row is derived and not stored, so a pick that no longer leads to a row in the current
  // state counts as not chosen, and the picker comes back.
  const selected = pickedRow(state, pick);
  const isChosen = !!selected && !changing;
  const hasDetails = mode === 'fresh' || isChosen;

  // Merges the changed fields into the draft of this render, keeps it and reports it. With a
  // picked repository named "atlas", a field that says "atlas" is reported as an empty name, while
  // "atlas-2" is reported as it stands. The field itself shows the full name in both cases.
  function write(fields: Partial<ProjectDraft>) {
    const next = { ...written, ...fields };
    setWritten(next);
    // A repository brings its name along each time.
    onDraft?.({ ...next, name: next.name === pick?.name ? '' : next.name });
  }

  // Takes a repository from the picker, whether it's the first one or a replacement. It sets the
  // draft without `write`, so the owner isn't told of a name that the repository brought.
  function choose({ id, fullName }: RepositoryRow) {
    // What somebody typed stays.
    if (!name.trim() || name === pick?.name) setWritten({ ...written, name: repoName(fullName) });
    // The generation of the connection's state goes along with the id, as `pickedRow` gets both on
    // later renders.
    setPick({ id, generation: state.generation, name: repoName(fullName) });
    setChanging(false);
    setError('');
  }

  // Trims the fields, sends them and closes on success. The name and details are checked here too,
  // because a form can be submitted by Enter and not only with the button, which isn't even there
  // until the details are.
  async function submit(event: FormEvent) {
    event.preventDefault();
    if (!name.trim() || !hasDetails) return;
    // A pick outlives a change to the fresh tab, so the mode decides whether it is sent.
    const repository = mode === 'github' ? selected : undefined;
    // Spreading undefined adds nothing, so the key is missing and not merely undefined when there
    // is no repository.
    const input = { name: name.trim(), goal: goal.trim(), ...(repository && { repository }) };
    // When `run` doesn't report success the dialog stays open with all that was typed, and `error`
    // is shown above the buttons.
    if (await run(() => onSubmit(input))) setOpen(false);
  }

  // The name field is keyed by the mode. Changing the tab thus mounts a new input, which lets
  // `autoFocus` work again in GitHub mode when a repository is already chosen. Its text survives,
  // since it lives in `written`.
  return (
    <Dialog
      open={open}
      onOpenChange={closeUnless(busy, () => setOpen(false))}
      onOpenChangeComplete={(isOpen) => isOpen || onClose()}
    >
      <DialogContent showCloseButton={!busy} initialFocus="input" className="max-w-130">
        <form onSubmit={(event) => void submit(event)} className="flex flex-col gap-4">
          <DialogHeader className="mb-0">
            <DialogTitle>New project</DialogTitle>
            <DialogDescription>{description}</DialogDescription>
          </DialogHeader>
          {servers.length > 1 && (
            <Field>
              <FieldLabel>Server</FieldLabel>
              <Select
                value={serverId}
                disabled={busy}
                onValueChange={(next) => {
                  // The select can report null, which names no server to change to.
                  if (!next) return;
                  // A pick belongs to the server it was made for, so it goes along with the search
                  // for another one and the last error. The name and goal stay.
                  setPick(undefined);
                  setChanging(false);
                  setError('');
                  onServerChange?.(next);
                }}
              >
                <SelectTrigger>
                  <SelectValue />
                </SelectTrigger>
                <SelectContent>
                  {servers.map((server) => (
                    <SelectItem key={server.id} value={server.id}>
                      {server.name}
                    </SelectItem>
                  ))}
                </SelectContent>
              </Select>
            </Field>
          )}
          <Tabs
            value={mode}
            onValueChange={(next) => {
              // Only the mode changes. The name, the goal and the pick stay, so somebody can look
              // at the other tab and come back to what was there.
              write({ mode: next as Mode });
              setError('');
            }}
          >
            <TabsList aria-label="Project source">
              <TabsTrigger value="fresh" disabled={busy}>
                <Plus aria-hidden="true" />
                Start fresh
              </TabsTrigger>
              <TabsTrigger value="github" disabled={busy}>
                <GitBranch aria-hidden="true" />
                From GitHub
              </TabsTrigger>
            </TabsList>
            <TabsContent value="fresh">
              <p className="text-muted-foreground text-note">
                You can link a repository later in the project’s Context tab.
              </p>
            </TabsContent>
            <TabsContent value="github" className="flex flex-col gap-3">
              <p className="text-muted-foreground text-note">
                {isChosen
                  ? '3. Create project · Review your project details'
                  : `${state.phase === 'ready' ? '2. Choose repository' : '1. Connect GitHub'} · Your draft stays here`}
              </p>
              {selected && isChosen ? (
                <>
                  <GitHubAccess github={github} state={state} disabled={busy} />
                  <RepositoryCard
                    name={selected.fullName}
                    private={selected.private}
                    status="Selected · links when you create the project"
                    action={
                      <Button
                        variant="ghost"
                        size="sm"
                        disabled={busy}
                        onClick={() => setChanging(true)}
                      >
                        Change
                      </Button>
                    }
                  />
                </>
              ) : (
                <RepositoryPicker
                  github={github}
                  selectedId={selected?.id}
                  disabled={busy}
                  autoFocus={changing}
                  onSelect={choose}
                />
              )}
            </TabsContent>
          </Tabs>
          {hasDetails && (
            <>
              <Field>
                <FieldLabel htmlFor={nameId}>Project name</FieldLabel>
                <Input
                  key={mode}
                  id={nameId}
                  autoFocus={mode === 'github'}
                  maxLength={MAX_NAME}
                  placeholder="My next project"
                  value={name}
                  onValueChange={(next) => write({ name: next })}
                  disabled={busy}
                />
              </Field>
              <Field>
                <FieldLabel htmlFor={goalId}>
                  Goal <span className="font-normal text-muted-foreground">(optional)</span>
                </FieldLabel>
                <Textarea
                  id={goalId}
                  rows={2}
                  maxLength={MAX_GOAL}
                  placeholder={
                    mode === 'github'
                      ? 'What would you like to work on in this repository?'
                      : 'What would you like to build?'
                  }
                  value={goal}
                  onValueChange={(next) => write({ goal: next })}
                  disabled={busy}
                />
              </Field>
            </>
          )}
          <FormError>{error}</FormError>
          <DialogFooter className="mt-0">
            <DialogCancel disabled={busy} />
            {hasDetails && (
              <Button
                type="submit"
                disabled={busy || !name.trim()}
                focusableWhenDisabled={busy}
                data-agent-confirm={`Creates the project ${name.trim()}`}
              >
                {busy && <QuietSpinner />}
                {busy ? 'Creating project…' : 'Create project'}
              </Button>
            )}
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
