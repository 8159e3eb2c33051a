import { Component, memo, type ReactNode, useMemo } from 'react';
import { renderTree } from '#common/texts/markdown/render.ts';
import type { MarkdownNode } from '#common/texts/markdown/tree.ts';
import { MARKDOWN_COMPONENTS } from '#storybook/src/components/app/message/message-elements.tsx';
import { typography } from '#storybook/src/components/ui/typography.ts';
import { useMediaQuery } from '#storybook/src/hooks/use-media-query.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { useServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';
import { createGrowingText } from '#storybook/src/lib/message-text/growing-text.ts';
import { messageTree } from '#storybook/src/lib/message-text/message-tree.ts';
import { onlyEmoji } from '#storybook/src/lib/message-text/only-emoji.ts';
import { withCaret } from '#storybook/src/lib/message-text/with-caret.ts';

type MessageTextProps = {
  text: string;
  edited?: boolean;
  /** A bot is still writing it. */
  caret?: boolean;
  /** Finds the names of the room's people. */
  mention?: RegExp | undefined;
};

/** A message's words as people read them. Reading them is most of a row's cost. */
export const MessageText = memo(function MessageText({
  text,
  edited = false,
  caret = false,
  mention,
}: MessageTextProps) {
  const emoji = useServerEmoji();
  const big = useMemo(() => onlyEmoji(text, emoji), [text, emoji]);
  const marked = useMediaQuery('(forced-colors: active)');
  const options = useMemo(() => ({ mention, emoji, big, marked }), [mention, emoji, big, marked]);
  const readGrowing = useMemo(() => createGrowingText(options), [options]);
  const blocks = useMemo(() => {
    if (!caret) return messageTree(text, options)?.children;
    const growing = readGrowing(text);
    return growing && withCaret(growing);
  }, [caret, readGrowing, text, options]);

  return (
    <div
      data-slot={big ? 'emoji' : undefined}
      className={cn('wrap-anywhere text-read', big && 'text-[3rem] leading-[1.2]')}
    >
      {/* What follows the last word stands on its line. */}
      <div className={cn('contents', typography, edited && '[&>p:last-child]:inline')}>
        <PlainOnError text={text}>
          {blocks?.map((node, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
            <Block key={index} node={node} place={`${index}`} />
          ))}
        </PlainOnError>
      </div>
      {edited && <span className="text-caption text-muted-foreground"> (edited)</span>}
    </div>
  );
});

/** Drawn anew only when it has changed itself. */
const Block = memo(({ node, place }: { node: MarkdownNode; place: string }) =>
  renderTree(node, MARKDOWN_COMPONENTS, place),
);

type PlainProps = { text: string; children?: ReactNode };
type PlainState = { text: string; failed: boolean };

/** Shows a text as it stands where it can't be read or drawn in any other way. */
class PlainOnError extends Component<PlainProps, PlainState> {
  override state: PlainState = { text: '', failed: false };
  static getDerivedStateFromError = () => ({ failed: true });
  /** Another text may well come out. */
  static getDerivedStateFromProps = ({ text }: PlainProps, state: PlainState) =>
    text === state.text ? null : { text, failed: false };

  override render() {
    const { text, children } = this.props;
    if (children && !this.state.failed) return children;
    return (
      <p dir="auto" className="whitespace-pre-wrap">
        {text}
      </p>
    );
  }
}
