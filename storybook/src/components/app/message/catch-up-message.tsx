/*
 * Draws a message from a fixed author in one of three states: a waiting line while `reading`, then
 * the bullets if there are some, else `children`. `reading` goes first, so bullets that are
 * already there stay hidden until it turns false. Nothing is kept here: presses on a source and on
 * the note go straight to the caller's callbacks.
 */
import { List } from 'lucide-react';
import type { ReactNode } from 'react';
import { Thinking } from '#storybook/src/components/app/bot-reply/status-lines.tsx';
import { ChatMessage } from '#storybook/src/components/app/message/message-layout.tsx';
import { OnlyYouNote } from '#storybook/src/components/app/message/notes.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

/**
 * The least a source needs: its handle is the button's words and its key, so it may come only once
 * in a bullet.
 */
type Source = { handle: string };

/**
 * Generic so that `onSource` gets back the caller's own object with all its fields, not just the
 * handle.
 */
type CatchUpMessageProps<Cited extends Source> = {
  /** The channel is still being read. */
  reading: boolean;
  /**
   * The text is the list key, so two bullets with the same words would clash.
   */
  bullets?: readonly { text: string; sources: readonly Cited[] }[];
  onSource: (source: Cited) => void;
  onDismiss?: () => void;
  /** The whole text, where there are no bullets. */
  children?: ReactNode;
};

const AUTHOR = { name: 'Catch up', bot: true, icon: <List /> } as const;

/** What the person has missed, told to them alone. */
export const CatchUpMessage = <Cited extends Source>({
  reading,
  bullets = [],
  onSource,
  onDismiss,
  children,
}: CatchUpMessageProps<Cited>) => (
  <div className="px-margin pt-4 pb-0.75 transition-[opacity,translate] duration-200 starting:opacity-0 motion-safe:starting:translate-y-1">
    <ChatMessage author={AUTHOR}>
      {reading && <Thinking label="Reading the channel" />}
      {!reading && !bullets.length && children}
      {!reading && bullets.length > 0 && (
        <ul className="list-disc ps-5 text-read marker:text-muted-foreground">
          {bullets.map(({ text, sources }) => (
            <li key={text} dir="auto" className="wrap-anywhere max-w-measure">
              {text}{' '}
              {sources.map((source) => (
                <Button
                  key={source.handle}
                  variant="link"
                  aria-label={`Open source ${source.handle}`}
                  onClick={() => onSource(source)}
                  className="me-1.5 h-auto rounded-xs px-0 text-caption"
                >
                  Source {source.handle}
                </Button>
              ))}
            </li>
          ))}
        </ul>
      )}
      <OnlyYouNote onDismiss={onDismiss} />
    </ChatMessage>
  </div>
);
