/** All emoji, the server's own first. */
import {
  type KeyboardEvent,
  useCallback,
  useId,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { cellId, EmojiGrid } from '#storybook/src/components/app/emoji/emoji-grid.tsx';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { useEmojiData } from '#storybook/src/hooks/use-emoji-data.ts';
import { useRecentEmoji } from '#storybook/src/hooks/use-recent-emoji.ts';
import { SKIN_TONES, type SkinTone } from '#storybook/src/lib/emoji/emoji-data.ts';
import {
  type Cell,
  COLUMNS,
  cellBeside,
  type EmojiSection,
  FIRST_CELL,
  HEADING_PX,
  layOutEmoji,
  ROW_PX,
} from '#storybook/src/lib/emoji/emoji-rows.ts';
import {
  rememberEmoji,
  setSkinTone,
  skinTone,
  watchEmojiStorage,
} from '#storybook/src/lib/emoji/emoji-storage.ts';
import { customHits, inTone, searchEmoji } from '#storybook/src/lib/emoji/search-emoji.ts';
import { useServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

/**
 * `quick` fills the section of recent emoji; without it that section is empty.
 */
type EmojiPickerProps = { readonly quick: boolean; readonly onPick: (emoji: string) => void };

/**
 * The focus stays in the search field throughout. Arrow keys and the pointer only move `active`,
 * which the field passes on to screen readers through `aria-activedescendant`. Query and tone
 * decide the sections, the sections the layout, and the layout what the grid can draw.
 */
export function EmojiPicker({ quick, onPick }: EmojiPickerProps) {
  const [query, setQuery] = useState('');
  // A place in `rows`, not an emoji, so it may point at nothing once the rows change.
  const [active, setActive] = useState<Cell>();
  const [scrolled, setScrolled] = useState(0);
  const list = useRef<HTMLDivElement>(null);
  const gridId = useId();
  const tone = useSyncExternalStore(watchEmojiStorage, skinTone);
  // Trimmed, so a space at the end of the query doesn't make for another search.
  const sections = useSections(query.trim(), quick, tone);
  const layout = useMemo(() => layOutEmoji(sections ?? []), [sections]);
  const { rows } = layout;
  // Undefined if no such cell exists. A search without hits still sets `FIRST_CELL`, and then
  // Enter picks nothing and the field names no active cell.
  const activeEmoji = active && rows[active.row]?.emoji[active.column]?.emoji;

  // Remains the same function while `onPick` does. The grid's rows are memoized and get it as a
  // prop, so a new one each time would redraw them all whenever `active` moves.
  const pick = useCallback(
    (emoji: string) => {
      rememberEmoji(emoji);
      onPick(emoji);
    },
    [onPick],
  );
  const search = (text: string) => {
    setQuery(text);
    // Enter takes the closest.
    setActive(text.trim() ? FIRST_CELL : undefined);
    // New results start at the top, where the closest match is.
    list.current?.scrollTo(0, 0);
    // The list tells only after the next picture, which would be blank.
    setScrolled(0);
  };
  // Keys other than Enter and the arrows are left to the field. While there are rows the arrows
  // belong to the grid, left and right too, so they don't move the text cursor.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && activeEmoji) {
      event.preventDefault();
      pick(activeEmoji);
    }
    if (!event.key.startsWith('Arrow') || rows.length === 0) return;
    event.preventDefault();
    // The first arrow key only enters the grid, whichever it is. Left and right depend on the
    // writing direction, which is read from the list itself.
    const next = active ? cellBeside(rows, active, event.key, isRTL(list.current)) : FIRST_CELL;
    setActive(next);
    if (list.current) reveal(list.current, rows[next.row]?.top ?? 0);
  };

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="flex items-center gap-1 p-2.5 pb-1.5">
        <SearchField
          autoFocus
          label="Search emoji"
          value={query}
          onValueChange={search}
          onKeyDown={onKeyDown}
          role="combobox"
          aria-expanded="true"
          aria-haspopup="grid"
          aria-autocomplete="list"
          aria-controls={gridId}
          aria-activedescendant={active && activeEmoji && cellId(gridId, active)}
          className="flex-1"
        />
        <ToneButton tone={tone} />
      </div>
      {!sections && <Spinner className="m-auto text-muted-foreground" />}
      <p role="status" className="text-center text-muted-foreground not-empty:m-auto">
        {sections && rows.length === 0 && 'No emoji found'}
      </p>
      {rows.length > 0 && (
        <EmojiGrid
          ref={list}
          id={gridId}
          layout={layout}
          active={active}
          scrolled={scrolled}
          onScroll={setScrolled}
          onPoint={setActive}
          onPick={pick}
        />
      )}
    </div>
  );
}

/** What the list shows; nothing before the emoji have been loaded. */
function useSections(query: string, quick: boolean, tone: SkinTone) {
  const own = useServerEmoji();
  const recent = useRecentEmoji(COLUMNS);
  const data = useEmojiData();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the emoji come in the stored tone.
  return useMemo((): EmojiSection[] | undefined => {
    if (!data) return;
    // Searching replaces all sections by a single one without a heading, the server's own hits
    // first. The number of all emoji serves as the limit, so no hit is cut off.
    if (query) {
      return [{ emoji: [...customHits(own, query), ...searchEmoji(query, data.emojis.length)] }];
    }
    return [
      { label: 'From this server', emoji: customHits(own, '') },
      { label: 'Recent', emoji: quick ? recent.map((emoji) => ({ emoji, label: emoji })) : [] },
      ...data.categories.map(({ index, label }) => ({
        label,
        emoji: inTone(data.emojis.filter(({ category }) => category === index)),
      })),
    ];
  }, [data, own, query, quick, recent, tone]);
}

/** Scrolls only as far as the row at `top` needs it, whose heading stays above it. */
function reveal(list: HTMLElement, top: number) {
  // Say rows were 40 pixels high, headings 30 and the view 300. A row at 500 is then fully in view
  // from 240 (500 + 40 - 300) to 470 (500 - 30). A list scrolled to 0 moves to 240, one at 600
  // moves to 470, and one at 350 stays.
  const highest = top + ROW_PX - list.clientHeight;
  const lowest = top - HEADING_PX;
  list.scrollTop = Math.min(Math.max(list.scrollTop, highest), lowest);
}

const TONES: readonly SkinTone[] = ['none', ...SKIN_TONES];
/**
 * In the order of `TONES`, as the same index is used for both.
 */
const HANDS = ['✋', '✋🏻', '✋🏼', '✋🏽', '✋🏾', '✋🏿'];

function ToneButton({ tone }: { tone: SkinTone }) {
  // Each press takes the next tone, and the remainder leads from the last back to "none".
  const index = TONES.indexOf(tone);
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={`Skin tone: ${tone === 'none' ? 'default' : tone}`}
      title="Skin tone"
      onClick={() => setSkinTone(TONES[(index + 1) % TONES.length] ?? 'none')}
      className="text-subject"
    >
      {HANDS[index]}
    </Button>
  );
}
