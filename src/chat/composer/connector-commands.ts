/** The commands by which the bots of a channel use their connectors. */
import type { ComposerInputProps } from '#src/chat/composer/input-props.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import type { ComposerSuggestion } from '#storybook/src/components/app/composer-editor/suggestion.ts';

type Commands = ReturnType<typeof useConnectorCommands>;

const NONE: never[] = [];

/** They are asked for only while somebody types a command. */
export const useConnectorCommands = (
  { channelId, isServer }: Pick<ComposerInputProps, 'channelId' | 'isServer'>,
  isTyped: boolean,
) => useQuery('connectors.commands', { channelId }, { enabled: isServer && isTyped }).data ?? NONE;

/** Those that begin like the typed word, slash included, or whose second half does. */
export function connectorsFor(word: string, commands: Commands): ComposerSuggestion[] {
  const typed = word.slice(1).toLowerCase();
  return commands
    .filter(({ command }) => {
      const [, name = ''] = command.split(':');
      return command.slice(1).startsWith(typed) || name.startsWith(typed);
    })
    .map(({ command, name, host, ready }) => ({
      key: command,
      label: command,
      hint: `${name} · ${host}${ready ? '' : ' · needs a sign-in'}`,
      insert: `${command} `,
    }));
}
