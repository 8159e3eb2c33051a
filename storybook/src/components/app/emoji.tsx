/*
 * Draws a name such as `:saw:` as the server's own picture, and any other emoji as text.
 */
import { useServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';
export function Emoji({ emoji }: { emoji: string }) {
  const own = useServerEmoji().find(({ name }) => emoji === `:${name}:`);
  return own ? (
    <img src={own.url} alt={emoji} title={emoji} className="inline size-[1.25em]" />
  ) : (
    emoji
  );
}
