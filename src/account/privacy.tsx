/** Who may reach the person, and who may not. */

import { useState } from 'react';
import { shownName } from '#backend/records/person.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { live, rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { toggleBlock } from '#src/people/block.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/**
 * Shows the wish while a change is under way and what `me` says otherwise. Without a `me` the
 * switch counts as off.
 */
function DmPublic() {
  const isOn = usePlace(({ me }) => !!me?.dmPublic);
  /** Shows at once, until it is known what the backend has made of it. */
  const [wish, setWish] = useState<{ to: boolean }>();

  // Puts the wish on show, saves it, reads the person again and then lets go of the wish, which
  // hands the switch back to `isOn`. The wish has to outlast the refetch: dropped sooner, the
  // switch could jump back to the old value for a moment.
  async function change(to: boolean) {
    // A new object for each call, so that two changes to the same value can still be told apart by
    // identity.
    const mine = { to };
    setWish(mine);
    await succeeds(rpc.users.setProfile({ dmPublic: to }), 'Something went wrong.');
    // Another device may have changed it back before this one heard of it.
    await live.query('users.current').refetch();
    // When the switch goes on and quickly off again, the first call finds the second call's object
    // here and leaves it alone; the second then clears its own.
    setWish((latest) => (latest === mine ? undefined : latest));
  }

  return (
    <SettingsSection title="Public servers" anchor="dm-public">
      <SettingSwitch
        label="Let people from public servers message me"
        hint="With this off, people you share only a public server with can't start a DM with you or see when you're online."
        checked={wish?.to ?? isOn}
        onCheckedChange={change}
      />
    </SettingsSection>
  );
}

export const dmPublic: Section = { page: 'profile', View: DmPublic };

function Blocked() {
  const blocked = useQuery('users.blocked');
  const retry = useRetry(blocked);
  // `data` decides what stands here: rows for the people in it, a sentence for an empty list, and
  // without data a box with a least height that takes the failure line once loading has failed. An
  // empty list is still data, so the last two don't show together.
  return (
    <SettingsSection
      anchor="blocked"
      title="Blocked people"
      description="They can't DM you, add you to a group DM or call you, and their mentions don't notify you. They aren't told."
    >
      {blocked.data?.map((person) => (
        <SettingAction
          key={person.id}
          id={`blocked-${person.id}`}
          label={shownName(person)}
          hint={`@${person.name}`}
          action="Unblock"
          onClick={() => toggleBlock(person.id, person.name)}
        />
      ))}
      {blocked.data?.length === 0 && (
        <p>Nobody. Block someone from their card or your DM with them.</p>
      )}
      {!blocked.data && (
        <div className="min-h-11">
          {retry.failed && <LoadFailedLine what="whom you blocked" {...retry} />}
        </div>
      )}
    </SettingsSection>
  );
}

export const blocked: Section = {
  page: 'profile',
  View: Blocked,
  rows: [{ anchor: 'blocked', label: 'Blocked people', keywords: 'block unblock dm call privacy' }],
};
