/** Who is in a place, beside its conversation. */
import { Plus, UserPlus } from 'lucide-react';
import { type ReactNode, useEffect, useReducer, useRef } from 'react';
import { VList } from 'virtua';
import {
  AddBotButton,
  type YourBot,
} from '#storybook/src/components/app/people/add-bot-button.tsx';
import {
  MemberGroupLabel,
  MemberIdentity,
} from '#storybook/src/components/app/people/member-identity.tsx';
import { PROFILE_POPOVER } from '#storybook/src/components/app/people/profile-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#storybook/src/components/ui/popover.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * A member's look plus what the list needs to place the row and to answer a press on it.
 */
export type MemberRow = MemberLook & {
  /** "quick" for a bot that works right now. */
  kind?: 'quick' | 'staying';
  /**
   * Goes before the member's own custom words.
   */
  note?: string | undefined;
  /** What a press on it opens. */
  card?: ReactNode;
};

type MemberListProps = {
  /** Who was only in the last place hasn't left this one. */
  place?: string | undefined;
  /** Nothing until they are known. */
  members: readonly MemberRow[] | undefined;
  /** For people without a card. */
  onSelect?: ((member: MemberRow) => void) | undefined;
  /**
   * Its presence keeps the bots' heading in the list even when there are none, as the way to the
   * first one.
   */
  onSetup?: (() => void) | undefined;
  /** Bots of the person's own that could come along. */
  yourBots?: readonly YourBot[] | undefined;
  /**
   * Needed along with `yourBots` for the menu of bots; if either is missing or empty, the plus
   * leads straight to the setup.
   */
  onAddBot?: ((id: string) => void) | undefined;
  onAddPeople?: (() => void) | undefined;
};

/**
 * One line of the list, be it heading, hint or member. `leaves` is set by `useFading` alone;
 * `enters` fades in a row that is newly mounted.
 */
type Row = { key: string; content: ReactNode; enters?: boolean; leaves?: boolean };

/** Each row and heading is as high. */
const ROW_PX = 42;

/** Of a large server, only the rows in view are drawn. */
export function MemberList(props: MemberListProps) {
  const { members: known, onSelect, onSetup, yourBots = NONE, onAddBot, onAddPeople } = props;
  const members = known ?? [];
  // `kind` says nothing about a person, so they stay among the people even with "quick".
  const isQuick = ({ bot, kind }: MemberRow) => !!bot && kind === 'quick';
  // Each member falls into exactly one group: people by whether they are online, bots by whether
  // they are quick. A bot's `online` plays no part here.
  const groups = [
    { label: 'Online', members: members.filter(({ bot, online }) => !bot && online) },
    {
      label: 'Bots',
      members: members.filter((member) => member.bot && !isQuick(member)),
      setup: onSetup,
    },
    { label: 'Working now', members: members.filter(isQuick) },
    { label: 'Offline', members: members.filter(({ bot, online }) => !bot && !online) },
  ];
  // Groups without members drop out, heading included, except the bots' when it has a setup. The
  // hint for no bots asks all members, so a quick bot alone suppresses it. Keys must be unique
  // across headings and members, for React and `useFading` both tell rows apart by them. Somebody
  // who goes offline keeps their key, and so moves to the other group without fading.
  const rows: Row[] = groups
    // What is below the people would be drawn over them while it makes room for them.
    .filter(({ members, setup }) => known && (members.length || setup))
    .flatMap(({ label, members: own, setup }) => [
      {
        key: label,
        content: (
          <Heading label={label} count={own.length}>
            {setup &&
              (yourBots.length && onAddBot ? (
                <AddBotButton bots={yourBots} onAdd={onAddBot} onSetup={setup} />
              ) : (
                <SetupButton onSetup={setup} />
              ))}
          </Heading>
        ),
      },
      ...(setup && !members.some(({ bot }) => bot) ? [NO_BOTS] : []),
      ...own.map((member) => ({
        key: member.id ?? member.seed ?? member.name,
        content: <Member member={member} onSelect={onSelect} />,
        enters: !!member.bot,
      })),
    ]);
  const shown = useFading(rows, props.place);

  return (
    <div className="flex min-h-0 flex-1 flex-col [--ground:var(--sidebar)]">
      <h2 className="sr-only">Members</h2>
      {onAddPeople && (
        <Button
          variant="ghost"
          onClick={onAddPeople}
          className="mx-1 mt-2 h-10.5 justify-start gap-2.5 px-2 text-note"
        >
          <span className="grid size-8 place-items-center rounded-full border border-edge border-dashed">
            <UserPlus className="size-4" />
          </span>
          Add people
        </Button>
      )}
      {known?.length === 0 && (
        <p className="p-3 text-muted-foreground text-note">Nobody here yet.</p>
      )}
      <VList
        itemSize={ROW_PX}
        className="-mt-0.5 min-h-0 flex-1 overscroll-contain px-1 pb-2 motion-safe:*:*:transition-[top] motion-safe:*:*:duration-move"
      >
        {shown.map(({ key, content, enters, leaves }) => (
          <div key={key} inert={leaves} className={leaves ? LEAVES : enters ? ENTERS : undefined}>
            {content}
          </div>
        ))}
      </VList>
    </div>
  );
}

const ENTERS =
  'transition-[opacity,scale,filter] duration-move starting:opacity-0 motion-safe:starting:scale-80 motion-safe:starting:blur-xs';

const LEAVES = 'opacity-0 transition-[opacity,scale] duration-quick motion-safe:scale-90';
/** As long as that takes, and a frame. */
const FADE_MS = 140;

/** Who leaves stays for as long as they fade. */
function useFading(rows: readonly Row[], place: string | undefined): readonly Row[] {
  // The rows as last drawn, with those still fading among them. A ref, as writing to it must not
  // cause a render.
  const drawn = useRef({ rows, place });
  // Lets the timer ask for a render, which clearing the ref doesn't do by itself.
  const [, drawAgain] = useReducer((turn: number) => turn + 1, 0);
  const here = new Set(rows.map(({ key }) => key));
  const shown = [...rows];
  // After a change of place the old rows are no one's leaving, so they are skipped and vanish at
  // once.
  if (drawn.current.place === place) {
    // Puts each missing row back where it was. Last drawn Online, ann, bob and now Online, ann:
    // bob is missing, goes in at index 2 and is marked. Going upwards through the old indexes
    // keeps the leavers in their order. A row that comes back while fading is found in `here` and
    // is drawn as usual again.
    drawn.current.rows.forEach((row, index) => {
      if (!here.has(row.key)) shown.splice(index, 0, { ...row, leaves: true });
    });
  }
  // Stores the leavers too, so that a render in the middle of a fade finds them again and doesn't
  // cut it short.
  drawn.current = { rows: shown, place };

  const someLeave = shown.length > rows.length;
  // Depends on the boolean, not on the rows: other renders during a fade don't start the wait
  // over. Once the leavers are gone it turns false, and the next to leave starts a new timer.
  useEffect(() => {
    if (!someLeave) return;
    const timer = setTimeout(() => {
      // With nothing remembered, the next render has nobody to put back, so only the present rows
      // are drawn and stored.
      drawn.current.rows = [];
      drawAgain();
    }, FADE_MS);
    return () => clearTimeout(timer);
  }, [someLeave]);
  return shown;
}

/**
 * A constant with a key of its own, so it counts as one and the same row across renders and fades
 * out like a member when the first bot comes.
 */
const NO_BOTS: Row = {
  key: 'no bots',
  content: (
    <p className="flex h-10.5 items-center px-2 text-caption text-muted-foreground">
      No bots here yet
    </p>
  ),
};

/**
 * Elements of type never let it stand in for an absent list of whatever kind.
 */
const NONE: readonly never[] = [];

type HeadingProps = { label: string; count: number; children: ReactNode };

/**
 * The height matches ROW_PX: 10.5 steps of 0.25rem are 42px at a root size of 16px. The list
 * reckons with that size, so the two have to change together.
 */
const Heading = ({ label, count, children }: HeadingProps) => (
  <div className="flex h-10.5 items-end justify-between ps-2 pe-0.75 pb-1.5">
    <MemberGroupLabel label={label} count={count} />
    {children}
  </div>
);

const SetupButton = ({ onSetup }: { onSetup: () => unknown }) => (
  <Button variant="ghost" size="icon-xs" label="Set up a bot" onClick={onSetup} className="-mb-1">
    <Plus className="size-3.5" />
  </Button>
);

type MemberProps = { member: MemberRow; onSelect: MemberListProps['onSelect'] };

/**
 * Hover and press colours apply only where the row is a button, so a row that does nothing doesn't
 * look as if it did. An open card keeps its row highlighted through `aria-expanded`.
 */
const ROW =
  'flex min-h-10.5 w-full items-center rounded-md px-2 py-1 transition-colors [button&]:hover:bg-accent [button&]:active:bg-accent-strong aria-expanded:bg-accent-strong';

/**
 * A card goes before `onSelect`, which is then not called. Without a card, a person's row is a
 * button if there is something to call, while a bot's is plain in any case.
 */
function Member({ member, onSelect }: MemberProps) {
  const { bot, online, note, custom, card, name } = member;
  // Only people are greyed when away. Bots get `live`, so their faces turn here even when idle.
  const identity = (
    <MemberIdentity member={member} note={note ?? custom} muted={!bot && !online} live={!!bot} />
  );
  if (card) {
    return (
      <Popover>
        <PopoverTrigger className={ROW}>{identity}</PopoverTrigger>
        <PopoverContent
          side="left"
          align="start"
          aria-label={`${name}’s profile`}
          className={PROFILE_POPOVER}
        >
          {card}
        </PopoverContent>
      </Popover>
    );
  }
  if (bot || !onSelect) return <div className={ROW}>{identity}</div>;
  return (
    <button type="button" onClick={() => onSelect(member)} className={ROW}>
      {identity}
    </button>
  );
}
