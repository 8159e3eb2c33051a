/*
 * Registers the list of conversations, the friends page and the menu parts with the workspace,
 * under the regions where each is drawn.
 */
import { Conversations } from '#src/conversations/conversation-list.tsx';
import { FriendsHome } from '#src/conversations/friends-home.tsx';
import {
  ConversationNotifyItems,
  GroupPart,
  PersonOption,
  PersonPart,
} from '#src/conversations/menus.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const conversations: Feature = {
  navigation: { conversations: Conversations },
  screens: { friends: FriendsHome },
  conversationMenu: {
    notifications: ConversationNotifyItems,
    group: GroupPart,
    person: PersonPart,
  },
  channelOptions: { person: PersonOption },
};
