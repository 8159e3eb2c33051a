/*
 * Lists suggestions above the composer and reports which one is highlighted or picked. The caller
 * owns both the items and the highlight: filtering is switched off in `Command`, so what comes in
 * is what shows, in that order. A `highlight` that matches no item falls back to the first, so a
 * list that has just changed still has one marked. Pressing the mouse inside is kept from moving
 * the focus, and a changed `word` replaces the whole panel, with the old one fading out.
 */
import { AtSign, Sparkle } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import type { Ref } from 'react';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import {
  Command,
  CommandGroup,
  CommandItem,
  CommandList,
} from '#storybook/src/components/ui/command.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';

type MenuSuggestion = {
  /**
   * Serves as React's key, as the value `Command` selects by and as what `highlight` is compared
   * with, so it has to be unique within the list.
   */
  key: string;
  /**
   * A leading slash makes it a command, unless there is an emoji.
   */
  label: string;
  emoji?: string | undefined;
  member?: MemberLook | undefined;
  bot?: boolean | undefined;
  hint?: string | undefined;
};

/**
 * Generic over the item, so that `onPick` gives callers back their own type with whatever else it
 * carries.
 */
type SuggestionMenuProps<Item extends MenuSuggestion> = {
  /** Those that answer what is typed; without any, there is no menu. */
  items: readonly Item[];
  title: string;
  /** What is being typed. Another word brings another menu. */
  word?: string | undefined;
  /** The first, if none of them has this key. */
  highlight?: string | undefined;
  /**
   * Gets a key, not an item. When `Command` reports `null`, for nothing highlighted, this isn't
   * called.
   */
  onHighlight?: ((key: string) => void) | undefined;
  onPick: (item: Item) => void;
  /** The list, for the composer that moves the highlight. */
  menu?: Ref<HTMLDivElement> | undefined;
  /** By which the composer's field names it. */
  id?: string | undefined;
};

/** Stands over the composer while somebody types a name, an emoji or a command. */
export const SuggestionMenu = <Item extends MenuSuggestion>({
  items,
  title,
  word,
  highlight,
  onHighlight,
  onPick,
  menu,
  id,
}: SuggestionMenuProps<Item>) => (
  <AnimatePresence>
    {items.length > 0 && (
      <motion.div
        key={word}
        initial={{ opacity: 0, y: 4 }}
        animate={{ opacity: 1, y: 0, transition: glide }}
        exit={{ opacity: 0, y: 4, transition: exit }}
        // The composer keeps the focus.
        onMouseDown={(press) => press.preventDefault()}
        className="absolute inset-x-margin bottom-full z-10 mb-2 overflow-hidden rounded-xl bg-popover shadow-float"
      >
        <Command
          filter={false}
          value={items.find(({ key }) => key === highlight)?.key ?? items[0]?.key ?? null}
          onValueChange={(key) => key !== null && onHighlight?.(key)}
        >
          <CommandList ref={menu} id={id} aria-label={title} className="max-h-72">
            <CommandGroup heading={title}>
              {items.map((item) => (
                <CommandItem
                  key={item.key}
                  value={item.key}
                  data-value={item.key}
                  onSelect={() => onPick(item)}
                >
                  <Suggestion item={item} />
                </CommandItem>
              ))}
            </CommandGroup>
          </CommandList>
        </Command>
      </motion.div>
    )}
  </AnimatePresence>
);

/**
 * One row: a mark in front, the label, and the hint pushed to the far end.
 */
function Suggestion({ item }: { item: MenuSuggestion }) {
  const { label, emoji, member, bot, hint } = item;
  // An emoji goes before the slash: "/wave" alone is set in monospace without a mark, while
  // "/wave" with an emoji shows the emoji and the usual font. What is neither gets a `Mark`.
  const isCommand = !emoji && label.startsWith('/');
  return (
    <>
      {emoji ? (
        <span className="grid size-6 place-items-center text-heading leading-none">{emoji}</span>
      ) : (
        !isCommand && <Mark member={member} bot={bot} />
      )}
      <span dir="auto" className={`truncate ${isCommand ? 'font-mono text-note' : 'font-medium'}`}>
        {label}
      </span>
      {hint && (
        <span className="ms-auto min-w-0 truncate ps-3 text-caption text-muted-foreground">
          {hint}
        </span>
      )}
    </>
  );
}

/**
 * A member's avatar goes before the `bot` flag, which just picks the icon when there is no member.
 */
function Mark({ member, bot }: Pick<MenuSuggestion, 'member' | 'bot'>) {
  // Sets `online` to `false` on a copy, so the avatar here doesn't reflect whether the member is
  // online, and the caller's object stays unchanged.
  if (member) return <MemberAvatar member={{ ...member, online: false }} className="size-6" />;
  const Icon = bot ? Sparkle : AtSign;
  return (
    <span className="grid size-6 place-items-center">
      <Icon className={bot ? 'text-primary' : 'text-muted-foreground'} />
    </span>
  );
}
