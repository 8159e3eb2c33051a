import { InboxButton } from '#src/inbox/inbox-button.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const inbox: Feature = { channelHeader: { inbox: InboxButton } };
