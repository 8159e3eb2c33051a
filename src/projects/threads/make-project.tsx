/*
 * Turns a group into a project, or switches on what an older project lacks. Both forms share
 * useInitialize, which sends the purpose, fetches the project anew and then lets the caller
 * finish. MakeProject asks for the purpose in a form and leads to the overview afterwards;
 * EnableProject is a strip with one button that sends a purpose it already knows.
 */
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { refetchProject, useProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Field, FieldError, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

type ProjectProps = { groupId: string };

/**
 * Limits the text field and is applied once more before sending, because a purpose can also come
 * from a project's record or name, which no field has limited.
 */
const MAX_PURPOSE = 1_000;

/** Switches tickets, memory and files on, one press at a time. */
function useInitialize(groupId: string, failed: string, onDone?: () => void) {
  // The same sentence serves useRun and the call itself, so a failure in either step has words to
  // show.
  const { busy, error, run } = useRun(failed);
  const initialize = (purpose: string) =>
    run(async () => {
      // Trimmed first and cut second, so leading spaces don't use up the limit: 10 spaces and
      // 1,000 letters still send all the letters.
      const wish = { groupId, purpose: purpose.trim().slice(0, MAX_PURPOSE) };
      await saying(rpc.projects.initialize(wish), failed);
      // The order matters: onDone runs after the fresh project is here, so whoever is led to the
      // overview finds a project and not this form again. If the call or the fetch rejects, onDone
      // is skipped and the text stays.
      await refetchProject(groupId);
      onDone?.();
    });
  return { busy, error, initialize };
}

/** For a group of bots that isn't a project yet. */
export function MakeProject({ groupId }: ProjectProps) {
  // The channel's topic is the first suggestion for the purpose; a channel without one starts
  // empty.
  const topic = usePlace(({ channel }) => channel?.topic ?? '');
  // The text is held as unsaved, so it has to be discarded by hand once the project exists.
  const [purpose, setPurpose, { discard }] = useUnsavedText('make-project', topic);
  const { busy, error, initialize } = useInitialize(groupId, 'Couldn’t create the project.', () => {
    discard();
    moveIn(groupId, (where) => choose(where, 'overview'));
  });
  // People who may not ask bots get a plain notice in place of the form.
  const asksBots = usePlace((place) => can(place, 'can_ask_bots'));
  if (!asksBots) {
    return <EmptyPanel title="No project yet" description="This group isn’t a project yet." />;
  }
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // The button is disabled for blank text, but a form can be submitted in other ways too, so
        // it is checked here again.
        if (purpose.trim()) void initialize(purpose);
      }}
      className="mx-auto grid w-full max-w-120 gap-4 p-6"
    >
      <h2 className="font-semibold text-heading">Make this group a project</h2>
      <Field invalid={!!error}>
        <FieldLabel>What are you working on?</FieldLabel>
        <Textarea
          maxLength={MAX_PURPOSE}
          readOnly={busy}
          value={purpose}
          onValueChange={setPurpose}
        />
        {error && <FieldError>{error}</FieldError>}
      </Field>
      <Button
        type="submit"
        data-agent-confirm="Makes this group a project for everybody"
        disabled={busy || !purpose.trim()}
        className="justify-self-start"
      >
        Create project overview
      </Button>
    </form>
  );
}

/** For a project that was made before it could have tickets and files. */
export function EnableProject({ groupId }: ProjectProps) {
  // One value tells both whether to offer the strip and what to send. It is undefined while
  // loading, without the right to edit, or once the project is initialized. An empty purpose falls
  // back to the group's name, hence || and not ??.
  const purpose = useProject(groupId, ({ data, name }) =>
    data?.canEdit && !data.initialized ? data.purpose || name : undefined,
  );
  // No onDone is needed: the refetch brings an initialized project, the purpose becomes undefined
  // and the strip goes away.
  const { busy, error, initialize } = useInitialize(groupId, 'Couldn’t enable this project.');
  if (purpose === undefined) return null;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5 border-b px-margin py-2 text-note">
      <p className="min-w-40 flex-1">Turn on tickets, memory and the library for this project.</p>
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
      <Button
        variant="outline"
        size="sm"
        data-agent-confirm="Turns tickets, memory and files on for everybody"
        disabled={busy}
        focusableWhenDisabled
        onClick={() => void initialize(purpose)}
      >
        {busy ? 'Enabling…' : 'Enable project'}
      </Button>
    </div>
  );
}
