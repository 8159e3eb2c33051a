/** Where messages of a conversation are written. Typing there draws nothing of the conversation. */
import { Plus, Smile } from 'lucide-react';
import {
  type FormEvent,
  type KeyboardEvent,
  memo,
  type Ref,
  useEffect,
  useImperativeHandle,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import type { Unsent } from '#app/stores/unsent.ts';
import { botSessionFrom, lacksJob } from '#common/texts/bot-draft.ts';
import { isRunnable } from '#src/chat/composer/commands.ts';
import { ComposerInput } from '#src/chat/composer/composer-input.tsx';
import { MAX_BYTES } from '#src/chat/composer/create-uploads.ts';
import type { ComposerInputHandle } from '#src/chat/composer/input-props.ts';
import { uploads, useUploads } from '#src/chat/composer/uploads.ts';
import { useDraft } from '#src/chat/composer/use-draft.ts';
import { type SendingActions, useSending } from '#src/chat/composer/use-sending.ts';
import { getUnsent, saveUnsent } from '#src/drafts/drafts.ts';
import {
  Composer,
  ComposerButton,
  ComposerCount,
  ComposerRow,
  ComposerSend,
  ComposerSending,
} from '#storybook/src/components/app/composer/composer.tsx';
import {
  ComposerAttachment,
  ComposerAttachments,
} from '#storybook/src/components/app/composer/composer-attachments.tsx';
import { ComposerReplyBar } from '#storybook/src/components/app/composer/composer-bars.tsx';
import { EmojiPopover } from '#storybook/src/components/app/emoji/emoji-popover.tsx';
import { FileButton } from '#storybook/src/components/app/file-button.tsx';
import { isBegun, type NewPoll } from '#storybook/src/components/app/poll/poll-form.ts';
import { PollMaker } from '#storybook/src/components/app/poll/poll-maker.tsx';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { soonTime } from '#storybook/src/lib/format-time.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';

export type ComposerHandle = {
  focus: () => void;
  /** Sends a text as the person, whatever stands in the composer. */
  say: (text: string) => void;
  /** Adds to what is written. */
  add: (text: string) => void;
};

/** What the composer wants of the conversation around it. */
export type ComposerActions = SendingActions & {
  onCancelReply: () => void;
  onType: () => void;
  onEditLast: () => void;
  onStartPoll: (poll: NewPoll) => Promise<unknown>;
  /** The person may not write any more, and had the focus here. */
  onSilenced: () => void;
};

type ChannelComposerProps = {
  ref: Ref<ComposerHandle>;
  channelId: string;
  maxLength: number;
  /** The room is already sending something that isn't a plain message. */
  pending: boolean;
  /** Always the same object, with what holds now. */
  act: ComposerActions;
  placeholder: string;
  label: string;
  mentionables: readonly MemberLook[];
  /** Connectors bring commands of their own there. */
  isServer: boolean;
  /** Until when the person may not write. */
  timeout?: number | null | undefined;
  replyTo: Unsent['replyTo'];
  /** A catch-up is being read, which tells by itself that something goes on. */
  reading: boolean;
};

/** Drawn anew for what changes in it: bots may be writing in the log all the while. */
export const ChannelComposer = memo(function ChannelComposer(props: ChannelComposerProps) {
  const { ref, channelId, maxLength, timeout, replyTo, act } = props;
  const [draft, setDraft] = useDraft(channelId);
  const pending = useUploads(channelId);
  const [polling, setPolling] = useState(false);
  const [input, setInput] = useState<ComposerInputHandle | null>(null);
  const muted = useDeadline(timeout);
  const sending = useSending({ ...props, onPoll: () => setPolling(true) });
  useEffect(() => {
    if (muted && focusIsLost()) act.onSilenced();
  }, [muted, act]);

  useImperativeHandle(
    ref,
    () => ({
      focus: () => input?.focus(),
      say: (text) => void sending.say(text),
      add(text) {
        // Drawn later, it would stand behind the caret.
        flushSync(() => setDraft([draft.trimEnd(), text].filter(Boolean).join(' ')));
        input?.focus();
      },
    }),
    [input, sending, draft, setDraft],
  );

  const silence = timeout ? `You're timed out until ${soonTime(timeout)}` : '';
  const uploading = pending.some(({ state }) => state === 'uploading');
  const ready = pending.some(({ state }) => state === 'done');
  const written = draft.trim() !== '' && !lacksJob(draft);
  const canSend = !muted && !uploading && !sending.busy && (ready || written);

  const submit = () => {
    if (!muted) void sending.submit(draft, replyTo?.id);
  };
  const onSubmit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    submit();
    // The button that was pressed can't keep the focus: there is nothing more to send.
    if (event.currentTarget.contains(document.activeElement)) input?.focus();
  };
  /** Tells whether the choice was a command that is carried out at once. */
  const run = (insert: string, behind: string) => {
    if (!isRunnable(insert) && insert !== '/bot ') return false;
    const rest = behind.trimStart();
    // In place of the letters that it was found by: one that can't go out yet stays to be sent.
    setDraft(rest || insert);
    if (botSessionFrom(insert)) void sending.startBot(insert, rest);
    else void sending.send(insert, replyTo?.id, rest);
    return true;
  };
  /** What was pressed may be gone. Whoever went elsewhere stays there. */
  const writeOn = () => void setTimeout(() => focusIsLost() && input?.goOn());
  const thenWrite = (press: () => void) => () => {
    press();
    writeOn();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && replyTo) {
      // Else it would lead to the newest messages, too.
      event.stopPropagation();
      event.preventDefault();
      act.onCancelReply();
    } else if (event.key === 'ArrowUp' && !event.altKey && !draft) {
      // With Alt it leads to the channel above.
      event.preventDefault();
      act.onEditLast();
    }
  };
  return (
    <>
      <ComposerReplyBar
        name={replyTo?.name}
        onCancel={() => {
          act.onCancelReply();
          input?.focus();
        }}
      />
      <Composer attached={replyTo !== undefined} onSubmit={onSubmit}>
        {pending.length > 0 && (
          <ComposerAttachments>
            {pending.map(({ id, file, state, progress, preview, error }) => (
              <ComposerAttachment
                key={id}
                {...{ file, state, progress, preview, error }}
                onRetry={
                  file.size <= MAX_BYTES ? thenWrite(() => uploads.retry(channelId, id)) : undefined
                }
                onRemove={thenWrite(() => uploads.remove(channelId, new Set([id])))}
              />
            ))}
          </ComposerAttachments>
        )}
        <ComposerRow>
          <FileButton
            multiple
            variant="ghost"
            size="icon-lg"
            disabled={muted}
            label="Attach a file (up to 10 files, 25 MB each)"
            onFiles={(files) => {
              uploads.attach(channelId, files);
              // There, Enter would ask for files again.
              input?.focus();
            }}
            // Without the place of the polls behind it, the text keeps its edge.
            className={cn('[&_.lucide]:size-4.5', muted ? 'me-3' : 'me-2.5')}
          >
            <Plus />
          </FileButton>
          {!muted && (
            <PollMaker
              open={polling}
              onOpenChange={(open) => {
                setPolling(open);
                if (!open) setTimeout(() => input?.focus());
              }}
              begun={getUnsent(channelId).poll}
              onWrite={(poll) => saveUnsent(channelId, { poll: isBegun(poll) ? poll : undefined })}
              onStart={(poll) => act.onStartPoll(poll)}
            />
          )}
          <ComposerInput
            ref={setInput}
            text={draft}
            onTextChange={(text) => {
              setDraft(text);
              if (text) act.onType();
            }}
            onRun={run}
            onSubmit={() => submit()}
            onKeyDown={onKeyDown}
            onFiles={(files) => uploads.attach(channelId, files)}
            mentionables={props.mentionables}
            isServer={props.isServer}
            channelId={channelId}
            placeholder={muted ? silence : props.placeholder}
            label={props.label}
            disabled={muted}
            maxLength={maxLength}
          />
          {muted && draft && (
            <span className="shrink-0 self-center text-caption text-muted-foreground">
              {silence}
            </span>
          )}
          <ComposerCount length={draft.length} max={maxLength} />
          {sending.busy && !props.reading && <ComposerSending />}
          <EmojiPopover
            quick={false}
            returnFocus={false}
            onOpenChange={(open) => {
              if (!open) writeOn();
            }}
            onPick={(emoji) => input?.insert(emoji)}
            trigger={
              <ComposerButton label="Add an emoji" disabled={muted}>
                <Smile />
              </ComposerButton>
            }
          />
          <ComposerSend
            disabled={!canSend}
            aria-label={uploading ? 'Send (waiting for uploads)' : 'Send'}
          />
        </ComposerRow>
      </Composer>
    </>
  );
});
