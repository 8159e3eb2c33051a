/*
 * Everything the channels add to the workspace is gathered in one object, keyed by the region it
 * fills, so the workspace can draw these parts by region and name.
 */
import { Hash, MessagesSquare } from 'lucide-react';
import { ServerChannels } from '#src/channels/channel-list.tsx';
import { ChannelNotifyItems, ManageItems, ManageOptions } from '#src/channels/channel-menus.tsx';
import { ChannelScreen } from '#src/channels/channel-screen.tsx';
import { createCategory, createChannel } from '#src/channels/dialogs/create-channel.tsx';
import { EmptyServer } from '#src/channels/empty-server.tsx';
import { HeaderOptions, HeaderTrailing } from '#src/channels/header-options.tsx';
import { OpenRoom } from '#src/channels/open-room.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/**
 * The inner names are looked up as strings: `HeaderOptions` shows its menu to a manager only if it
 * finds `manage` under `channelOptions`. Voice isn't among the kinds here, so it has to come from
 * another feature.
 */
export const channels: Feature = {
  navigation: { channels: ServerChannels },
  mainPane: { room: OpenRoom },
  screens: { channel: ChannelScreen, emptyServer: EmptyServer },
  channelHeader: { options: HeaderOptions, members: HeaderTrailing },
  channelMenu: { notifications: ChannelNotifyItems, manage: ManageItems },
  channelOptions: { manage: ManageOptions },
  channelKinds: { text: { icon: Hash }, forum: { icon: MessagesSquare } },
  offers: { createChannel, createCategory },
};
