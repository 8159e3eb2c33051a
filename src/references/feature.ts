/*
 * Plugs references into the workspace: the providers around the app, a source for each of four
 * kinds, and the targets that links in texts can open. Nothing runs on loading; the targets act
 * when called.
 */
import { AppTargets, EmojiOfServer, LiveReferences } from '#src/references/contexts.tsx';
import { bot, channel, person, project } from '#src/references/sources.ts';
import { openSettings } from '#src/settings-state.ts';
import { offer } from '#src/workspace/features.ts';
import { getPlace } from '#src/workspace/place.ts';
import { isManager } from '#src/workspace/place-store.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { toast } from '#storybook/src/lib/toast.ts';

export const references: Feature = {
  contexts: { apps: AppTargets, references: LiveReferences, emoji: EmojiOfServer },
  references: { person, bot, channel, project },
  appTargets: {
    members: () => openSettings('server-people'),
    // Does nothing if no feature offers to invite people.
    invite: () => offer('invitePeople')?.(),
    'server-settings'() {
      // The place is read at the moment of opening, so a role that has changed since the link was
      // drawn counts.
      if (isManager(getPlace())) openSettings('server');
      else toast.error("Only the server's owner and admins can open its settings.");
    },
  },
};
