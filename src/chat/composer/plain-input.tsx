/*
 * Draws a composer's field as a plain text area, with a menu of suggestions for names, emoji and
 * commands. The parent owns the text and this component the caret; from both, the word at the
 * caret is found anew with each drawing, and that word decides what the menu offers. Picks that
 * aren't run as commands, and inserts from outside, go through `write`, which hands the text up
 * and leaves a caret position for the next drawing. Keys are offered to the menu first, then to
 * submitting, then to the parent.
 */
import {
  type KeyboardEvent,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { MAX_TEXT } from '#common/limits.ts';
import { commandsFor } from '#src/chat/composer/commands.ts';
import { connectorsFor, useConnectorCommands } from '#src/chat/composer/connector-commands.ts';
import { type ComposerInputProps, takeFiles } from '#src/chat/composer/input-props.ts';
import { emojiFor, people } from '#src/chat/composer/triggers.ts';
import { completeWord, wordAtCaret } from '#src/chat/composer/word-at-caret.ts';
import { ComposerField } from '#storybook/src/components/app/composer/composer.tsx';
import type { ComposerSuggestion } from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { SuggestionMenu } from '#storybook/src/components/app/suggestion-menu.tsx';
import { useCommandMenu } from '#storybook/src/hooks/use-command-menu.ts';
import { useEmojiSearch } from '#storybook/src/hooks/use-emoji-search.ts';
import { rememberEmoji } from '#storybook/src/lib/emoji/emoji-storage.ts';
import { useServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { isComposing } from '#weftkit/core/foundation/kernel/events.ts';

const TITLES = { mention: 'Members', emoji: 'Emoji matching', command: 'Commands' };

/** Writes names as their words. */
export function PlainInput(props: ComposerInputProps) {
  const { ref, text, onTextChange, onRun, onSubmit, onKeyDown, onFiles, label, ...others } = props;
  const field = useRef<HTMLTextAreaElement>(null);
  const [caret, setCaret] = useState(text.length);
  /** Where the caret goes once the new text is there. */
  const wanted = useRef<number | undefined>(undefined);
  // The word whose menu was closed, by Escape or by a pick. The menu stays away while the caret's
  // word equals it, and comes back once the word differs.
  const [closedFor, setClosedFor] = useState<string>();
  const word = wordAtCaret(text, caret);
  // Whoever begins the same word once more is helped again.
  if (!word && closedFor !== undefined) setClosedFor(undefined);
  const found = useSuggestions(word, props);
  const items = word && word.word !== closedFor ? found : [];
  const menu = useCommandMenu(items.length > 0, word?.word);

  // Setting the value from code can move the caret to the end. This runs after each drawing,
  // before it is painted, and does nothing unless `write` has left a position.
  useLayoutEffect(() => {
    if (wanted.current === undefined) return;
    field.current?.setSelectionRange(wanted.current, wanted.current);
    wanted.current = undefined;
  });
  const write = (next: { text: string; caret: number }) => {
    // A text area's own limit holds for typing, not for a value set from code, so it is checked
    // here. What is too long is refused whole, and text and caret stay.
    if (next.text.length > MAX_TEXT) {
      toast.error(`Messages are up to ${MAX_TEXT} characters`);
      return;
    }
    wanted.current = next.caret;
    onTextChange(next.text);
    setCaret(next.caret);
    field.current?.focus();
  };
  // The handle below is made once and would otherwise keep the text and `write` of the first
  // drawing, putting old words back on an insert.
  const newest = useRef({ text, write });
  useEffect(() => {
    newest.current = { text, write };
  });
  // Always the same one: its owner is drawn anew for another.
  useImperativeHandle(
    ref,
    () => ({
      focus: () => field.current?.focus(),
      goOn: () => field.current?.focus(),
      insert(written) {
        const { text, write } = newest.current;
        // A selection is replaced. Without a field, the words go to the end. With `ab` and the
        // caret at 1, writing `X` gives `aXb` and the caret 2.
        const { selectionStart = text.length, selectionEnd = text.length } = field.current ?? {};
        const before = text.slice(0, selectionStart) + written;
        write({ text: before + text.slice(selectionEnd), caret: before.length });
      },
    }),
    [],
  );

  const pick = ({ insert = '', emoji }: ComposerSuggestion) => {
    if (!word) return;
    setClosedFor(insert.trimEnd());
    // Where the command was carried out, the parent has dealt with the text, and nothing may be
    // written over it.
    if (onRun(insert, text.slice(caret))) return;
    if (emoji) rememberEmoji(emoji);
    write(completeWord(text, caret, word, insert));
  };
  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // While an input method is composing, Enter and the arrows belong to it; Enter would otherwise
    // send half a word.
    if (isComposing(event)) return;
    const { key, shiftKey } = event;
    // A command that is typed out in full is submitted, not picked: `/poll` goes to `onSubmit`
    // although the menu still offers it.
    const runs = key === 'Enter' && items.some(({ insert }) => insert === text.trim());
    // The menu isn't even asked when Shift is held or a command runs. Shift with Enter thus falls
    // through to the parent and can still break the line.
    if (!shiftKey && !runs && (menu.key(key) || (key === 'Escape' && items.length > 0))) {
      if (key === 'Escape') setClosedFor(word?.word);
      event.preventDefault();
      event.stopPropagation();
    } else if (key === 'Enter' && !shiftKey) {
      event.preventDefault();
      onSubmit();
    } else onKeyDown(event);
  };
  return (
    <>
      <SuggestionMenu
        items={items}
        title={word ? TITLES[word.kind] : ''}
        word={word?.word}
        highlight={menu.menu.highlight}
        onHighlight={menu.menu.onHighlight}
        menu={menu.menu.ref}
        id={menu.menu.id}
        onPick={pick}
      />
      <ComposerField
        ref={field}
        {...menu.field}
        value={text}
        onValueChange={(next) => {
          setCaret(field.current?.selectionStart ?? next.length);
          onTextChange(next);
        }}
        onSelect={({ currentTarget }) => setCaret(currentTarget.selectionStart)}
        onKeyDown={press}
        onPaste={(event) => takeFiles(event, onFiles)}
        aria-label={label}
        placeholder={others.placeholder}
        disabled={others.disabled}
        maxLength={others.maxLength}
      />
    </>
  );
}

/**
 * The hooks have to run in the same order at each drawing, so they stand before the first return
 * and are given null or false when the word is of another kind.
 */
function useSuggestions(
  word: ReturnType<typeof wordAtCaret>,
  { channelId, isServer, mentionables }: ComposerInputProps,
): ComposerSuggestion[] {
  const own = useServerEmoji();
  const emojiQuery = word?.kind === 'emoji' ? word.query : null;
  // It loads the emoji that the search below looks through.
  useEmojiSearch(emojiQuery);
  const connectors = useConnectorCommands({ channelId, isServer }, word?.kind === 'command');
  if (!word) return [];
  if (word.kind === 'emoji') return emojiFor(word.query, own);
  // `people` gives members with an id a reference and no `insert`. This field holds nothing but
  // words, so the name is written out.
  if (word.kind === 'mention') {
    return people(word.query, mentionables).map((each) => ({
      ...each,
      insert: `@${each.label} `,
    }));
  }
  return [
    ...commandsFor(word.query).map(({ usage, ...command }) => ({
      ...command,
      key: usage,
      label: usage,
    })),
    ...connectorsFor(word.query, connectors),
  ];
}
