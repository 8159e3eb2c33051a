/** What the people and bots of a project share. Each field saves as soon as somebody leaves it. */
import { type ReactNode, useId, useMemo, useRef, useState } from 'react';
import type { ProjectUsage } from '#backend/records/billing.ts';
import { UsageSection } from '#storybook/src/components/app/billing/usage-section.tsx';
import { EnvironmentSection } from '#storybook/src/components/app/project-settings/environment-section.tsx';
import type { EnvironmentSettings } from '#storybook/src/components/app/project-settings/environment-settings.ts';
import { PluginsSection } from '#storybook/src/components/app/project-settings/plugins-section.tsx';
import {
  ProjectModelRows,
  type ProjectModels,
} from '#storybook/src/components/app/project-settings/project-models.tsx';
import { SavedText } from '#storybook/src/components/app/project-settings/saved-text.tsx';
import { LOCKED } from '#storybook/src/components/app/project-settings/setting-lists.tsx';
import {
  failureOf,
  SavesContext,
} from '#storybook/src/components/app/project-settings/use-saved.ts';
import { SectionHeadingContext } from '#storybook/src/components/app/settings/settings-section.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { ago } from '#storybook/src/lib/format-time.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';

/**
 * Panels that stay mounted while another tab is shown, so their fields keep what was typed and any
 * error. The ids left out, `usage` and `credits`, mount anew each time they are chosen.
 */
const KEPT = ['general', 'environment', 'plugins'];

type PullRequests = {
  readonly always: boolean;
  /** The person may not change the repositories. */
  readonly locked: boolean;
  readonly onSave: (on: boolean) => Promise<unknown>;
};

type GeneralProps = {
  readonly name: string;
  readonly goal: string;
  readonly instructions: string;
  readonly instructionsBy?: { readonly name: string; readonly at: number } | undefined;
  readonly canEdit: boolean;
  /** Without it, the name stays as it is. */
  readonly onSaveName?: ((name: string) => Promise<unknown>) | undefined;
  readonly onSaveGoal: (goal: string) => Promise<unknown>;
  /**
   * Called at the first change to saved instructions, not on focus and not again while the text is
   * still unsaved.
   */
  readonly onBeginInstructions?: (() => void) | undefined;
  readonly onSaveInstructions: (instructions: string) => Promise<unknown>;
  readonly models?: ProjectModels | undefined;
  readonly pullRequests?: PullRequests | undefined;
};

type ProjectSettingsProps = GeneralProps & {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** A bot at the person's screen may change what is set, and not read it. */
  readonly isPrivate?: boolean;
  readonly usage?: ProjectUsage | undefined;
  /** With it, there is a tab for what the bots have used. */
  readonly onTab?: ((tab: string) => void) | undefined;
  readonly environment?: EnvironmentSettings | undefined;
  readonly wallet?: ReactNode;
  /** What is wrong with all of them. */
  readonly notice?: ReactNode;
  /** The one that it opens at. */
  readonly tab?: string;
};

export function ProjectSettings({
  open,
  onOpenChange,
  isPrivate = false,
  usage,
  onTab,
  environment,
  wallet,
  notice,
  tab: first = 'general',
  ...general
}: ProjectSettingsProps) {
  // Only the first render reads the prop: passing another `tab` to a mounted dialog doesn't move
  // it. Later choices live here and are reported through `onTab`.
  const [tab, setTab] = useState(first);
  const saves = useSaves();
  const { canEdit, models } = general;
  const panels: { id: string; label: string; content: ReactNode }[] = [
    { id: 'general', label: 'General', content: <General {...general} /> },
  ];
  // Usage and Credits hang on `environment` too. Without it General is the only panel, so the tab
  // strip is left out and the body is shown directly.
  if (environment) {
    const env = { env: environment, disabled: !canEdit };
    panels.push(
      { id: 'environment', label: 'Environment', content: <EnvironmentSection {...env} /> },
      { id: 'plugins', label: 'Plugins & connectors', content: <PluginsSection {...env} /> },
    );
    // The callback, not the data, decides whether the tab exists: `usage` may still be undefined
    // when it is drawn.
    if (onTab) {
      const used = <UsageSection usage={usage} models={models?.options ?? []} />;
      panels.push({ id: 'usage', label: 'Usage', content: used });
    }
    if (wallet) {
      const credits = <SectionHeadingContext value="h3">{wallet}</SectionHeadingContext>;
      panels.push({ id: 'credits', label: 'Credits', content: credits });
    }
  }
  const body = 'fade-below scroll-body min-h-0 flex-1 overflow-y-auto overscroll-contain py-4.5';
  return (
    <Dialog
      open={open}
      onOpenChange={async (next, details) => {
        if (next) return onOpenChange(true);
        // Whoever closes it leaves the field, too.
        const left = document.activeElement;
        // Blurring runs the field's handlers before this call returns, so a save they start has
        // already been added when `settled` looks. Asking first would miss it and close over a
        // text that is just being sent.
        if (left instanceof HTMLElement) left.blur();
        const settled = saves.settled();
        // Undefined means that nothing is running and nothing went wrong, so the dialog can close
        // in the same turn.
        if (!settled) return onOpenChange(false);
        // This has to come before the `await`, while the close event is still being handled. The
        // close is held back here and asked for again once the saves went through. After a failure
        // the dialog stays, and the field gets its focus back unless something else has taken it
        // meanwhile.
        details.cancel();
        if (await settled) onOpenChange(false);
        else if (left instanceof HTMLElement && hasNoFocus()) left.focus();
      }}
    >
      <DialogContent
        data-agent-secret={isPrivate ? '' : undefined}
        onPointerDownCapture={saves.begin}
        onKeyDownCapture={saves.begin}
        className="flex h-[min(52rem,calc(var(--visual-viewport-height,100dvh)-2rem))] max-w-180 flex-col p-0"
      >
        <DialogHeader className="mb-0 shrink-0 gap-0 px-6 pt-5">
          <DialogTitle>Project settings</DialogTitle>
          <DialogDescription>People and bots in this project share these.</DialogDescription>
          {notice}
        </DialogHeader>
        <SavesContext value={saves.add}>
          {panels.length === 1 ? (
            <div className={body}>{panels[0]?.content}</div>
          ) : (
            <Tabs
              value={tab}
              onValueChange={(next) => {
                const id = String(next);
                setTab(id);
                onTab?.(id);
              }}
              className="min-h-0 flex-1 gap-0"
            >
              <div className="mt-2 shrink-0 border-b">
                <TabsList
                  variant="line"
                  aria-label="Settings section"
                  className="-mb-px px-5 before:hidden max-sm:gap-2 max-sm:px-4 max-sm:*:text-note"
                >
                  {panels.map(({ id, label }) => (
                    <TabsTrigger key={id} value={id}>
                      {label}
                    </TabsTrigger>
                  ))}
                </TabsList>
              </div>
              {panels.map(({ id, content }) => (
                <TabsContent
                  key={id}
                  value={id}
                  // What was typed there may still be on its way.
                  keepMounted={KEPT.includes(id)}
                  className={body}
                >
                  {content}
                </TabsContent>
              ))}
            </Tabs>
          )}
        </SavesContext>
      </DialogContent>
    </Dialog>
  );
}

/** The saves that a press set going, for whoever wants to know how they go. */
function useSaves() {
  // Saves still on their way. Refs fit here because nothing is drawn from them and closing needs
  // the value of that very moment.
  const running = useRef(new Set<Promise<boolean>>());
  // Remembers a failure after its promise has left `running`. Without it, a save that failed just
  // before the dialog was closed would go unnoticed.
  const failed = useRef(false);
  // The same object for as long as the dialog is mounted. `saves.add` is the value of
  // `SavesContext`, so a new function on each render would make the readers of that context render
  // again.
  return useMemo(
    () => ({
      // Expects a promise that resolves to false on failure, as `useSave` gives. A rejecting one
      // would skip the callback below and stay in the set for good.
      add(save: Promise<boolean>) {
        running.current.add(save);
        void save.then((went) => {
          running.current.delete(save);
          if (!went) failed.current = true;
        });
      },
      /** Another press begins: what went wrong before it has been seen. */
      begin() {
        // Bound to the capture phase, so it runs before the pressed control reacts. Say a press on
        // a close button leaves a field whose save fails before the click comes: the flag is
        // cleared first, then set by that save, and `settled` still sees it.
        failed.current = false;
      },
      /** Tells whether all of them went through; nothing where there are none. */
      settled() {
        // Read now, because a press during the wait calls `begin`, which would wipe the flag.
        const missed = failed.current;
        if (!running.current.size && !missed) return;
        // Whoever goes on writing meanwhile begins another press: what went wrong counts all the same.
        return Promise.all(running.current).then((ends) => {
          // `ends` covers the saves that ran when the wait began; the flag adds those that started
          // and failed during it. With an earlier failure and an empty set, `ends` is [] and
          // `every` gives true, so it is `missed` that makes the answer false.
          const went = !missed && !failed.current && ends.every(Boolean);
          failed.current = false;
          return went;
        });
      },
    }),
    [],
  );
}

/**
 * Holds no state: each field saves by itself, so one that fails leaves the others alone. A missing
 * `onSaveName` turns the name into a disabled field rather than hiding it, while pull requests and
 * models are left out entirely when not given.
 */
const General = ({
  name,
  goal,
  instructions,
  instructionsBy,
  canEdit,
  onSaveName,
  onSaveGoal,
  onBeginInstructions,
  onSaveInstructions,
  models,
  pullRequests,
}: GeneralProps) => (
  <div
    data-agent-confirm="Changes this project for everybody in it"
    className="flex min-w-0 flex-col gap-4.5"
  >
    <SavedText
      id="project-name"
      label="Name"
      value={name}
      maxLength={100}
      required
      disabled={!canEdit}
      onSave={onSaveName}
    />
    <SavedText
      id="project-goal"
      label="Goal"
      value={goal}
      maxLength={1_000}
      rows={2}
      required
      disabled={!canEdit}
      onSave={onSaveGoal}
    />
    <SavedText
      id="project-instructions"
      label="Project instructions"
      placeholder="How bots work in this project: the stack, the style, what to check before they finish…"
      help={[
        'Standing instructions every thread reads.',
        instructionsBy && `Last changed by ${instructionsBy.name}, ${ago(instructionsBy.at)}.`,
      ]
        .filter(Boolean)
        .join(' ')}
      value={instructions}
      maxLength={16_000}
      rows={6}
      disabled={!canEdit}
      onBegin={onBeginInstructions}
      onSave={onSaveInstructions}
    />
    {pullRequests && <AlwaysPullRequests {...pullRequests} canEdit={canEdit} />}
    {models && <ProjectModelRows models={models} disabled={!canEdit} />}
  </div>
);

/**
 * A switch that waits for the answer: it shows `always` until the parent passes a new value, so a
 * failed save needs no rollback. It calls `onSave` directly and not through `useSave`, so
 * `SavesContext` hears nothing of it and a failure shows up as a toast. The note about repos is
 * for people who can edit the project but not its repositories.
 */
function AlwaysPullRequests({
  always,
  locked,
  canEdit,
  onSave,
}: PullRequests & { canEdit: boolean }) {
  const [id, hint] = [useId(), useId()];
  const [pending, setPending] = useState(false);
  async function save(on: boolean) {
    // Disables the switch until the answer is there, so a second click can't start an opposite
    // save alongside the first.
    setPending(true);
    try {
      await onSave(on);
    } catch (failure) {
      toast.error(failureOf(failure));
    }
    // Reached after a failure too, since the catch swallows it; otherwise the switch would stay
    // disabled.
    setPending(false);
  }
  return (
    <div className="flex items-start gap-4">
      <div className="min-w-0 flex-1">
        <Label htmlFor={id} className="wrap-anywhere">
          Always create pull requests
        </Label>
        <p id={hint} className="text-pretty text-muted-foreground text-note">
          A thread opens a pull request when its change is done, without asking first. Off, it asks
          on an Approve card.
          {canEdit && locked && ` ${LOCKED.repos}`}
        </p>
      </div>
      <Switch
        id={id}
        aria-describedby={hint}
        checked={always}
        disabled={!canEdit || locked || pending}
        onCheckedChange={(on) => void save(on)}
      />
    </div>
  );
}
