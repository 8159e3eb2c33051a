/*
 * Lets a person write a poll in a popover and start it by button or Enter. One form object is the
 * source of everything: each edit in the fields makes a new one, which is kept here and reported
 * to the owner. From it a finished poll is derived on each render, and nothing can be started
 * while that is undefined. A successful start blanks the form and closes the popover; a failed one
 * leaves both alone.
 */
import { X } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { type KeyboardEvent, useRef, useState } from 'react';
import {
  BLANK_POLL,
  type NewPoll,
  POLL_ANSWERS,
  type PollForm,
  pollFrom,
  withoutRow,
  withRow,
} from '#storybook/src/components/app/poll/poll-form.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#storybook/src/components/ui/popover.tsx';
import { useRevealing } from '#storybook/src/components/ui/reveal.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { isComposing } from '#weftkit/core/foundation/kernel/events.ts';

type PollMakerProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What was begun before. */
  begun?: PollForm | undefined;
  /**
   * Told of each accepted edit, and of the blank form after a start. An owner that keeps the
   * latest can pass it back as `begun` at the next mount.
   */
  onWrite?: ((form: PollForm) => void) | undefined;
  /** Fails when no poll was started, which is told elsewhere. */
  onStart: (poll: NewPoll) => Promise<unknown>;
};

/** Opens above the composer. What is written there stays for the next time, until a poll was started. */
export function PollMaker({
  open,
  onOpenChange,
  begun = BLANK_POLL,
  onWrite,
  onStart,
}: PollMakerProps) {
  // `begun` is read at the first render only; a later change of that prop doesn't replace what is
  // being written.
  const [form, setForm] = useState(begun);
  const [busy, setBusy] = useState(false);
  // Undefined without a question or with fewer than two different answers: "Saturday" and
  // "saturday " count as one.
  const poll = pollFrom(form);
  // Changes go through here so that the form on screen and the copy the owner may keep don't drift
  // apart.
  const write = (next: PollForm) => {
    setForm(next);
    onWrite?.(next);
  };

  const start = async () => {
    // The disabled button isn't enough, as Enter in a text field comes here without it.
    if (!poll || busy) return;
    setBusy(true);
    try {
      await onStart(poll);
      // Must wait for the start to succeed: blanking earlier would lose the text on a failure. It
      // also goes to the owner, so the finished poll doesn't come back as a draft.
      write(BLANK_POLL);
      onOpenChange(false);
    } catch {
      // Whoever started it has told why; what was written stays.
    } finally {
      // Needed after a failure too, or the fields would go on ignoring edits and the button would
      // stay disabled.
      setBusy(false);
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // On a button or the switch, Enter keeps its usual meaning; otherwise pressing Enter on a
    // focused remove button would start the poll.
    const inText = event.target instanceof HTMLInputElement && event.target.type === 'text';
    // While text is being composed, as with Japanese input, Enter confirms the candidate and
    // mustn't start the poll.
    if (event.key !== 'Enter' || !inText || isComposing(event)) return;
    event.preventDefault();
    void start();
  };
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      <PopoverTrigger
        aria-hidden="true"
        tabIndex={-1}
        className="pointer-events-none w-0 self-stretch"
      />
      <PopoverContent
        side="top"
        align="start"
        role="group"
        aria-label="New poll"
        onKeyDown={onKeyDown}
        className="w-80 max-w-[calc(100vw-2rem)] gap-3 p-4"
      >
        <h2 className="font-semibold text-body">Start a poll</h2>
        {/* What is written while it starts would go with it. */}
        <Fields form={form} onChange={(next) => busy || write(next)} />
        <Button
          data-agent-confirm={`Asks everybody here as you: ${form.question}`}
          disabled={!poll || busy}
          onClick={start}
          className="w-full"
        >
          {busy ? 'Starting…' : 'Start poll'}
        </Button>
      </PopoverContent>
    </Popover>
  );
}

type FieldsProps = { form: PollForm; onChange: (form: PollForm) => void };

/**
 * Keeps no form state of its own: each control builds a whole new form from the one it was given
 * and passes it up. The rows are keyed by their lasting key and not by position, so the inputs
 * keep their text and focus when a row above them goes.
 */
function Fields({ form, onChange }: FieldsProps) {
  const { question, rows, multi } = form;
  // Leads to the answer inputs in their order on screen, for moving the focus when one is removed.
  const answers = useRef<HTMLFieldSetElement>(null);
  const revealing = useRevealing();
  // The inputs are looked up before React has rendered the change, so the positions still include
  // the removed row. Removing index 2 focuses input 1, the one before it. Removing index 0 also
  // focuses input 1, which then becomes the first. That one exists, because the remove buttons
  // appear only with more than two rows.
  const remove = (key: number, index: number) => {
    onChange(withoutRow(form, key));
    // The button goes with its row, and the focus would go with the button.
    answers.current?.querySelectorAll('input')[index ? index - 1 : 1]?.focus();
  };
  return (
    <>
      <Label className="grid grid-cols-1 w-full gap-1.5">
        Question
        <Input
          type="text"
          value={question}
          maxLength={300}
          placeholder="What should we watch?"
          onValueChange={(value) => onChange({ ...form, question: value })}
        />
      </Label>
      <fieldset ref={answers} className="-mb-1.5 grid grid-cols-1">
        <legend className="mb-1.5 font-medium">Answers</legend>
        <AnimatePresence initial={false}>
          {rows.map(({ key, text }, index) => (
            <motion.div key={key} {...revealing}>
              <div className="flex items-center gap-1 pb-1.5">
                <Input
                  type="text"
                  value={text}
                  maxLength={POLL_ANSWERS.length}
                  aria-label={`Answer ${index + 1}`}
                  placeholder={`Answer ${index + 1}`}
                  onValueChange={(value) => onChange(withRow(form, key, value))}
                />
                {rows.length > POLL_ANSWERS.least && (
                  <Button
                    variant="ghost"
                    size="icon-sm"
                    // Tab leads from answer to answer. One that is cleared doesn't count either.
                    tabIndex={-1}
                    aria-label={`Remove answer ${index + 1}`}
                    onClick={() => remove(key, index)}
                  >
                    <X />
                  </Button>
                )}
              </div>
            </motion.div>
          ))}
        </AnimatePresence>
      </fieldset>
      <Label className="flex w-full items-center justify-between gap-3">
        Let people pick more than one
        <Switch
          checked={multi}
          onCheckedChange={(checked) => onChange({ ...form, multi: checked })}
        />
      </Label>
    </>
  );
}
