/** What shows each element of a message's text. */
import type { ComponentProps, ReactElement, ReactNode } from 'react';
import type { ElementMap } from '#common/texts/markdown/render.ts';
import { StreamingCaret } from '#storybook/src/components/app/bot-reply/streaming-caret.tsx';
import { CodeBlock } from '#storybook/src/components/app/message/code-block.tsx';
import { Mention } from '#storybook/src/components/app/message/mention.tsx';
import { MessageLink } from '#storybook/src/components/app/message/message-link.tsx';
import { Spoiler } from '#storybook/src/components/app/message/spoiler.tsx';

const LANGUAGE = 'language-';

type SpanProps = ComponentProps<'span'> & {
  'data-spoiler'?: string;
  'data-mention'?: string;
  place: string;
};

function Span({ place, ...props }: SpanProps) {
  const { 'data-spoiler': spoiler, 'data-mention': mention, children } = props;
  if (spoiler !== undefined) return <Spoiler place={place}>{children}</Spoiler>;
  if (mention !== undefined) return <Mention name={mention}>{children}</Mention>;
  return <span {...props} />;
}

type Code = ReactElement<{ className?: string }> | undefined;

function Pre({ children }: { children?: ReactNode }) {
  const [code] = [children].flat() as Code[];
  const marked = code?.props.className?.split(' ').find((name) => name.startsWith(LANGUAGE));
  return <CodeBlock language={marked?.slice(LANGUAGE.length)}>{children}</CodeBlock>;
}

const Table = ({ children }: { children?: ReactNode }) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: a wide table is read by scrolling
  <div tabIndex={0} className="max-w-full overflow-x-auto">
    <table dir="auto" className="wrap-break-word border-collapse text-body">
      {children}
    </table>
  </div>
);

type Tag = 'p' | 'li' | 'blockquote' | 'h1' | 'h2' | 'h3' | 'h4' | 'h5' | 'h6';

/**
 * Each takes the direction of its own words: people of one room write in several scripts.
 *
 * What begins a quote or an item leaves that to the whole, which the browser would otherwise take for
 * one without words.
 */
const directed = (Name: Tag) => {
  const begins = Name === 'li' ? /\.0\.0$/ : /\.0$/;
  const Directed = ({ place, ...props }: { place: string }) => (
    <Name dir={begins.test(place) ? undefined : 'auto'} {...props} />
  );
  return Directed;
};

export const MARKDOWN_COMPONENTS: ElementMap = {
  ...Object.fromEntries(
    (['p', 'li', 'blockquote', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const).map((tag) => [
      tag,
      directed(tag),
    ]),
  ),
  a: MessageLink,
  pre: Pre,
  span: Span,
  caret: StreamingCaret,
  table: Table,
  td: ({ place: _, ...props }: ComponentProps<'td'> & { place: string }) => (
    <td {...props} className="max-w-80" />
  ),
};
