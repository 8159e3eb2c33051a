/*
 * Renders a search field that suggests completions for the word being typed and hands the trimmed
 * text to `onSearch` on Enter. The text is kept here; the parent's `query` only seeds it and tells
 * whether results are open. Each change cuts out the last word, asks for suggestions for it and
 * passes both on to the menu hook, which gets to handle keys before the field does. Picking a
 * suggestion only rewrites the text, so searching remains a step of its own.
 */
import { AtSign, Calendar, Hash, type LucideIcon, Paperclip, Search, User, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { focusFirstResult } from '#storybook/src/components/app/finding/search-results-panel.tsx';
import {
  Command,
  CommandGroup,
  CommandItem,
  CommandList,
} from '#storybook/src/components/ui/command.tsx';
import { FLOAT } from '#storybook/src/components/ui/popup-look.ts';
import { type CommandMenu, useCommandMenu } from '#storybook/src/hooks/use-command-menu.ts';
import { useSearchKey } from '#storybook/src/hooks/use-search-key.ts';
import {
  complete,
  lastWord,
  SEARCH_OPTIONS,
  type SearchSuggestion,
  suggest,
} from '#storybook/src/lib/suggest-search.ts';
import { useShortcutHint } from '#weftkit/bindings/shortcuts.ts';
import { findLayer } from '#weftkit/core/foundation/popups/layers/layers.ts';

/**
 * Applied twice: `maxLength` limits what is typed but not what code sets, so a completed text is
 * cut to this length as well.
 */
const MAX_QUERY = 200;

const EXAMPLE =
  'from:name in:channel has:file has:image has:link mentions:name before:2026-10-28 after:yesterday during:today';

/**
 * Keyed by the value of a suggestion, colon included. Values without an entry here are listed
 * without an icon.
 */
const ICONS: Readonly<Record<string, LucideIcon>> = {
  'from:': User,
  'mentions:': AtSign,
  'has:': Paperclip,
  'in:': Hash,
  'before:': Calendar,
  'after:': Calendar,
  'during:': Calendar,
};

type SearchBoxProps = {
  /** What was searched for, while the results show. Once they are closed, the field is empty again. */
  query: string | undefined;
  onSearch: (query: string) => void;
  people?: readonly string[];
  channels?: readonly string[];
};

const NO_NAMES: readonly string[] = [];

/** The field over the messages of a place. It suggests filters while somebody types. */
export function SearchBox({
  query,
  onSearch,
  people = NO_NAMES,
  channels = NO_NAMES,
}: SearchBoxProps) {
  const field = useRef<HTMLInputElement>(null);
  /** Where the person was before, and goes on after Escape. */
  const before = useRef<Element>(null);
  // Only undefined means closed; an empty query would still count as open.
  const open = query !== undefined;
  const [text, setText] = useState(query ?? '');
  const [focused, setFocused] = useState(false);
  const [wasOpen, setWasOpen] = useState(open);
  // Setting state during rendering makes React render again before anything is painted, so the old
  // text doesn't flash up. `wasOpen` has to change in the same step, or the condition would stay
  // true and rendering would loop. A query that changes while the results stay open is not copied
  // into the field.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (!open) setText('');
  }
  useSearchKey(field);

  const word = lastWord(text);
  const { heading, items } = suggest(text, word, { people, channels });
  // Losing the focus hides the list, even when there are suggestions left.
  const suggesting = focused && items.length > 0;
  const menu = useCommandMenu(suggesting, word);
  const hint = useShortcutHint('mod+f');

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press beside the text leads to the field
    <div
      onMouseDown={(press) => {
        // The field keeps the focus while somebody picks from the list.
        if (press.target !== field.current) press.preventDefault();
        // The icon and the padding can't take the focus themselves, so a press on them is led to
        // the field.
        field.current?.focus();
      }}
      // Where there is little room, the name of the place beside it comes first.
      className="relative ms-1.5 flex h-8 w-42 shrink-0 select-none items-center gap-2 rounded-md bg-well pe-2.5 text-muted-foreground text-note transition-colors focus-within:ring-2 focus-within:ring-ring hover:bg-accent max-sm:w-28 max-sm:not-focus-within:min-w-9 max-sm:not-focus-within:shrink-99 max-sm:not-focus-within:overflow-clip"
    >
      {/* It lies over the field, which is all there is to press where there is no room for more. */}
      <Search className="pointer-events-none absolute start-2.5" />
      <input
        ref={field}
        {...menu.field}
        aria-label="Search messages"
        aria-keyshortcuts={hint.ariaKeyshortcuts}
        title={EXAMPLE}
        placeholder="Search"
        autoComplete="off"
        spellCheck={false}
        dir="auto"
        maxLength={MAX_QUERY}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onFocus={({ relatedTarget, currentTarget }) => {
          setFocused(true);
          // Focus that comes from inside the box, as from the clear button, is no place to return
          // to, and a null `relatedTarget` leaves the earlier place as it was. For an element in a
          // layer, the layer's return target is kept instead, if it has one.
          if (relatedTarget && !currentTarget.parentElement?.contains(relatedTarget)) {
            // A menu closes now.
            before.current = findLayer(relatedTarget)?.returnTarget() ?? relatedTarget;
          }
        }}
        onBlur={() => setFocused(false)}
        onKeyDown={(press) => {
          // During composition these keys belong to the input method: Enter may confirm characters
          // there and must not start a search.
          if (press.nativeEvent.isComposing) return;
          const { key } = press;
          // The menu is asked first, except about Tab, which goes on moving the focus. A key it
          // handles reaches none of the branches below, so Enter searches only when the menu has
          // no use for it.
          if (key !== 'Tab' && menu.key(key)) press.preventDefault();
          else if (key === 'Enter' && text.trim()) onSearch(text.trim());
          else if (key === 'ArrowDown' && open) {
            // Keeps the arrow from also moving the caret or scrolling while the focus goes to the
            // results.
            press.preventDefault();
            focusFirstResult();
          } else if (key === 'Escape') {
            press.preventDefault();
            setText('');
            // Leaves the field even when there is no earlier place to focus. Results that are open
            // stay so, since the parent isn't told.
            field.current?.blur();
            if (before.current instanceof HTMLElement) before.current.focus();
          }
        }}
        className="h-full w-0 min-w-0 flex-1 bg-transparent ps-8.5 text-foreground outline-hidden placeholder:text-muted-foreground rtl:ps-0 rtl:pe-8.5"
      />
      {text && (
        <button
          type="button"
          aria-label="Clear search"
          title="Clear search"
          onClick={() => {
            setText('');
            // The button disappears along with the text, and the focus would be lost with it if it
            // had been pressed by key.
            field.current?.focus();
          }}
          className="grid size-5 place-items-center rounded-xs hover:text-foreground"
        >
          <X className="size-3.5" />
        </button>
      )}
      {!text && !focused && (
        <span aria-hidden="true" className="text-caption max-sm:hidden">
          {hint.text}
        </span>
      )}
      {suggesting && (
        <div className={`absolute end-0 top-full z-20 mt-1 w-72 max-w-[calc(100vw-2rem)] ${FLOAT}`}>
          <SearchOptions
            heading={heading}
            items={items}
            menu={menu.menu}
            onPick={(value) => setText(complete(text, word, value).slice(0, MAX_QUERY))}
          />
        </div>
      )}
    </div>
  );
}

/**
 * Without `heading` and `items`, the general search options are listed under their own heading.
 */
type SearchOptionsProps = {
  heading?: string;
  items?: readonly SearchSuggestion[];
  menu: CommandMenu;
  onPick: (value: string) => void;
};

/**
 * The items are already chosen, so the command list doesn't filter them again. The highlight
 * counts only while its item is still listed; otherwise the first item has it, as when typing has
 * removed the highlighted one. An empty list gives null.
 */
export const SearchOptions = ({
  heading = 'Search options',
  items = SEARCH_OPTIONS,
  menu: { ref, id, highlight, onHighlight },
  onPick,
}: SearchOptionsProps) => (
  <Command
    filter={false}
    value={items.find(({ value }) => value === highlight)?.value ?? items[0]?.value ?? null}
    onValueChange={(value) => value !== null && onHighlight(value)}
  >
    <CommandList ref={ref} id={id} aria-label={heading}>
      <CommandGroup heading={heading}>
        {items.map(({ value, label, hint }) => {
          // May be undefined in spite of the record's type, hence the check before it is drawn.
          const Icon = ICONS[value];
          return (
            <CommandItem
              key={value}
              value={value}
              data-value={value}
              onSelect={() => onPick(value)}
            >
              {Icon && <Icon className="text-muted-foreground" />}
              <span dir="auto" className="truncate">
                {label}
              </span>
              {hint && <span className="text-caption text-muted-foreground">{hint}</span>}
            </CommandItem>
          );
        })}
      </CommandGroup>
    </CommandList>
  </Command>
);
