/*
 * Gathers the account's bars and settings sections into one Feature; a section's key, such as
 * 'account', is what openSettings is called with.
 */
import { account } from '#src/account/account.tsx';
import { EmailBar, GuestBar, OwnershipBar } from '#src/account/banners.tsx';
import { blocked, dmPublic } from '#src/account/privacy.tsx';
import { profile } from '#src/account/profile.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const ownAccount: Feature = {
  banners: { guest: GuestBar, email: EmailBar, ownership: OwnershipBar },
  settingsSections: { profile, account, 'dm-public': dmPublic, blocked },
};
