/*
 * Shows what one chat line holds: a bot's reply, the edit box or the text, then its poll,
 * forwarded quote, files and embeds. A reply takes the place of both box and text; editing hides
 * the rest except the files. LineEdit lives only while its line is being edited: words go from the
 * box through save and textOf to act.edit, and close ends the editing through act.startEdit.
 */
import { useEffect, useRef, useState } from 'react';
import { MAX_TEXT } from '#common/limits.ts';
import { BotBody } from '#src/bots/bot-body.tsx';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { editableText } from '#src/chat/view/editable-text.ts';
import { LineText } from '#src/chat/view/mention-pattern.tsx';
import { closePoll, vote } from '#src/chat/view/polls.ts';
import { attempt, NOT_THROUGH, sayError } from '#src/lib/backend/failures.ts';
import { EditBox } from '#storybook/src/components/app/message/edit-box.tsx';
import { Files } from '#storybook/src/components/app/message/files.tsx';
import { LinkEmbed } from '#storybook/src/components/app/message/link-embed.tsx';
import { ForwardedQuote } from '#storybook/src/components/app/message/quotes.tsx';
import { Poll } from '#storybook/src/components/app/poll/poll.tsx';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';

type MessageBodyProps = {
  line: ChatLine;
  act: ViewActions;
  editing: boolean;
  embedsArrived: boolean;
  undoable: boolean;
  retryable: boolean;
  waiting: string | undefined;
};

/** All that a message says, without what hangs on it. */
export function MessageBody(props: MessageBodyProps) {
  const { line, act, editing, embedsArrived } = props;
  const { id, text, edited, files, poll, forwarded, embeds, mine, outgoing, reply } = line;
  return (
    <>
      {reply && <Reply {...props} reply={reply} />}
      {!reply && editing && <LineEdit line={line} act={act} />}
      {!reply && !editing && text && <LineText text={text} edited={edited} />}
      {!editing && poll && (
        <Poll
          poll={poll}
          onVote={outgoing ? undefined : (answer) => vote(id, answer)}
          onClose={mine && !outgoing && !reply ? () => closePoll(id) : undefined}
        />
      )}
      {!editing && forwarded && (
        <ForwardedQuote forwarded={forwarded}>
          {forwarded.text && <LineText text={forwarded.text} />}
        </ForwardedQuote>
      )}
      {files && <Files files={files} />}
      {!editing &&
        embeds.map((embed) => (
          <LinkEmbed
            key={embed.url}
            embed={embed}
            arrived={embedsArrived}
            onRemove={mine ? () => void attempt(act.removeEmbeds(id)) : undefined}
          />
        ))}
    </>
  );
}

function Reply({
  line,
  act,
  reply,
  undoable,
  retryable,
  waiting,
}: MessageBodyProps & { reply: NonNullable<ChatLine['reply']> }) {
  const { id, author, overPlan } = line;
  // A const stays narrowed inside the onRetry callback below; act.retry, read there, could be
  // undefined again to the type checker.
  const { retry } = act;
  return (
    <BotBody
      messageId={id}
      reply={reply}
      overPlan={overPlan}
      bot={author.name}
      waiting={waiting}
      mayPreview={act.mayPreview}
      onSay={act.say}
      onChange={act.focusComposer}
      onDecide={(key, approve) => attempt(act.decide(id, key, approve), NOT_THROUGH)}
      onUndo={undoable ? () => attempt(act.undo(id), NOT_THROUGH) : undefined}
      onRetry={retryable && retry ? () => attempt(retry(id), NOT_THROUGH) : undefined}
    />
  );
}

/** Saves what its author changed. While that fails, nothing of it is lost. */
function LineEdit({ line, act }: { line: ChatLine; act: ViewActions }) {
  const [saving, setSaving] = useState(false);
  // Set at once, where saving is only seen after the next render. A second onDone in between would
  // otherwise send the edit twice.
  const running = useRef(false);
  const box = useRef<HTMLFieldSetElement>(null);
  useEffect(() => {
    if (!saving) return;
    // A disabled field loses the focus. After a failure the person goes on there.
    return () => {
      // Runs once saving is false and the field is enabled again, so it can take the focus. After
      // a close the box is gone, its ref is null and nothing is focused.
      if (focusIsLost()) box.current?.querySelector('textarea')?.focus();
    };
  }, [saving]);
  const { id, files } = line;
  // Made once, when the box opens: textOf compares with the words that were put in the box, even
  // if line.text changes meanwhile.
  const [{ words, textOf }] = useState(() => editableText(line.text));
  // Fixed when the box opens, so what keepWords is given later changes neither the starting text
  // nor takesFocus.
  const [begun] = useState(act.editedWords);

  const close = () => {
    act.startEdit(undefined);
    act.focusComposer();
  };
  // Closes only once the edit went through or there is nothing to send. A failure skips close, so
  // the box stays open with what was typed.
  const save = async (next: string | null) => {
    if (running.current) return;
    // Emptying a message without files is taken as a wish to delete it, and nothing is saved here.
    if (next === '' && !files) {
      close();
      // Whoever says no is back in the composer.
      setTimeout(() => act.askDelete(line, false));
      return;
    }
    // A null from the box, or from textOf for unchanged words, ends in a plain close without a
    // request.
    const text = next && textOf(next);
    if (!text) return close();
    running.current = true;
    setSaving(true);
    try {
      await act.edit(id, text);
      // Another line may be open for editing by now.
      if (box.current) close();
    } catch (error) {
      toast.error(sayError(error, "Couldn't save your edit."));
    } finally {
      // Freed after a failure too, or the guard at the top would refuse each further try.
      running.current = false;
      setSaving(false);
    }
  };
  return (
    <fieldset
      ref={box}
      disabled={saving}
      aria-busy={saving}
      className="w-full min-w-0 max-w-measure"
    >
      <EditBox
        text={begun ?? words}
        // Whoever comes back to it may want to write something else.
        takesFocus={begun === undefined}
        maxLength={MAX_TEXT}
        onChange={act.keepWords}
        onDone={(next) => void save(next)}
      />
    </fieldset>
  );
}
