/*
 * Offers the notification level, muting and marking as read for a server, channel or conversation.
 * It keeps no state: the level and the end of the mute come in, and each choice goes out through a
 * callback. Which rows appear depends on what is given, so a place without levels or without an
 * overview of changes simply leaves those out.
 */
import type { NotifyLevel } from '#backend/records/notify.ts';
import {
  DropdownMenuItem as Item,
  DropdownMenuRadioGroup as RadioGroup,
  DropdownMenuRadioItem as RadioItem,
  DropdownMenuSeparator as Separator,
  DropdownMenuSub as Sub,
  DropdownMenuSubContent as SubContent,
  DropdownMenuSubTrigger as SubTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { DAY_MS, soonTime } from '#storybook/src/lib/format-time.ts';

const LEVELS: readonly (readonly [NotifyLevel, string])[] = [
  ['all', 'All messages'],
  ['mentions', 'Only @mentions'],
  ['none', 'Nothing'],
];

/** Nothing stands for "until it is turned back on". */
const FOR: readonly (readonly [label: string, minutes: number | null])[] = [
  ['Mute for 15 minutes', 15],
  ['Mute for 1 hour', 60],
  ['Mute for 8 hours', 480],
  ['Mute for 24 hours', 1440],
  ['Mute until I turn it back on', null],
];

/**
 * A mute that ends further away than this is worded as endless. The longest timed choice, 1440
 * minutes, is a single day and stays far below it.
 */
const ENDLESS_MS = 365 * DAY_MS;

type NotifyMenuItemsProps = {
  /** The word for the place. */
  what: 'server' | 'channel' | 'conversation';
  /** Absent while it isn't muted. */
  mutedUntil?: number | undefined;
  /**
   * Without it there are no levels to choose from, only the mute.
   */
  level?: NotifyLevel;
  onLevel?: (level: NotifyLevel) => void;
  /** 0 ends the mute. */
  onMute: (minutes: number | null) => void;
  onSeeAll?: () => void;
  /**
   * Absent leaves the row out.
   */
  onMarkRead?: (() => void) | undefined;
};

/** The rows of a place's menu that tell what reaches the person from there. For any kind of menu. */
export function NotifyMenuItems({
  what,
  mutedUntil,
  level,
  onLevel,
  onMute,
  onSeeAll,
  onMarkRead,
}: NotifyMenuItemsProps) {
  // Without a level the first one is shown, "All messages". The empty array at the end is for the
  // type checker, which can't know that LEVELS has a first entry.
  const [, shown] = LEVELS.find(([each]) => each === level) ?? LEVELS[0] ?? [];
  return (
    <>
      <Sub>
        <SubTrigger>
          Notifications
          <span className="ms-auto ps-4 text-caption text-muted-foreground">
            {mutedUntil ? 'Muted' : shown}
          </span>
        </SubTrigger>
        <SubContent>
          {level && (
            <>
              <RadioGroup value={level} onValueChange={(next) => onLevel?.(next as NotifyLevel)}>
                {LEVELS.map(([value, label]) => (
                  <RadioItem key={value} value={value}>
                    {label}
                  </RadioItem>
                ))}
              </RadioGroup>
              <Separator />
            </>
          )}
          {mutedUntil ? (
            <Item onSelect={() => onMute(0)}>
              <span>
                Unmute {what}
                <small className="block text-caption text-muted-foreground">
                  {untilText(mutedUntil)}
                </small>
              </span>
            </Item>
          ) : (
            FOR.map(([label, minutes]) => (
              <Item key={label} onSelect={() => onMute(minutes)}>
                {label}
              </Item>
            ))
          )}
          {onSeeAll && (
            <>
              <Separator />
              <Item onSelect={onSeeAll}>See everything you changed</Item>
            </>
          )}
        </SubContent>
      </Sub>
      {onMarkRead && <Item onSelect={onMarkRead}>Mark as read</Item>}
    </>
  );
}

/**
 * An end 8 hours ahead is told as a time, one 400 days ahead as endless. The clock is read on
 * rendering. Standing below the component is fine, as it is called only when that renders.
 */
const untilText = (until: number) =>
  until - Date.now() > ENDLESS_MS
    ? 'Muted until you turn it back on'
    : `Muted until ${soonTime(until)}`;
