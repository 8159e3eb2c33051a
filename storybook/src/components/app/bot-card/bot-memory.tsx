/*
 * Renders a foldable list of notes, with a button to forget each one and another to forget them
 * all. CardDisclosure gets no onOpen here, so opening the fold loads nothing and a problem shows
 * without a retry button: the notes have to come from the parent unasked. A press on a button only
 * calls onForget, and the list shrinks once the parent passes new notes.
 */
import type { BotNote } from '#backend/records/bot.ts';
import { CardDisclosure } from '#storybook/src/components/app/bot-card/card-disclosure.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

/**
 * Leaving out onForget makes the list read-only: both kinds of button go, and the list itself
 * takes tabIndex 0, so that the keyboard can still reach and scroll it.
 */
type BotMemoryProps = {
  /**
   * Three notes give the label "What it remembers (3)", while undefined and an empty array both
   * leave the bare words.
   */
  readonly notes: readonly BotNote[] | undefined;
  readonly problem?: string | undefined;
  /** Forgets one of them, or all. */
  readonly onForget?: ((id?: string) => Promise<unknown>) | undefined;
};

/** What a bot remembers. */
export const BotMemory = ({ notes, problem, onForget }: BotMemoryProps) => (
  <CardDisclosure
    label={`What it remembers${notes?.length ? ` (${notes.length})` : ''}`}
    items={notes}
    problem={problem}
    empty="Nothing yet. It saves notes as it learns."
  >
    {(all) => (
      <>
        <ul
          aria-label="What it remembers"
          tabIndex={onForget ? undefined : 0}
          className="-mx-1 max-h-56 overflow-y-auto px-1"
        >
          {all.map(({ id, text }) => (
            <li key={id} className="flex items-start gap-1.5 py-0.75">
              <span
                dir="auto"
                // It may be from a private talk.
                data-agent-hidden=""
                className="wrap-anywhere min-w-0 flex-1 whitespace-pre-wrap"
              >
                {text}
              </span>
              {onForget && (
                <Button
                  variant="ghost"
                  size="xs"
                  data-agent-confirm="Forgets this for good"
                  onClick={() => onForget(id)}
                  className="-my-0.75 -me-1 text-muted-foreground"
                >
                  Forget
                </Button>
              )}
            </li>
          ))}
        </ul>
        {onForget && (
          <Button
            variant="ghost"
            size="xs"
            data-agent-confirm="Forgets everything it remembers"
            onClick={() => onForget()}
            className="-ms-2 mt-0.5 text-muted-foreground"
          >
            Forget everything
          </Button>
        )}
      </>
    )}
  </CardDisclosure>
);
