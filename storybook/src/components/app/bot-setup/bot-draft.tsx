/** The bot that is being made, beside the talk about it. */

import { ArrowRight } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { type ReactNode, useRef, useState } from 'react';
import { MAX_TEXT } from '#common/limits.ts';
import {
  type DraftChanges,
  type DraftField,
  type DraftFill,
  EMPTY,
  FIELDS,
  saveText,
} from '#storybook/src/components/app/bot-setup/draft-values.ts';
import { useFills } from '#storybook/src/components/app/bot-setup/use-fills.ts';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { exit, glide, snap } from '#storybook/src/lib/motion.ts';
import type { Agent } from '#weftkit/core/page/agent/agent-types.ts';

/**
 * Tone has no entry, so its input gets no limit.
 */
const MAX_LENGTH: Partial<Record<DraftField, number>> = {
  Name: 20,
  // All of it goes into one message.
  Job: MAX_TEXT - 1_000,
  Face: 40,
};

export type MadeBot = {
  name: string;
  /** Where it lives. */
  place?: string | undefined;
  /**
   * Without it no greeting button is shown, even for a finished bot.
   */
  onGreet?: (() => void) | undefined;
};

type BotDraftProps = {
  /** What operates the fields for Setup. */
  readonly screen: Agent;
  /** The same in Setup's name, which then stands at the pointer. */
  readonly act?: Agent['act'];
  /**
   * Each id is played once, so a new fill needs a new id; old ones may stay in the list.
   */
  readonly fills: readonly DraftFill[];
  /** The owner keeps them: closing the draft loses none. */
  readonly changes: DraftChanges;
  /**
   * Gets the whole merged set, not just the latest field, and an empty object after saving.
   */
  readonly onChanges: (changes: DraftChanges) => void;
  /** Sends a text as the person's own. */
  readonly onSay?: ((text: string) => void) | undefined;
  /** Setup is answering. */
  readonly busy?: boolean | undefined;
  readonly made?: MadeBot | undefined;
  readonly className?: string | undefined;
};

/**
 * Shows the four fields, which both the person and Setup write into. Either way the text arrives
 * through onValueChange, whose source tells the two apart. Values live here, while the person's
 * unsaved changes live with the owner; useFills asks about both before it writes.
 */
export function BotDraft(props: BotDraftProps) {
  const { screen, act = screen.act, fills, changes, onChanges, onSay } = props;
  const { busy = false, made, className } = props;
  // Read once, at mount: unsaved changes are laid over empty fields, and the fills then play
  // around them. Later changes to the prop don't rewrite the values.
  const [values, setValues] = useState(() => ({ ...EMPTY, ...changes }));
  // Filling runs across many renders and compares values between its awaits. The ref gives it the
  // current text, where state captured by a closure would be stale.
  const latest = useRef(values);
  const held = useRef(changes);
  // The owner has the last word on each render, so an emptied set after saving releases the fields
  // to Setup again.
  held.current = changes;
  const { attach, filling, canUndo, undo, forgetUndo } = useFills({
    screen,
    act,
    fills,
    // Compares with undefined because an empty string counts too: a field that the person cleared
    // stays cleared.
    isHeld: (field) => held.current[field] !== undefined,
    valueOf: (field) => latest.current[field],
  });
  const mine = Object.keys(changes).length > 0;
  const isEmpty = FIELDS.every((field) => !values[field]);

  // The ref is set before the state, so a filling step that reads the value right after writing
  // sees the new text.
  function change(field: DraftField, text: string, byPerson: boolean) {
    latest.current = { ...latest.current, [field]: text };
    setValues(latest.current);
    // What Setup adds to the person's words is theirs, too.
    if (byPerson || held.current[field] !== undefined) hold({ [field]: text });
  }
  // Merges into the ref at once, so two calls before the next render don't lose each other's
  // fields.
  function hold(fields: DraftChanges) {
    held.current = { ...held.current, ...fields };
    onChanges(held.current);
  }
  // Turns the undone fields into the person's own changes. If Job went from "Sing" to "Hum", undo
  // holds Job as "Sing": the Save button appears and later fills leave the field alone.
  async function takeBack() {
    const fields = await undo();
    // Must come after the awaited undo, since the restored texts reach the ref through change.
    // That call alone wouldn't hold them, because their source is the agent.
    const back = Object.fromEntries(fields.map((field) => [field, latest.current[field]]));
    hold(back);
  }
  // Sends every field, not only the changed ones. Emptying the changes hides the Save button, and
  // forgetting the undo hides the other one.
  function save() {
    onSay?.(saveText(values));
    onChanges({});
    forgetUndo();
  }

  return (
    <aside
      ref={attach}
      aria-label="Draft"
      data-slot="bot-draft"
      className={cn('flex min-h-0 flex-col gap-3.5 overflow-y-auto px-5 pt-3.5 pb-5', className)}
    >
      <header className="flex items-center gap-3 pb-1">
        <Face
          seed={values.Face || values.Name || 'draft'}
          filling={!!filling}
          celebrates={!!made && !filling}
        />
        <div className="min-w-0">
          <h2 dir="auto" className="truncate font-semibold text-read leading-5">
            {values.Name || made?.name || 'New bot'}
          </h2>
          <p role="status" className="text-caption text-muted-foreground">
            {statusOf({ filling, made, isEmpty })}
          </p>
        </div>
      </header>
      {FIELDS.map((field) => (
        <Field
          key={field}
          data-field={field}
          data-filling={filling === field || undefined}
          className="rounded-md *:last:outline-2 *:last:outline-transparent *:last:outline-offset-2 *:last:transition-[outline-color] *:last:duration-200 data-filling:*:last:outline-primary/40"
        >
          <FieldLabel className="text-note">{field}</FieldLabel>
          {field === 'Job' ? (
            <Textarea
              value={values[field]}
              maxLength={MAX_LENGTH[field]}
              onValueChange={(text, { source }) => change(field, text, source !== 'agent')}
              className="max-h-48 min-h-18"
            />
          ) : (
            <Input
              value={values[field]}
              maxLength={MAX_LENGTH[field]}
              onValueChange={(text, { source }) => change(field, text, source !== 'agent')}
            />
          )}
        </Field>
      ))}
      <div className="flex flex-wrap justify-end gap-2 empty:hidden">
        {canUndo && (
          <Button variant="ghost" size="sm" disabled={!!filling} onClick={takeBack}>
            Undo Setup's change
          </Button>
        )}
        {mine && !isEmpty && (
          <Button size="sm" disabled={busy || !!filling || !onSay} onClick={save}>
            Save changes
          </Button>
        )}
      </div>
      <Greeting made={made} show={!filling && !mine} />
    </aside>
  );
}

type StatusParts = { filling: string | undefined; made: MadeBot | undefined; isEmpty: boolean };

/**
 * The order decides: filling wins over a finished bot, and a finished bot over the state of the
 * fields. A made bot with the place "Games" reads "Ready in Games" even if the fields are empty.
 */
function statusOf({ filling, made, isEmpty }: StatusParts): string {
  if (filling) return 'Setup is filling this in';
  if (made) return made.place ? `Ready in ${made.place}` : 'Ready to help';
  return isEmpty ? 'Setup fills this in as you talk' : 'You can change any of it';
}

type FaceProps = { seed: string; filling: boolean; celebrates: boolean };

/**
 * The key changes when celebrating starts, which remounts the avatar so that its initial scale
 * applies and it springs from 0.6 to 1. A ring grows and fades around it at the same time.
 */
function Face({ seed, filling, celebrates }: FaceProps): ReactNode {
  // The hook has to stand first: behind a false celebrates it would be skipped, and React needs
  // the same hooks on each render.
  const moves = !useReducedMotion() && celebrates;
  return (
    <span className="relative grid shrink-0">
      <motion.span
        key={celebrates ? 'made' : 'draft'}
        initial={moves ? { scale: 0.6 } : false}
        animate={{ scale: 1 }}
        transition={{ ...snap, damping: 14 }}
        className="grid"
      >
        <BotAvatar seed={seed} mood={filling ? 'replying' : 'idle'} />
      </motion.span>
      {moves && (
        <motion.span
          initial={{ scale: 0.9, opacity: 0.7 }}
          animate={{ scale: 1.9, opacity: 0 }}
          transition={{ duration: 0.6, ease: [0.2, 0, 0, 1] }}
          className="pointer-events-none absolute inset-0 rounded-full border-2 border-primary"
        />
      )}
    </span>
  );
}

/**
 * Offered only while nothing is being filled and no change is unsaved. AnimatePresence stays
 * mounted around the condition so that the button can fade out; if it is there from the start, it
 * appears without moving.
 */
function Greeting({ made, show }: { made: MadeBot | undefined; show: boolean }) {
  const reduced = useReducedMotion();
  return (
    <AnimatePresence initial={false}>
      {made?.onGreet && show && (
        <motion.div
          key="greeting"
          initial={reduced ? false : { opacity: 0, y: 8 }}
          animate={{ opacity: 1, y: 0 }}
          exit={{ opacity: 0, transition: exit }}
          transition={{ ...glide, delay: 0.2 }}
          className="mt-auto grid grid-cols-1 gap-1.5 text-center"
        >
          <Button onClick={made.onGreet} className="w-full">
            <span className="truncate">Say hi to {made.name}</span>
            <ArrowRight className="size-3.5 rtl:rotate-180" />
          </Button>
          <p className="text-caption text-muted-foreground">You can still change it here first.</p>
        </motion.div>
      )}
    </AnimatePresence>
  );
}
