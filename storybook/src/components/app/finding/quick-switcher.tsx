/** Leads to any place by a few letters of its name. */
import { ChevronRight, type LucideIcon, MessagesSquare, Volume2 } from 'lucide-react';
import { type ComponentType, type ReactNode, useState } from 'react';
import {
  ChannelLine,
  PersonLine,
  ServerLine,
} from '#storybook/src/components/app/finding/destinations.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import type { ServerLook } from '#storybook/src/components/app/servers/server-face.tsx';
import {
  CommandDialog,
  CommandEmpty,
  CommandInput,
  CommandItems,
  CommandList,
  CommandShortcut,
} from '#storybook/src/components/ui/command.tsx';
import { Kbd } from '#storybook/src/components/ui/kbd.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';
import { kindOf, type PlaceKind, rank, ranked } from '#storybook/src/lib/rank.ts';

type PersonRow = { id: string; member: MemberLook; unread?: boolean };
type ServerRow = { id: string; server: ServerLook & { name: string }; unread?: boolean };
/**
 * Text and voice channels both get values like `channel 7`, so an id must not occur in both lists.
 */
type ChannelRow = {
  id: string;
  name: string;
  server: string;
  mark?: Mark | null;
  unread?: boolean;
  /**
   * Gives the row its own icon, whatever the icon of its group.
   */
  forum?: boolean;
};

/**
 * An action either runs or leads to a page of further actions, and `items` tells which. Pages can
 * nest, as their items are of the same type.
 */
export type SwitcherAction = {
  id: string;
  label: string;
  icon: ComponentType<{ className?: string }>;
  /** Further words that find it. */
  keywords?: readonly string[] | undefined;
  /** Those that do the same. */
  keys?: string | undefined;
  /** What a bot that runs it has to ask first. */
  confirm?: string | undefined;
} & ({ onRun: () => void; items?: undefined } | { items: readonly SwitcherAction[] });

/**
 * Text and voice channels both go out as `channel`, while `dm` and `person` stay apart, so that
 * the receiver knows which kind of id it gets.
 */
export type Destination = 'dm' | 'channel' | 'server' | 'person';

type QuickSwitcherProps = {
  dms: readonly PersonRow[];
  text: readonly ChannelRow[];
  /** Absent while nobody can speak in any. */
  voice: readonly ChannelRow[] | undefined;
  servers: readonly ServerRow[];
  /** Those there is no conversation with yet. */
  people: readonly PersonRow[];
  actions?: readonly SwitcherAction[];
  /** Not all of them are there yet. */
  loading?: boolean;
  /** What couldn't be loaded, in words. */
  failed?: string | undefined;
  retrying?: boolean;
  onRetry?: () => void;
  onGo: (kind: Destination, id: string) => void;
  onClose: () => void;
};

/** A row as the list takes it, with what it shows and does. */
type Row = {
  /**
   * Unique across the list, because the highlight and the action are looked up by it.
   */
  value: string;
  /**
   * The first one also serves as the label of the item; all of them are searched.
   */
  words: readonly string[];
  line: ReactNode;
  run: () => void;
  /** What the person is asked before a bot goes there. */
  confirm?: string | undefined;
};
/**
 * Groups may share a `kind`: narrowing to `people` keeps both the conversations and the people to
 * message.
 */
type Group = { heading: string; kind: PlaceKind; rows: readonly Row[] };

/** Why the highlight moves when it's the person who moves it. */
const MOVES: ReadonlySet<string> = new Set(['list-navigation', 'item-hover']);

const NO_ACTIONS: readonly SwitcherAction[] = [];

/**
 * Filtering, ranking and highlighting are done here, and the command list is only told the
 * outcome, hence its `filter={false}`. The state is the typed query, the opened page and the row
 * the person moved to; all else is worked out anew on each render.
 */
export function QuickSwitcher({ actions = NO_ACTIONS, ...props }: QuickSwitcherProps) {
  const { loading, failed, retrying, onRetry, onClose } = props;
  const [query, setQuery] = useState('');
  // The action whose items replace all the groups, or undefined at the top level.
  const [page, setPage] = useState<SwitcherAction>();
  // Stays undefined until the person moves the highlight, which means that the first row has it.
  const [marked, setMarked] = useState<string>();
  const narrowed = page ? undefined : kindOf(query);

  function open(action: SwitcherAction) {
    if (action.items) {
      setPage(action);
      // The letters that found this action would otherwise go on to filter its page.
      setQuery('');
    } else {
      onClose();
      action.onRun();
    }
  }
  const rowsOf = (shown: readonly SwitcherAction[]) =>
    shown.map((action) => actionRow(action, () => open(action)));

  const groups: Group[] = page
    ? [{ heading: page.label, kind: 'actions', rows: rowsOf(page.items ?? NO_ACTIONS) }]
    : [...placesOf(props), { heading: 'Actions', kind: 'actions', rows: rowsOf(actions) }];
  // Narrows by kind, then by words, and drops groups that end up empty so that no heading stands
  // alone. The groups keep their order; ranking only moves rows within a group.
  const shown = groups
    .filter(({ kind }) => !narrowed || kind === narrowed)
    .map((group) => ({ ...group, rows: found(group.rows, query) }))
    .filter(({ rows }) => rows.length);
  // Holds shown rows only, so one that was filtered out can neither keep the highlight nor be run.
  const byValue = new Map(shown.flatMap(({ rows }) => rows.map((row) => [row.value, row])));
  // The list receives plain data. What a row draws and does is found again in `byValue` by its
  // value.
  const items = shown.map(({ heading, rows }) => ({
    type: 'group' as const,
    label: heading,
    items: rows.map(({ value, words: [label = ''], confirm }) => ({ value, label, confirm })),
  }));

  const field = page?.label ?? 'Where would you like to go?';
  return (
    <CommandDialog
      data-conversations=""
      title="Quick switcher"
      description="Find a channel, DM, server or person"
      open
      onOpenChange={(isOpen) => isOpen || onClose()}
      query={query}
      onQueryChange={(next) => {
        setQuery(next);
        // New letters give a new order, so the highlight returns to the first row.
        setMarked(undefined);
      }}
      filter={false}
      items={items}
      // The first row, also when it comes late, until the person moves on from it.
      value={
        marked !== undefined && byValue.has(marked) ? marked : (shown[0]?.rows[0]?.value ?? null)
      }
      onValueChange={(next, { reason }) => {
        // Other reasons are ignored, because a value stored here pins its row. If the list's own
        // changes were stored as well, the highlight would stay behind when better rows load above
        // it.
        if (MOVES.has(reason)) setMarked(next ?? undefined);
      }}
      onAction={(value) => byValue.get(value)?.run()}
    >
      <CommandInput
        aria-label={field}
        placeholder={field}
        onKeyDown={({ key, repeat }) => {
          // `query` is still the text from before this press, so the press that deletes the last
          // letter doesn't leave the page. Repeats are skipped, so holding the key to clear the
          // text stops there too. From a nested page this leads straight to the top level.
          if (key === 'Backspace' && !query && !repeat) setPage(undefined);
        }}
      />
      <CommandList>
        {({ items: listed }) => (
          <CommandItems items={listed}>
            {({ value }) => byValue.get(String(value))?.line}
          </CommandItems>
        )}
      </CommandList>
      {!loading && !failed && <CommandEmpty>Nothing by that name.</CommandEmpty>}
      {failed && !page && (
        <LoadFailedLine
          what={failed}
          retrying={retrying}
          onRetry={onRetry}
          className="px-4.5 py-2"
        />
      )}
      <Hints inPage={!!page} voice={!!props.voice} actions={actions.length > 0} />
    </CommandDialog>
  );
}

/**
 * Rows that rank at zero or below are dropped before the rest are ordered. Both steps see all the
 * words, so a keyword finds an action as well as its label does.
 */
const found = (rows: readonly Row[], query: string) =>
  ranked(
    rows.filter(({ words }) => rank(query, words) > 0),
    query,
    ({ words }) => words,
  );

/**
 * The prefix keeps an action's id from clashing with that of a place. The label has to come first
 * in `words`, since the first word becomes the item's label.
 */
const actionRow = (action: SwitcherAction, run: () => void): Row => ({
  value: `action ${action.id}`,
  words: [action.label, ...(action.keywords ?? [])],
  line: <ActionLine {...action} />,
  run,
});

/**
 * The arrow marks an action that opens a page and takes precedence over its keys. It is turned
 * around in right-to-left layouts.
 */
function ActionLine({ icon: Icon, label, items, keys, confirm }: SwitcherAction) {
  return (
    <>
      <span className="grid w-5.5 shrink-0 place-items-center text-muted-foreground">
        <Icon />
      </span>
      <span data-agent-confirm={confirm} className="truncate">
        {label}
      </span>
      {items && <ChevronRight className="ms-auto text-muted-foreground rtl:rotate-180" />}
      {!items && keys && <CommandShortcut>{keys}</CommandShortcut>}
    </>
  );
}

/** Each group in its order; what is chosen closes the switcher first. */
function placesOf({
  dms,
  text,
  voice,
  servers,
  people,
  onGo,
  onClose,
}: QuickSwitcherProps): Group[] {
  // Only makes the function for a row; nothing closes or opens until the row is chosen.
  const to = (kind: Destination, id: string) => () => {
    onClose();
    onGo(kind, id);
  };
  // Takes what a group has in common first and a single channel second, so that the result can be
  // given to `map`. An undefined icon leaves the choice to `ChannelLine`, which draws a hash.
  const channelRow =
    (icon: LucideIcon | undefined, confirm?: string) =>
    ({ id, forum, ...channel }: ChannelRow): Row => ({
      value: `channel ${id}`,
      words: [channel.name, channel.server],
      line: <ChannelLine {...channel} icon={forum ? MessagesSquare : icon} />,
      run: to('channel', id),
      confirm,
    });
  // The kind is part of the value, so the same id under both headings, as `dm 5` and `person 5`,
  // still makes two distinct rows.
  const personRow =
    (kind: 'dm' | 'person') =>
    ({ id, ...person }: PersonRow): Row => ({
      value: `${kind} ${id}`,
      words: [person.member.name, person.member.alias ?? ''],
      line: <PersonLine {...person} />,
      run: to(kind, id),
    });
  // What remains after `id` is taken out still has the server nested inside, hence
  // `server.server`.
  const serverRow = ({ id, ...server }: ServerRow): Row => ({
    value: `server ${id}`,
    words: [server.server.name],
    line: <ServerLine {...server} />,
    run: to('server', id),
  });
  // The groups appear in this order. Absent voice channels make an empty group, which is dropped
  // later along with the others that have no rows.
  return [
    { heading: 'Direct messages', kind: 'people', rows: dms.map(personRow('dm')) },
    { heading: 'Text channels', kind: 'text', rows: text.map(channelRow(undefined)) },
    {
      heading: 'Voice channels',
      kind: 'voice',
      rows: (voice ?? []).map(channelRow(Volume2, 'Joins the call there, where others hear you')),
    },
    { heading: 'Servers', kind: 'servers', rows: servers.map(serverRow) },
    { heading: 'Message someone', kind: 'people', rows: people.map(personRow('person')) },
  ];
}

/**
 * `voice` tells whether a list was given at all, even an empty one, and `actions` whether there is
 * at least one.
 */
type HintsProps = { inPage: boolean; voice: boolean; actions: boolean };

/**
 * On a page the signs aren't mentioned, because the groups are not narrowed by kind there.
 */
const Hints = ({ inPage, voice, actions }: HintsProps) => (
  <p className="shrink-0 text-balance border-t px-4.5 py-2 text-caption text-muted-foreground leading-6.25">
    <Kbd>↑</Kbd> <Kbd>↓</Kbd> to move, <Kbd>↵</Kbd> to go.{' '}
    {inPage ? (
      <>
        <Kbd>⌫</Kbd> to go back.
      </>
    ) : (
      <>
        Start with <Kbd>#</Kbd> for text&nbsp;channels,{' '}
        {voice && (
          <>
            <Kbd>!</Kbd> for voice,{' '}
          </>
        )}
        <Kbd>@</Kbd> for people, <Kbd>*</Kbd> for servers
        {actions && (
          <>
            , <Kbd>&gt;</Kbd> for actions
          </>
        )}
        .
      </>
    )}
  </p>
);
