/** What can be done from anywhere. A row shows where its feature is there. */
import {
  Bot,
  Circle,
  Compass,
  MessageCirclePlus,
  Pencil,
  Plus,
  Settings,
  UserPlus,
  Users,
} from 'lucide-react';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { entryOf, offer } from '#src/workspace/features.ts';
import { isManager, managesChannels, mayInvite } from '#src/workspace/place-store.ts';
import type { Feature, SettingsPageId, SwitcherRow } from '#src/workspace/regions.ts';
import { formatShortcut } from '#weftkit/core/foundation/platform/shortcut-text.ts';

const row = (look: Omit<SwitcherRow, 'onRun' | 'items'>, onRun: (() => void) | undefined) =>
  onRun && { ...look, onRun };

const page = (name: SettingsPageId) => entryOf('settingsPages', name) && (() => openSettings(name));

const setStatus = (
  status: 'online' | 'idle' | 'dnd' | 'invisible',
  label: string,
): SwitcherRow & { id: string } => ({
  id: `status-${status}`,
  label,
  icon: Circle,
  onRun: () => void succeeds(rpc.users.setProfile({ status }), 'Something went wrong.'),
});

export const switcherRows: Feature['switcherRows'] = {
  message: () =>
    row(
      {
        label: 'New message',
        icon: MessageCirclePlus,
        keywords: ['dm', 'group', 'chat', 'call'],
      },
      offer('newChat'),
    ),
  invite: (place) =>
    place.server && isManager(place) && mayInvite(place)
      ? row(
          {
            label: `Invite people to ${place.server.name}`,
            icon: UserPlus,
            keywords: ['add', 'link', 'friends'],
            confirm: 'Makes a link that lets people in',
          },
          offer('invitePeople'),
        )
      : undefined,
  channel(place) {
    const createChannel = offer('createChannel');
    return managesChannels(place)
      ? row(
          { label: 'Create a channel', icon: Plus, keywords: ['new', 'text', 'voice'] },
          createChannel && (() => createChannel()),
        )
      : undefined;
  },
  bots: (place) =>
    isManager(place) ? row({ label: 'Manage bots', icon: Bot }, page('server-bots')) : undefined,
  'server-settings': (place) =>
    isManager(place)
      ? row(
          { label: 'Server settings', icon: Settings, keys: formatShortcut('mod+shift+,') },
          page('server'),
        )
      : undefined,
  members: ({ server }) =>
    server &&
    row({ label: 'Show members', icon: Users, keywords: ['people'] }, page('server-people')),
  settings: () =>
    row(
      {
        label: 'Settings',
        icon: Settings,
        keywords: ['preferences', 'notifications', 'shortcuts', 'theme', 'voice'],
        keys: formatShortcut('mod+,'),
      },
      page('profile'),
    ),
  status: () => ({
    label: 'Set status',
    icon: Circle,
    keywords: ['online', 'idle', 'away', 'dnd', 'invisible'],
    items: [
      setStatus('online', 'Online'),
      setStatus('idle', 'Idle'),
      setStatus('dnd', 'Do not disturb'),
      setStatus('invisible', 'Invisible'),
    ],
  }),
  profile: () =>
    row(
      { label: 'Edit profile', icon: Pencil, keywords: ['name', 'avatar', 'photo'] },
      page('profile'),
    ),
  server: () =>
    row(
      { label: 'Create or join a server', icon: Plus, keywords: ['new', 'add'] },
      offer('addServer'),
    ),
  'find-server': () =>
    row(
      {
        label: 'Find a public server',
        icon: Compass,
        keywords: ['directory', 'public', 'discover', 'join'],
      },
      offer('findServer'),
    ),
};
