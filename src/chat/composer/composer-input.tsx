/** The field of a composer: with names as chips, or as plain text for those who switched chips off. */
import { use, useEffect, useImperativeHandle, useMemo } from 'react';
import { useConnectorCommands } from '#src/chat/composer/connector-commands.ts';
import { type ComposerInputProps, takeFiles } from '#src/chat/composer/input-props.ts';
import { PlainInput } from '#src/chat/composer/plain-input.tsx';
import { composerTriggers } from '#src/chat/composer/triggers.ts';
import { syncFlag } from '#src/sync/sync-flags.ts';
import {
  ComposerEditor,
  useComposerController,
} from '#storybook/src/components/app/composer-editor/composer-editor.tsx';
import { References } from '#storybook/src/components/app/reference-chip/references-context.ts';
import { loadEmojiData } from '#storybook/src/lib/emoji/emoji-data.ts';
import { rememberEmoji } from '#storybook/src/lib/emoji/emoji-storage.ts';
import { useServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';

/**
 * Read once, when the module loads. Each render therefore takes the same branch below, and the
 * field is never swapped under somebody who is writing.
 */
const CHIPS = syncFlag('composer.references');

export const ComposerInput = (props: ComposerInputProps) =>
  CHIPS ? <ChipInput {...props} /> : <PlainInput {...props} />;

function ChipInput({
  ref,
  text,
  onTextChange,
  onRun,
  onSubmit,
  onKeyDown,
  onFiles,
  mentionables,
  placeholder,
  label,
  disabled,
  maxLength,
  ...place
}: ComposerInputProps) {
  const controller = useComposerController();
  const references = use(References);
  const emoji = useServerEmoji();
  // The rest of the props holds channelId and isServer, which the query needs. It is enabled by a
  // text that starts with a slash, and only in a server.
  const connectors = useConnectorCommands(place, text.startsWith('/'));
  // While no connector commands are there, connectors is one shared empty array, so it gives no
  // cause to build the triggers again with every letter.
  const triggers = useMemo(
    () => composerTriggers({ mentionables, emoji, references, connectors }),
    [mentionables, emoji, references, connectors],
  );
  // The effect depends on this and not on the text: going from nothing to "h" loads the emoji,
  // going from "h" to "hi" does not.
  const inUse = text !== '';
  useEffect(() => {
    if (!inUse) return;
    // Two letters behind a colon are to find some at once.
    loadEmojiData().catch(() => {
      // The next search tries again.
    });
  }, [inUse]);
  useImperativeHandle(
    ref,
    () => ({
      focus: () => controller.focus({ at: 'end' }),
      // Unlike focus, this names no place for the caret. The composer uses it when a popover or a
      // pressed button is gone.
      goOn: () => controller.focus(),
      insert(written) {
        controller.insert(written);
        controller.focus();
      },
    }),
    [controller],
  );
  return (
    <ComposerEditor
      controller={controller}
      text={text}
      onTextChange={onTextChange}
      triggers={triggers}
      onChoose={({ emoji: chosen, insert = '' }, end) => {
        if (chosen) rememberEmoji(chosen);
        // What stands behind the typed word goes along, so that a command doesn't swallow it. With
        // "/po tea" and an end of 3, onRun gets "/poll" and " tea", and "tea" stays as the draft.
        return onRun(insert, text.slice(end));
      }}
      onSubmit={onSubmit}
      onKeyDown={onKeyDown}
      onPaste={(event) => takeFiles(event, onFiles)}
      aria-label={label}
      aria-placeholder={placeholder}
      disabled={disabled}
      maxLength={maxLength}
    />
  );
}
