/**
 * The standard emoji. They come when somebody first looks for one: the start doesn't wait for them.
 */
import { ANY_EMOJI } from '#storybook/src/lib/message-text/only-emoji.ts';

type CompactEmoji = typeof import('emojibase-data/en/compact.json')['default'][number];
type Messages = typeof import('emojibase-data/en/messages.json')['default'];

export const SKIN_TONES = ['light', 'medium-light', 'medium', 'medium-dark', 'dark'] as const;

export type SkinTone = 'none' | (typeof SKIN_TONES)[number];

export type StandardEmoji = {
  readonly emoji: string;
  readonly label: string;
  readonly tags: readonly string[];
  readonly category: number;
  readonly skins?: Readonly<Record<(typeof SKIN_TONES)[number], string>>;
};

type EmojiData = {
  readonly emojis: readonly StandardEmoji[];
  readonly categories: readonly { readonly index: number; readonly label: string }[];
};

let loaded: EmojiData | undefined;
let loading: Promise<EmojiData> | undefined;

/** Nothing before they have been loaded. */
export const emojiData = () => loaded;

export function loadEmojiData(): Promise<EmojiData> {
  loading ??= load().catch((error: unknown) => {
    // The next one who asks tries again.
    loading = undefined;
    throw error;
  });
  return loading;
}

async function load() {
  const [{ default: emojis }, { default: messages }] = await Promise.all([
    import('emojibase-data/en/compact.json'),
    import('emojibase-data/en/messages.json'),
  ]);
  loaded = { emojis: emojis.flatMap(toStandard), categories: toCategories(messages) };
  return loaded;
}

function toStandard({ unicode, label, tags = [], group, skins }: CompactEmoji): StandardEmoji[] {
  // Letters of flags and colours of skin are parts of others.
  if (group === undefined || group === COMPONENTS) return [];
  const toned = skins && SKIN_TONES.map((_, tone) => skins.find((skin) => hasTone(skin, tone)));
  const all = toned?.every((skin) => skin !== undefined) ? toned : undefined;
  return [
    {
      emoji: spell(unicode),
      label,
      tags,
      category: group,
      ...(all && {
        skins: Object.fromEntries(
          SKIN_TONES.map((tone, index) => [tone, spell(all[index]?.unicode ?? unicode)]),
        ) as StandardEmoji['skins'],
      }),
    },
  ];
}

const COMPONENTS = 2;
const FIRST_TONE = 0x1f3fb;

/** Whether everybody in it has this tone. */
function hasTone({ unicode }: Pick<CompactEmoji, 'unicode'>, tone: number) {
  const tones = unicode.match(/[\u{1F3FB}-\u{1F3FF}]/gu) ?? [];
  return tones.length > 0 && tones.every((each) => each.codePointAt(0) === FIRST_TONE + tone);
}

/** The data has some with a sign more than people's keyboards write: they would count as others. */
const spell = (emoji: string) =>
  emoji.match(ANY_EMOJI)?.[0] === emoji ? emoji : emoji.replaceAll('\uFE0F', '');

const toCategories = ({ groups }: Messages) =>
  groups
    .filter(({ order }) => order !== COMPONENTS)
    .map(({ order, message }) => ({
      index: order,
      label: message.charAt(0).toUpperCase() + message.slice(1),
    }));
