/** The dialog in which a person says in plain words which model a bot takes for what. */
import { Check, FlaskConical, RefreshCw } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import type { BotModel } from '#common/routing/models.ts';
import {
  PROMPT_LENGTH,
  type RoutingChoice,
  type RoutingPolicy,
  routingErrors,
} from '#common/routing/policy.ts';
import { FallbackPicker } from '#storybook/src/components/app/routing-editor/fallback-picker.tsx';
import {
  isSamePolicy,
  ownPolicy,
  WITH_NONE,
  withAll,
  withModel,
} from '#storybook/src/components/app/routing-editor/routing-draft.ts';
import { RoutingModels } from '#storybook/src/components/app/routing-editor/routing-models.tsx';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#storybook/src/components/ui/alert-dialog.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import {
  Field,
  FieldDescription,
  FieldError,
  FieldLabel,
} from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { useAskToDiscard } from '#storybook/src/hooks/use-ask-to-discard.ts';
import { cn } from '#storybook/src/lib/cn.ts';

type RoutingEditorProps = {
  /** The bot's. */
  readonly name: string;
  /**
   * It may still be a preset; the editor works on the custom version that `ownPolicy` makes of it.
   */
  readonly policy: RoutingPolicy;
  /** Those that the bot may use. */
  readonly models: readonly BotModel[];
  /** Saving puts a routing in force that the bot doesn't have now, so there is something to save. */
  readonly activate?: boolean | undefined;
  /**
   * Gets the draft as it stands and the instructions. Only the `policy` of the answer is used, and
   * a rejection leaves the draft as it was.
   */
  readonly onGenerate: (
    policy: RoutingPolicy,
    request: string,
  ) => Promise<{ policy: RoutingPolicy }>;
  /**
   * The dialog closes once this resolves. When it rejects with an Error, that error's message is
   * shown and the dialog stays open.
   */
  readonly onSave: (policy: RoutingPolicy) => Promise<unknown>;
  /**
   * Gets the unsaved draft, so a routing can be tried before it is in force.
   */
  readonly onPreview: (policy: RoutingPolicy, text: string) => Promise<RoutingChoice>;
  readonly onClose: () => void;
};

/**
 * What is running at the moment. It disables the controls whichever it is, while 'save' and
 * 'generate' also change the words on their own button.
 */
type Action = 'save' | 'generate' | 'preview';

/**
 * Two states make up the draft: `prompt` holds the instructions and `draft` everything else, and
 * `current` joins them on each render. Changes by hand go through `edit`, and saving, matching and
 * trying go through `run`, so both can refuse to act while a request is under way. Validation, the
 * comparison with the start and all three requests read `current`, never `draft` alone.
 */
export function RoutingEditor(props: RoutingEditorProps) {
  const { name, policy, models, activate = false } = props;
  const { onGenerate, onSave, onPreview, onClose } = props;
  // The starting point that the draft is compared with. It is derived again on each render, so a
  // new `policy` from the parent moves it even while somebody edits.
  const initial = ownPolicy(policy);
  const [prompt, write, { isUnsaved, notice, discard }] = useUnsavedText('routing', initial.prompt);
  /** What was chosen. Of the instructions, only `prompt` counts. */
  const [draft, setDraft] = useState<RoutingPolicy>();
  // Text left unsaved counts as begun, even before anything is chosen in this dialog. Validation
  // errors stay hidden until then, so a routing that was merely opened isn't met with complaints.
  const isBegun = !!draft || isUnsaved;
  const [busy, setBusy] = useState<Action>();
  const [error, setError] = useState('');
  // True from a successful match until the next edit, so the note about updated models never
  // stands beside choices made by hand afterwards.
  const [matched, setMatched] = useState(false);
  const [example, setExample] = useState('');
  // The answer for one exact pair of policy and example. An edit, a match or a change to the
  // example clears it, because it would no longer describe what is on screen.
  const [result, setResult] = useState<RoutingChoice>();
  /** A match lets go of what was searched for. */
  const [matches, setMatches] = useState(0);
  // A ref changes at once, whereas `busy` only shows in the next render. Two clicks before that
  // render would both find `busy` unset, but the second finds this already true.
  const running = useRef(false);
  const { asks, setAsks, leave, close, onOpenChange } = useAskToDiscard({
    isBusy: () => running.current,
    hasDraft: isBegun,
    words: isUnsaved ? prompt : '',
    // The unsaved text is let go of before the parent hears of the closing.
    onClose() {
      discard();
      onClose();
    },
  });
  const tryTitle = useId();

  // `prompt` comes last so that it wins over the instructions inside `draft`. After a match, for
  // instance, the found policy may carry its own prompt, but the text in the box is what gets
  // validated and saved.
  const current = { ...(draft ?? initial), prompt };
  const { candidates, fallback } = current;
  // The comparison is with the custom version, so opening a preset isn't a change in itself. With
  // `activate` an untouched draft can be saved too.
  const isChanged = activate || !isSamePolicy(current, initial);
  // Worked out afresh on each render, so the list always fits the draft on screen. Anything in it
  // blocks both saving and trying an example.
  const errors = routingErrors(current, models);
  const isBusy = busy !== undefined;

  // Merges a partial change into `current`, not into `draft`, so the first edit starts from the
  // whole initial policy. Mode and preset are set last, which means no change can turn the draft
  // back into a preset. Edits made during a request are dropped, since a match would overwrite
  // them.
  function edit(change: Partial<RoutingPolicy>) {
    if (running.current) return;
    // The text has to reach its own state as well, because the prompt inside `draft` is ignored.
    // An empty string is a real change, hence the check against undefined.
    if (change.prompt !== undefined) write(change.prompt);
    setDraft({ ...current, ...change, mode: 'router', preset: 'custom' });
    setError('');
    setResult(undefined);
    setMatched(false);
  }

  /** One at a time. `fails` makes words of what went wrong. */
  async function run(action: Action, work: () => Promise<void>, fails: (words?: string) => string) {
    // A second call is dropped without a word, not queued.
    if (running.current) return;
    running.current = true;
    setBusy(action);
    setError('');
    try {
      await work();
    } catch (failure) {
      // Anything thrown that isn't an Error gives undefined, which makes the default words of
      // `fails` apply.
      setError(fails(failure instanceof Error ? failure.message : undefined));
    }
    // Reached after a failure too, because the catch above doesn't throw the error on. Without
    // this reset every later edit and request would be refused.
    running.current = false;
    setBusy(undefined);
  }

  const save = () =>
    run(
      'save',
      async () => {
        // Closing has to wait for this: a rejection skips `close`, so the draft survives and the
        // message can truthfully say so. With no words of its own, the failure reads "Couldn't
        // save routing. Your draft is still here."
        await onSave(current);
        close();
      },
      (words = "Couldn't save routing.") => `${words} Your draft is still here.`,
    );

  const match = () =>
    run(
      'generate',
      async () => {
        const { policy: found } = await onGenerate(current, prompt);
        // Replaces the whole selection instead of adding to it, so models picked by hand stay only
        // if the answer has them as well.
        setDraft(found);
        // The count is the key of `RoutingModels`. A new key mounts the list afresh with an empty
        // search, so that a leftover filter can't hide the models just matched.
        setMatches((count) => count + 1);
        setResult(undefined);
        setMatched(true);
      },
      (words = "Couldn't match models. Try again.") => words,
    );

  // An invalid policy or a blank example never reaches `onPreview`. The old result goes before the
  // request starts, so a failure doesn't leave it standing beside the error.
  function tryExample() {
    if (errors.length || !example.trim()) return;
    setResult(undefined);
    void run(
      'preview',
      async () => setResult(await onPreview(current, example)),
      (words = "Couldn't try routing.") => words,
    );
  }

  return (
    <Dialog open onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        className="flex max-w-160 flex-col overflow-hidden p-0"
      >
        <header className="border-b px-6 pt-5 pb-3.5">
          <DialogTitle>Custom routing for {name}</DialogTitle>
          <DialogDescription>Choose models and describe when to use them.</DialogDescription>
        </header>
        <div className="scroll-body grid min-h-0 flex-1 gap-5 overflow-y-auto overscroll-contain py-4.5">
          <Field>
            <FieldLabel>Routing instructions</FieldLabel>
            <Textarea
              value={prompt}
              onValueChange={(next) => edit({ prompt: next })}
              maxLength={PROMPT_LENGTH}
              placeholder="Write or paste your routing instructions…"
              disabled={isBusy}
              className="max-h-40 min-h-19 overflow-y-auto"
            />
            <div className="mt-1 flex min-h-7 flex-wrap items-center gap-3 text-note">
              <Button
                variant="outline"
                size="sm"
                disabled={isBusy || !prompt.trim() || !models.length}
                onClick={() => void match()}
              >
                <RefreshCw className={cn(busy === 'generate' && 'motion-safe:animate-spin')} />
                {busy === 'generate' ? 'Matching models…' : 'Match models to instructions'}
              </Button>
              <p role="status" className="flex items-center gap-1.5 text-muted-foreground">
                {matched && (
                  <>
                    <Check className="text-success" />
                    Models and fallback updated.
                  </>
                )}
              </p>
            </div>
          </Field>
          <RoutingModels
            key={matches}
            models={models}
            chosen={candidates}
            onToggle={(id, on) => edit(withModel(current, id, on))}
            onAll={() => edit(withAll(current, models))}
            onNone={() => edit(WITH_NONE)}
            disabled={isBusy}
          />
          <Field>
            <FieldLabel>Fallback model</FieldLabel>
            <FallbackPicker
              models={models.filter(({ id }) => candidates.includes(id))}
              value={fallback}
              onChange={(id) => edit({ fallback: id, fixed: id })}
              disabled={isBusy}
            />
            <FieldDescription>Used if automatic selection can't finish.</FieldDescription>
          </Field>
          {prompt.trim() && (
            <section aria-label="Try an example" className="text-note">
              <h3 id={tryTitle} className="mb-1.5 flex items-center gap-1.75 font-medium">
                <FlaskConical className="size-3.5 text-muted-foreground" />
                Try your routing
              </h3>
              <form
                className="flex gap-2"
                onSubmit={(event) => {
                  // Otherwise the browser would submit the form itself and load the page anew,
                  // losing what is on screen.
                  event.preventDefault();
                  tryExample();
                }}
              >
                <Input
                  aria-label="Example request"
                  placeholder="e.g. Help me debug this function"
                  value={example}
                  onValueChange={(next) => {
                    setExample(next);
                    // The shown choice belonged to the former text.
                    setResult(undefined);
                  }}
                  maxLength={PROMPT_LENGTH}
                  disabled={isBusy}
                  className="min-w-0 flex-1"
                />
                <Button
                  type="submit"
                  variant="outline"
                  disabled={isBusy || errors.length > 0 || !example.trim()}
                >
                  Try example
                </Button>
              </form>
              <div role="status">{result && <Result {...result} models={models} />}</div>
            </section>
          )}
          {isBegun && errors.length > 0 && (
            <Field invalid>
              <FieldError>{errors.join(' ')}</FieldError>
            </Field>
          )}
          {(error || notice) && (
            <p role="alert" className="wrap-anywhere text-destructive text-note">
              {error || notice}
            </p>
          )}
        </div>
        <footer className="flex flex-wrap items-center gap-2 border-t px-6 py-3 text-note">
          <p role="status" className="me-auto text-muted-foreground">
            {isChanged ? 'Unsaved changes' : 'Only used by this bot'}
          </p>
          <Button variant="ghost" disabled={isBusy} onClick={leave}>
            {isChanged ? 'Cancel' : 'Close'}
          </Button>
          <Button
            disabled={isBusy || !isChanged || errors.length > 0}
            data-agent-confirm={`Changes what ${name} runs on, for everybody`}
            onClick={() => void save()}
          >
            {busy === 'save' ? 'Saving…' : `Save for ${name}`}
          </Button>
        </footer>
        <AlertDialog open={asks} onOpenChange={setAsks}>
          <AlertDialogContent>
            <AlertDialogHeader>
              <AlertDialogTitle>Discard routing changes?</AlertDialogTitle>
              <AlertDialogDescription>
                Your saved routing will stay as it is.
              </AlertDialogDescription>
            </AlertDialogHeader>
            <AlertDialogFooter>
              <AlertDialogCancel>Keep editing</AlertDialogCancel>
              <AlertDialogAction onClick={close}>Discard changes</AlertDialogAction>
            </AlertDialogFooter>
          </AlertDialogContent>
        </AlertDialog>
      </DialogContent>
    </Dialog>
  );
}

type ResultProps = RoutingChoice & { readonly models: readonly BotModel[] };

/**
 * A model that isn't among `models` is shown by its bare id, so the answer stays readable even
 * when it names one that the list lacks.
 */
const Result = ({ model, fallback, reason, models }: ResultProps) => (
  <div className="mt-2.5 flex gap-2.25">
    <Check className="mt-px text-success" />
    <p className="min-w-0 wrap-anywhere">
      {fallback ? 'Fallback' : 'Chosen model'}:{' '}
      {models.find(({ id }) => id === model)?.name ?? model}
      <br />
      <span className="text-muted-foreground">{reason}</span>
    </p>
  </div>
);
