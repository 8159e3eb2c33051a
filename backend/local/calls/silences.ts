/** Who may not speak in a server's voice channels, and who may not listen. */
import type { Backend } from '#backend/local/shared/backend.ts';
import { isTimedOut } from '#backend/local/shared/rights.ts';

/** A timeout silences, too. */
export function silenceOf(
  backend: Pick<Backend, 'tables' | 'now'>,
  serverId: string,
  personId: string,
): { mute: boolean; deaf: boolean } {
  const set = backend.tables.silences.get(`${serverId}/${personId}`);
  return {
    mute: set?.mute === true || isTimedOut(backend, serverId, personId),
    deaf: set?.deaf === true,
  };
}

export function setSilence(
  { tables }: Backend,
  serverId: string,
  personId: string,
  { mute, deaf }: { mute?: boolean | undefined; deaf?: boolean | undefined },
) {
  const key = `${serverId}/${personId}`;
  const set = tables.silences.get(key);
  const next = { mute: mute ?? set?.mute ?? false, deaf: deaf ?? set?.deaf ?? false };
  if (next.mute || next.deaf) {
    tables.silences.set(key, { server_id: serverId, person_id: personId, ...next });
  } else {
    tables.silences.delete(key);
  }
}

/** A server or an account is gone. */
export function forgetSilences({ tables }: Backend, id: string) {
  for (const [key, { server_id, person_id }] of tables.silences) {
    if (server_id === id || person_id === id) tables.silences.delete(key);
  }
}
