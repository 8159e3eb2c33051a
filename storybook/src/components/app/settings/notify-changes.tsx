/*
 * Lists the places whose notifications were muted or turned down, each with the controls to undo
 * that. The parent owns the list: a row reports a press through its callbacks, and it changes or
 * goes only when new `changes` come in. Mute and level are independent, so a row can show the
 * unmute button, the level switch, or both.
 */
import { Hash, type LucideIcon, MessageCircle, Server, Volume2 } from 'lucide-react';
import type { NotifyLevel } from '#backend/records/notify.ts';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';
import { DAY_MS, soonTime } from '#storybook/src/lib/format-time.ts';

/** A place that was muted or turned down. */
export type NotifyChange = {
  readonly id: string;
  readonly kind: 'server' | 'channel' | 'voice' | 'dm';
  readonly name: string;
  /** What holds it: a channel's server. */
  readonly where?: string | undefined;
  /**
   * Undefined or `all` means that the place isn't turned down, and the row then has no level
   * switch.
   */
  readonly level?: NotifyLevel | undefined;
  /**
   * In epoch milliseconds, as it is compared with `Date.now()`.
   */
  readonly mutedUntil?: number | undefined;
};

const ICONS: Record<NotifyChange['kind'], LucideIcon> = {
  server: Server,
  channel: Hash,
  voice: Volume2,
  dm: MessageCircle,
};

const LEVELS: readonly (readonly [NotifyLevel, string])[] = [
  ['all', 'All'],
  ['mentions', 'Mentions'],
  ['none', 'Nothing'],
];

/**
 * `all` is left out on purpose of the lookup: it yields undefined, which `changeText` filters
 * away.
 */
const LEVEL_WORDS: Partial<Record<NotifyLevel, string>> = {
  mentions: 'only @mentions',
  none: 'nothing',
};

/**
 * A mute that ends further off than this is worded as one without an end: 400 days ahead reads as
 * endless, 30 days ahead shows its time.
 */
const ENDLESS_MS = 365 * DAY_MS;

export function changeText({ where, mutedUntil, level }: NotifyChange, now = Date.now()): string {
  const muted =
    mutedUntil &&
    (mutedUntil - now > ENDLESS_MS
      ? 'muted until you turn it back on'
      : `muted until ${soonTime(mutedUntil, now)}`);
  return [where, muted, level && LEVEL_WORDS[level]].filter(Boolean).join(' · ');
}

type NotifyChangesProps = {
  readonly changes: readonly NotifyChange[];
  readonly onUnmute: (id: string) => unknown;
  readonly onLevel: (id: string, level: NotifyLevel) => void;
};

export const NotifyChanges = ({ changes, onUnmute, onLevel }: NotifyChangesProps) => (
  <SettingsSection
    anchor="notify-changes"
    title="What you changed"
    description="Servers, channels and chats you muted or turned down. The rest notify you about all messages."
  >
    {changes.length ? (
      changes.map((change) => (
        <Change
          key={change.id}
          change={change}
          onUnmute={() => onUnmute(change.id)}
          onLevel={(level) => onLevel(change.id, level)}
        />
      ))
    ) : (
      <p>Nothing yet. Mute a server or channel from its menu and it shows here.</p>
    )}
  </SettingsSection>
);

type ChangeProps = {
  change: NotifyChange;
  onUnmute: () => unknown;
  onLevel: (level: NotifyLevel) => void;
};

/**
 * Picking `All` in the switch also takes the switch away, once the parent passes that level back.
 * An empty value or the level already set is ignored, so `onLevel` hears only of real changes.
 */
function Change({ change, onUnmute, onLevel }: ChangeProps) {
  const { id, kind, name, level, mutedUntil } = change;
  const Icon = ICONS[kind];
  return (
    <div
      data-setting={`notify-${id}`}
      className="flex min-h-13 min-w-0 flex-wrap items-center gap-x-4 gap-y-2"
    >
      <Icon className="text-muted-foreground" />
      <div className="flex min-w-44 flex-1 flex-col">
        <span dir="auto" className="truncate font-medium">
          {name}
        </span>
        <span className="wrap-anywhere text-muted-foreground text-note">{changeText(change)}</span>
      </div>
      {level && level !== 'all' && (
        <SegmentedControl<NotifyLevel>
          aria-label={`Notifications for ${name}`}
          value={level}
          onValueChange={(next) => next && next !== level && onLevel(next as NotifyLevel)}
        >
          {LEVELS.map(([value, label]) => (
            <SegmentedControlItem key={value} value={value}>
              {label}
            </SegmentedControlItem>
          ))}
        </SegmentedControl>
      )}
      {mutedUntil && (
        <Button size="sm" variant="outline" aria-label={`Unmute ${name}`} onClick={onUnmute}>
          Unmute
        </Button>
      )}
    </div>
  );
}
