/** What can be done about somebody in a voice channel: for oneself, or as a moderator for all. */

import { useRef, useState } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { shownName } from '#backend/records/person.ts';
import type { VoiceRosterEntry } from '#backend/records/voice.ts';
import { toastVoiceError } from '#src/calls/controller/voice-problem.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { getPrefs, savePrefs, usePref } from '#src/voice-prefs.ts';
import { usePlace } from '#src/workspace/place.ts';
import {
  ContextMenuCheckboxItem,
  ContextMenuItem,
  ContextMenuLabel,
  ContextMenuSeparator,
  ContextMenuSub,
  ContextMenuSubContent,
  ContextMenuSubTrigger,
} from '#storybook/src/components/ui/context-menu.tsx';
import { Slider } from '#storybook/src/components/ui/slider.tsx';

type PersonMenuProps = {
  member: VoiceRosterEntry;
  self: boolean;
  channel: ChannelRecord;
  /**
   * Shows the moderation items, also on the person's own entry.
   */
  moderates: boolean;
};

/**
 * Somebody else's entry gets the volume and mute of `OwnHearing`; one's own gets just the name.
 * With `self` set and `moderates` not, nothing but that name would remain, which is why the roster
 * row offers no menu in that case.
 */
export const PersonMenu = ({ member, self, channel, moderates }: PersonMenuProps) => (
  <>
    {self ? (
      <ContextMenuLabel>{shownName(member)}</ContextMenuLabel>
    ) : (
      <OwnHearing member={member} />
    )}
    {moderates && (
      <>
        {!self && <ContextMenuSeparator />}
        <ModerationItems member={member} channel={channel} />
      </>
    )}
  </>
);

/** How the person hears them. Nobody else is told. */
function OwnHearing({ member }: { member: VoiceRosterEntry }) {
  const { id } = member;
  const name = shownName(member);
  // Saved as a factor, shown in percent: 0.9 becomes 90, and no entry means 100. Rounding removes
  // what floating point adds, as in 0.55 * 100.
  const saved = usePref(({ userVolumes }) => Math.round((userVolumes[id] ?? 1) * 100));
  const muted = usePref(({ userMutes }) => userMutes.includes(id));
  const slider = useRef<HTMLDivElement>(null);
  // Follows the thumb during a drag, while `saved` changes on commit. The label and the reset item
  // read this one, so they move along with the drag.
  const [volume, setVolume] = useState(saved);
  const [known, setKnown] = useState(saved);
  // When the saved volume changes, here or elsewhere, the slider takes it over during the render.
  // Remembering it in `known` makes this happen once per change; otherwise each render would undo
  // the drag or set state without end.
  if (known !== saved) {
    setKnown(saved);
    setVolume(saved);
  }

  function save(next: number) {
    // Takes this person out of the latest saved volumes and puts them back just for a value other
    // than the default. So 90 is stored as 0.9, while 100 leaves no entry behind.
    const { [id]: _, ...others } = getPrefs().userVolumes;
    savePrefs({ userVolumes: next === 100 ? others : { ...others, [id]: next / 100 } });
    setVolume(next);
  }

  // Removing the id before adding it keeps it from standing in the list twice.
  function mute(on: boolean) {
    const others = getPrefs().userMutes.filter((each) => each !== id);
    savePrefs({ userMutes: on ? [...others, id] : others });
  }

  return (
    <>
      <ContextMenuLabel className="flex justify-between gap-4">
        <span dir="auto" className="truncate">
          {name}
        </span>
        <span className="tabular-nums">{volume}%</span>
      </ContextMenuLabel>
      <ContextMenuItem
        aria-label="Volume"
        closeOnSelect={false}
        onSelect={() => slider.current?.querySelector('input')?.focus()}
      >
        {/* biome-ignore lint/a11y/noStaticElementInteractions: arrows move the slider, not through the menu */}
        <div
          ref={slider}
          onKeyDown={(event) => {
            // The other keys stop here, so the menu doesn't take arrows or letters for its own
            // navigation. Escape passes through, so the menu can still close from the slider.
            if (event.key !== 'Escape') event.stopPropagation();
          }}
          className="min-w-0 flex-1"
        >
          <Slider
            aria-label={`${name}'s volume`}
            min={0}
            max={200}
            step={5}
            value={[volume]}
            onValueChange={([next = volume]) => setVolume(next)}
            onValueCommit={([next = volume]) => save(next)}
          />
        </div>
      </ContextMenuItem>
      <ContextMenuSeparator />
      <ContextMenuCheckboxItem checked={muted} onCheckedChange={mute}>
        Mute for me
      </ContextMenuCheckboxItem>
      {volume !== 100 && (
        <ContextMenuItem inset onSelect={() => save(100)}>
          Reset volume
        </ContextMenuItem>
      )}
    </>
  );
}

/**
 * What a moderator changes for all. The checkmarks come from the roster entry, not from local
 * state, so they turn when the roster does and stay as they were if a call fails.
 */
function ModerationItems({ member, channel }: Pick<PersonMenuProps, 'member' | 'channel'>) {
  const { id: userId, mute, deaf } = member;
  const { server_id: serverId, _id: channelId } = channel;
  // The other voice channels of the open server, as targets to move the member to. With no server
  // open this is undefined, and with no other voice channel it is empty; both hide the submenu.
  const others = usePlace(({ server }) =>
    server?.channels
      .filter(({ type, _id }) => type === 'voice' && _id !== channelId)
      .map(({ _id: id, name }) => ({ id, name })),
  );
  // Each request goes through here: nobody waits for the result, but a failure shows as a toast
  // instead of an unhandled rejection.
  const attempt = (call: Promise<unknown>) =>
    void call.catch((error) => toastVoiceError("Couldn't update their voice", error));
  // Sends the one flag that was toggled, so the other isn't overwritten with what this window last
  // knew.
  const moderate = (change: { mute: boolean } | { deaf: boolean }) =>
    attempt(rpc.voice.moderate({ serverId, userId, ...change }));

  return (
    <>
      <ContextMenuCheckboxItem
        checked={mute}
        data-agent-confirm={`Decides whether anybody hears ${shownName(member)}`}
        onCheckedChange={(on) => moderate({ mute: on })}
      >
        Server mute
      </ContextMenuCheckboxItem>
      <ContextMenuCheckboxItem
        checked={deaf}
        data-agent-confirm={`Decides whether ${shownName(member)} hears anybody`}
        onCheckedChange={(on) => moderate({ deaf: on })}
      >
        Server deafen
      </ContextMenuCheckboxItem>
      {!!others?.length && (
        <ContextMenuSub>
          <ContextMenuSubTrigger inset>Move to</ContextMenuSubTrigger>
          <ContextMenuSubContent>
            {others.map(({ id, name }) => (
              <ContextMenuItem
                key={id}
                data-agent-confirm={`Moves ${shownName(member)} to ${name}`}
                onSelect={() => attempt(rpc.voice.move({ serverId, userId, channelId: id }))}
              >
                {name}
              </ContextMenuItem>
            ))}
          </ContextMenuSubContent>
        </ContextMenuSub>
      )}
      <ContextMenuItem
        inset
        variant="destructive"
        data-agent-confirm={`Takes ${shownName(member)} out of the call`}
        onSelect={() => attempt(rpc.voice.disconnect({ serverId, userId }))}
      >
        Disconnect
      </ContextMenuItem>
    </>
  );
}
