/*
 * Lists bots as rows, each of which leads to one bot, and puts a hint in their place when the list
 * is empty. A row's identity block and its button both pass the same id to `onOpen`, so either way
 * ends at the same bot. Nothing is kept or changed here: the caller owns the list and decides what
 * opening and making mean.
 */
import { Bot } from 'lucide-react';
import { MemberIdentity } from '#storybook/src/components/app/people/member-identity.tsx';
import { LANDED } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * One row. The place, the model and the word "paused" are joined into a single note and missing
 * parts drop out, so "Studio", no model and a paused bot give "Studio · paused".
 */
export type OwnBotRow = {
  /**
   * Serves as React key, as the end of the row's `data-setting` mark (`bot-7` for "7") and as what
   * `onOpen` receives, so it has to be unique within the list.
   */
  readonly id: string;
  readonly member: MemberLook;
  readonly model?: string | undefined;
  /**
   * Besides adding to the note, this mutes the identity and dims the avatar. The row can still be
   * opened.
   */
  readonly paused?: boolean | undefined;
  readonly where?: string | undefined;
};

type SettingsBotsProps = {
  readonly anchor?: string | undefined;
  readonly description?: string;
  readonly bots: readonly OwnBotRow[];
  readonly onOpen: (id: string) => void;
  /**
   * Only its presence brings the button into the empty state, and `canMake` only adds the sentence
   * about `/bot`, so a caller sets the two separately.
   */
  readonly onMake?: (() => void) | undefined;
  /** Whether the person may make any where these are. */
  readonly canMake?: boolean;
  /**
   * Also begins the button's accessible name, as in "Open Pip", which tells apart buttons that
   * look the same in each row.
   */
  readonly openLabel?: string;
};

/** Leads to bots, whose own settings stand on their cards. */
export const SettingsBots = ({
  anchor,
  description = 'The bots you made, wherever they are. Open one to change its model, face or job.',
  bots,
  onOpen,
  onMake,
  canMake = true,
  openLabel = 'Open',
}: SettingsBotsProps) => (
  <SettingsSection anchor={anchor} description={description}>
    {bots.map(({ id, member, where, model, paused }) => (
      <div
        key={id}
        data-setting={`bot-${id}`}
        className={cn('flex min-w-0 items-center gap-3', LANDED)}
      >
        <button
          type="button"
          onClick={() => onOpen(id)}
          className="min-w-0 flex-1 rounded-md text-start"
        >
          <MemberIdentity
            member={member}
            muted={paused}
            avatarClassName={cn('size-9', paused && 'opacity-50')}
            note={[where, model, paused && 'paused'].filter(Boolean).join(' · ')}
          />
        </button>
        <Button
          variant="outline"
          size="sm"
          aria-label={`${openLabel} ${member.name}`}
          onClick={() => onOpen(id)}
        >
          {openLabel}
        </Button>
      </div>
    ))}
    {!bots.length && (
      <div className="flex flex-wrap items-center gap-3 text-muted-foreground">
        <Bot />
        <p className="min-w-0 flex-1">
          No bots yet.{canMake && ' Type /bot in a channel to make one.'}
        </p>
        {onMake && (
          <Button variant="outline" size="sm" onClick={onMake}>
            Make a bot
          </Button>
        )}
      </div>
    )}
  </SettingsSection>
);
