/*
 * Puts a row on the People page that leaves the settings and starts inviting, for whoever may
 * invite and isn't a guest.
 */
import { invitePeople } from '#src/servers/invite-people.tsx';
import { closeSettings } from '#src/settings-state.ts';
import { can } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

const Invite = () => (
  <SettingsSection>
    <SettingAction
      id="server-invite"
      label="Invite people"
      hint="Makes a link you can send."
      action="Invite"
      confirm="Makes a link that lets people in"
      onClick={() => {
        // Comes first, so that inviting doesn't start while the settings are still meant to be
        // open.
        closeSettings();
        invitePeople();
      }}
    />
  </SettingsSection>
);

export const invite: Section = {
  page: 'server-people',
  View: Invite,
  applies: (place) => can(place, 'can_invite') && !place.me?.isGuest,
  rows: [{ anchor: 'server-invite', label: 'Invite people', keywords: 'link add members' }],
};
