import { HEARTBEAT_MS } from '#common/limits.ts';
import type { Release } from '#common/releases.ts';
import type { Answer, Input } from '#realtime/procedure-types.ts';
import { type IdleOptions, watchIdle } from '#src/chat/presence/idle.ts';
import { newClientKey } from '#src/lib/backend/client-key.ts';

type HeartbeatOptions = Pick<IdleOptions, 'quietMs'> & {
  beat: (input: Input<'presence.heartbeat'>) => Promise<Answer<'presence.heartbeat'>>;
  end: (input: Input<'presence.offline'>) => void;
  /** The backend is another version than when this window began. */
  backendUpdated: () => void;
  page?: EventTarget;
};

/**
 * Keeps one presence session of the person alive, and ends it when released.
 *
 * The backend combines the sessions of all windows and devices.
 */
export function keepPresence(options: HeartbeatOptions): Release {
  const { quietMs, beat, end, backendUpdated, page = window } = options;
  const session = newClientKey();
  let version: string | undefined;
  let running = true;

  async function send() {
    // The next heartbeat makes up for one that is lost.
    const answer = await beat({ session, idle: idle.idle() }).catch(() => undefined);
    if (!running || !answer?.version) return;
    if (version && version !== answer.version) backendUpdated();
    version = answer.version;
  }

  const idle = watchIdle({ onChange: () => void send(), quietMs, target: page });
  const timer = setInterval(() => void send(), HEARTBEAT_MS);
  // A page that lives on after all is back with its next heartbeat.
  const leave = () => end({ session });
  page.addEventListener('pagehide', leave);
  void send();

  return () => {
    if (!running) return;
    running = false;
    clearInterval(timer);
    idle.stop();
    page.removeEventListener('pagehide', leave);
    end({ session });
  };
}
