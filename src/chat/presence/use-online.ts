import { useEffect } from 'react';
import type { Release } from '#common/releases.ts';
import { tellBackendUpdated } from '#src/chat/notices.ts';
import { keepPresence } from '#src/chat/presence/heartbeat.ts';
import { desktop } from '#src/desktop.tsx';
import { rpc, session } from '#src/lib/backend/link.ts';

/** Shows the person as online for as long as this window lives. */
export function stayOnline(): Release {
  return keepPresence({
    quietMs: desktop()?.idleMs,
    beat: rpc.presence.heartbeat,
    end: (window) => {
      // With their session, the backend has let go of the person already.
      if (session.signedOut()) return;
      // It notices by itself when nothing is heard any more.
      rpc.presence.offline(window).catch(() => {});
    },
    backendUpdated: tellBackendUpdated,
  });
}

/** The signed-in workspace calls it once. */
export function useOnline() {
  useEffect(stayOnline, []);
}
