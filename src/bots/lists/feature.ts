/*
 * Hooks the bot lists into the workspace as one Feature object: a background component, a block
 * below the conversations, a menu item, two settings pages and a switcher row. The pages and their
 * sections are joined by key, so 'bots' and 'server-bots' must read the same in both maps. Making
 * a bot belongs to another feature and is reached through offer.
 */
import { Bot, Plus } from 'lucide-react';
import { BotFaces } from '#src/bots/lists/bot-faces.tsx';
import { OwnBotsPage } from '#src/bots/lists/own-bots-page.tsx';
import { OpenedBot, ServerBotsPage } from '#src/bots/lists/server-bots-page.tsx';
import { ArchiveItem } from '#src/bots/talking/archive-item.tsx';
import { messageBot } from '#src/bots/talking/message-bot.ts';
import { OwnBots } from '#src/bots/talking/own-bots.tsx';
import { succeeds } from '#src/lib/backend/failures.ts';
import { openSettings } from '#src/settings-state.ts';
import { offer } from '#src/workspace/features.ts';
import { can } from '#src/workspace/place-store.ts';
import type { Feature } from '#src/workspace/regions.ts';

/** Finding bots again, and talking with them apart from their channels. */
export const botLists: Feature = {
  background: { bots: BotFaces },
  belowConversations: { bots: OwnBots },
  conversationMenu: { archive: ArchiveItem },
  settingsPages: {
    bots: { label: 'Your bots', icon: Bot, group: 'Bots' },
    'server-bots': { label: 'Bots here', icon: Bot, group: 'server', Detail: OpenedBot },
  },
  settingsSections: {
    bots: {
      page: 'bots',
      View: OwnBotsPage,
      rows: [{ anchor: 'bots', label: 'Your bots', keywords: 'model face job' }],
    },
    'server-bots': {
      page: 'server-bots',
      View: ServerBotsPage,
      rows: [{ anchor: 'server-bots', label: 'Bots in this server', keywords: 'make a bot' }],
    },
  },
  switcherRows: {
    bot(place) {
      // Looked up when the row is built, since the offer may be absent; then there is no row.
      const setUpBot = offer('setUpBot');
      const { server, channel, me } = place;
      // A conversation has no server, so no row shows there, nor for guests or in channels of
      // another type than text.
      if (!setUpBot || !server || channel?.type !== 'text' || me?.isGuest) return;
      if (!can(place, 'can_create_bots')) return;
      return {
        label: `Make a bot in #${channel.name}`,
        icon: Plus,
        keywords: ['ai', 'create'],
        // The promise is left to succeeds, as onRun has nobody who waits for it.
        onRun: () => void succeeds(setUpBot(channel._id)),
      };
    },
  },
  appTargets: { bots: () => openSettings('server-bots') },
  offers: { messageBot },
};
