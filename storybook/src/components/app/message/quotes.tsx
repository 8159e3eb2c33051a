/** What stands above or in a message of another one. */
import { FileText, Forward } from 'lucide-react';
import type { ReactNode } from 'react';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';
import { useToday } from '#storybook/src/hooks/use-today.ts';
import { sameDay, shortDate, time } from '#storybook/src/lib/format-time.ts';
import type { ForwardedLine, RepliedLine } from '#storybook/src/lib/look/chat-line.ts';

/**
 * For a reply that is gone onJump isn't reachable: the button that calls it is drawn only beside
 * an author and text.
 */
type ReplyQuoteProps = { reply: RepliedLine; onJump: () => void };

/**
 * The whole quote is pressed through one empty button, laid over the author and the text by
 * absolute inset-0. The span around them has to stay relative, or the button would spread over the
 * row instead of the words.
 */
export function ReplyQuote({ reply, onJump }: ReplyQuoteProps) {
  // An empty snippet falls back to a hint, so that the line isn't blank: a reply with files but no
  // words reads "Click to see attachment", one with neither reads "…".
  const text = snippet(reply.text) || (reply.files ? 'Click to see attachment' : '…');
  return (
    <div
      data-slot="reply-quote"
      className="relative ms-[calc(var(--face)+var(--gap))] mb-0.75 flex h-5 max-w-160 items-center text-muted-foreground text-note before:absolute before:start-[calc(-1*var(--gap)-var(--face)/2-1px)] before:top-2.25 before:h-3.25 before:w-6.75 before:rounded-ss-md before:border-edge before:border-s-[1.5px] before:border-t-[1.5px]"
    >
      {reply.gone ? (
        <i>Original message was deleted</i>
      ) : (
        <span className="relative flex min-w-0 gap-1.5 transition-colors hover:text-foreground">
          <b dir="auto" className="max-w-60 shrink-0 truncate font-medium text-foreground">
            @{reply.author}
          </b>
          <span dir="auto" className="truncate">
            {text}
          </span>
          {/* Its name isn't the words that it lies on: they are read out beside it. */}
          <button
            type="button"
            aria-label={`Jump to ${reply.author}'s message`}
            onClick={onJump}
            className="absolute inset-0 rounded-xs"
          />
        </span>
      )}
    </div>
  );
}

/**
 * Children may be missing, as when only files were forwarded: the author, file names and time
 * still make a whole quote.
 */
type ForwardedQuoteProps = { forwarded: ForwardedLine; children?: ReactNode };

/** Its children are the forwarded words. */
export function ForwardedQuote({ forwarded, children }: ForwardedQuoteProps) {
  // An empty files list draws no file row, and without from the last line holds the time alone,
  // with no dot before it.
  const { author, at, from, files } = forwarded;
  // Comes from the hook and not from a date made here, so that the time below is judged by the
  // same day as the day dividers.
  const today = useToday();
  // One sent today shows its time; from any other day it shows the date, as a bare time would seem
  // to be today's.
  const when = sameDay(at, today) ? time(at) : shortDate(at);
  return (
    <div className="grid grid-cols-1 w-fit max-w-full gap-1 border-edge border-s-2 ps-3">
      <p className="flex items-center gap-1.5 text-caption text-muted-foreground italic">
        <Forward className="size-3.5" />
        <span className="truncate">
          Forwarded from{' '}
          <span dir="auto" className="not-italic">
            {author}
          </span>
        </span>
      </p>
      {children}
      {files.length > 0 && (
        <p className="flex items-center gap-1.5 text-muted-foreground text-note">
          <FileText className="size-3.5" />
          <span className="wrap-anywhere">{files.join(', ')}</span>
        </p>
      )}
      <p className="wrap-anywhere text-caption text-muted-foreground">
        {from && (
          <>
            <bdi>{from}</bdi> ·{' '}
          </>
        )}
        {when}
      </p>
    </div>
  );
}
