/*
 * Puts the inbox button in channel headers and keeps two components running in the background.
 */
import { InboxButton, KeepNews } from '#src/inbox/inbox-button.tsx';
import { TellRead } from '#src/inbox/tell-read.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const inbox: Feature = {
  channelHeader: { inbox: InboxButton },
  background: { inbox: KeepNews, badge: TellRead },
};
