/** All emoji, the server's own first. It comes on demand, so others import `EmojiPopover`. */
import {
  type EmojiDataResolver,
  type EmojiPickerListCategoryHeaderProps,
  type EmojiPickerListEmojiProps,
  type EmojiPickerListRowProps,
  EmojiPicker as Picker,
} from 'frimousse';
import { Search } from 'lucide-react';
import { useMemo, useSyncExternalStore } from 'react';
import { Emoji } from '#storybook/src/components/app/emoji/emoji.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { useRecentEmoji } from '#storybook/src/hooks/use-recent-emoji.ts';
import { loadEmojiData, SKIN_TONES, type SkinTone } from '#storybook/src/lib/emoji/emoji-data.ts';
import {
  rememberEmoji,
  setSkinTone,
  skinTone,
  watchEmojiStorage,
} from '#storybook/src/lib/emoji/emoji-storage.ts';
import { useServerEmoji } from '#storybook/src/lib/message-text/contexts.ts';
import type { CustomEmoji } from '#storybook/src/lib/message-text/custom-emoji.ts';

const COLUMNS = 9;

type EmojiPickerProps = { readonly quick: boolean; readonly onPick: (emoji: string) => void };

export default function EmojiPicker({ quick, onPick }: EmojiPickerProps) {
  const own = useServerEmoji();
  const resolve = useMemo(() => withOwn(own), [own]);
  const tone = useSyncExternalStore(watchEmojiStorage, skinTone);
  const pick = (emoji: string) => {
    rememberEmoji(emoji);
    onPick(emoji);
  };
  return (
    <Picker.Root
      // It reads its data once.
      key={own.map(({ name }) => name).join()}
      columns={COLUMNS}
      resolveEmojiData={resolve}
      skinTone={tone}
      onEmojiSelect={({ emoji }) => pick(emoji)}
      className="flex min-h-0 flex-1 flex-col"
    >
      <div className="flex items-center gap-1 p-2.5 pb-1.5">
        <div className="flex h-8 min-w-0 flex-1 items-center gap-2 rounded-md bg-well px-2.5 text-muted-foreground has-focus-visible:inset-ring-[1.5px] has-focus-visible:inset-ring-ring">
          <Search aria-hidden="true" />
          <Picker.Search
            autoFocus
            aria-label="Search emoji"
            placeholder="Search emoji"
            className="min-w-0 flex-1 text-foreground outline-hidden placeholder:text-muted-foreground [&::-webkit-search-cancel-button]:hidden"
          />
        </div>
        <ToneButton tone={tone} />
      </div>
      {quick && <Quick onPick={pick} />}
      <Picker.Viewport className="min-h-0 flex-1 outline-hidden">
        <Picker.Loading className="absolute inset-0 grid place-items-center text-muted-foreground">
          <Spinner />
        </Picker.Loading>
        <Picker.Empty className="absolute inset-0 grid place-items-center p-4 text-center text-muted-foreground">
          No emoji found
        </Picker.Empty>
        <Picker.List aria-label="Emoji" components={COMPONENTS} className="select-none pb-2" />
      </Picker.Viewport>
    </Picker.Root>
  );
}

const CELL =
  'grid size-8.5 shrink-0 place-items-center rounded-md text-heading leading-none outline-hidden';

function Quick({ onPick }: Pick<EmojiPickerProps, 'onPick'>) {
  return (
    <ul aria-label="Recent" className="flex px-2.5">
      {useRecentEmoji(COLUMNS).map((emoji) => (
        <li key={emoji}>
          <button
            type="button"
            aria-label={emoji}
            onClick={() => onPick(emoji)}
            className={`${CELL} hover:bg-accent-strong focus-visible:bg-accent-strong`}
          >
            {emoji}
          </button>
        </li>
      ))}
    </ul>
  );
}

const TONES: readonly SkinTone[] = ['none', ...SKIN_TONES];
const HANDS = ['✋', '✋🏻', '✋🏼', '✋🏽', '✋🏾', '✋🏿'];

function ToneButton({ tone }: { tone: SkinTone }) {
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

const SERVER = -1;

/** The data of the list. Nothing of it is asked for over a network. */
const withOwn =
  (own: readonly CustomEmoji[]): EmojiDataResolver =>
  async () => {
    const { emojis, categories } = await loadEmojiData();
    return {
      locale: 'en',
      emojis: [
        ...own.map(({ name }) => ({ ...PLAIN, emoji: `:${name}:`, label: name, category: SERVER })),
        ...emojis.map(({ tags, ...emoji }) => ({ ...PLAIN, ...emoji, tags: [...tags] })),
      ],
      categories: [
        { index: SERVER, label: 'From this server' },
        ...categories.map((category) => ({ ...category })),
      ],
      skinTones: {
        light: 'Light',
        'medium-light': 'Medium light',
        medium: 'Medium',
        'medium-dark': 'Medium dark',
        dark: 'Dark',
      },
    };
  };

const PLAIN = { version: 0, tags: [] as string[] };

/**
 * The list counts its rows and columns from 0, and screen readers from 1. It finds rows by their
 * numbers, so they have to stay; only the first can do without.
 */
const COMPONENTS = {
  CategoryHeader: ({ category, ...props }: EmojiPickerListCategoryHeaderProps) => (
    <div
      {...props}
      className="bg-popover px-3.5 pt-2 pb-1 font-medium text-caption text-muted-foreground"
    >
      {category.label}
    </div>
  ),
  Row: ({ 'aria-rowindex': row, ...props }: EmojiPickerListRowProps) => (
    <div {...props} {...(row && { 'aria-rowindex': row })} className="px-2.5" />
  ),
  Emoji: ({ emoji, style: _font, ...props }: EmojiPickerListEmojiProps) => {
    const column = { 'aria-colindex': (props['aria-colindex'] ?? 0) + 1 };
    return (
      <button
        type="button"
        {...props}
        {...column}
        className={`${CELL} data-active:bg-accent-strong`}
      >
        <Emoji emoji={emoji.emoji} />
      </button>
    );
  },
};
