import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { useServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';

/** An emoji beside text; one of the server's own is written ":name:". */
export function Emoji({ emoji }: { emoji: string }) {
  const own = useServerEmoji().find(({ name }) => emoji === `:${name}:`);
  if (!own) return <span data-slot="emoji">{emoji}</span>;
  return (
    <Picture
      src={own.url}
      alt={emoji}
      title={emoji}
      draggable={false}
      className="inline size-[1.25em] object-contain align-[-0.25em]"
    />
  );
}
