import { useSyncExternalStore } from 'react';
import { tellNotSent } from '#src/chat/notices.ts';
import { createOwnSends } from '#src/chat/sending/own-sends.ts';
import { createPendingSends, type PendingSends } from '#src/chat/sending/pending-sends.ts';
import { getUnsent, kept, placesUnsent, saveUnsent } from '#src/drafts/drafts.ts';
import { rpc, session, sockets } from '#src/lib/backend/link.ts';

const own = createOwnSends(sockets.onAccountChange, () =>
  createPendingSends({
    send: rpc.messages.send,
    settled: session.settled,
    tellFailure: tellNotSent,
    drafts: { getUnsent, saveUnsent, placesUnsent, kept },
  }),
);

/** What the signed-in person has on its way out. Every room of theirs is given it. */
export const usePendingSends = (): PendingSends => useSyncExternalStore(own.subscribe, own.current);
