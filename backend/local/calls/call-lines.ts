/**
 * Who is in which call, window by window, and what passes between them.
 *
 * The relay holds what was decided here: a window that doesn't obey is neither heard nor seen.
 */
import { MOVE_MS } from '#backend/local/calls/moves.ts';
import type { Passing, RelaySession } from '#backend/local/calls/relay/session.ts';
import { createSignsOfLife } from '#backend/local/calls/signs-of-life.ts';
import { silenceOf } from '#backend/local/calls/silences.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { isTimedOut, sees } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { SfuTracks } from '#backend/records/voice.ts';
import { createSignal } from '#common/signal.ts';

// Windows announce themselves every 20 s: one announce may get lost.
const LEASE_MS = 50_000;

export type CallLine = {
  id: string;
  person_id: string;
  /** A voice channel's id, or "dm:" and a conversation's. */
  room: string;
  relay: RelaySession;
  /** The session that opened it. */
  login: string;
  signs: ReturnType<typeof createSignsOfLife>;
  /** Nothing before it was announced: nobody listens unseen. */
  said?: { tracks: SfuTracks; live: boolean };
  until: number;
  /** The line that broke, which this one takes the place of. */
  replaces?: string | undefined;
  /** When it goes, since its person is to be in another channel. */
  movedUntil?: number;
  /** Its person was sent away. It stays until they leave: cut, it would be taken for an outage. */
  isOut?: true;
  isTimedOut?: boolean;
  /** Strikes it off the list of open connections. */
  forget(): void;
};

/** Whoever is in a call. */
type SaidLine = CallLine & Required<Pick<CallLine, 'said'>>;

/** The channel or conversation behind a room. */
const placeIdOf = (room: string) => room.replace(/^dm:/, '');

const serverOf = ({ channels }: Tables, room: string) => channels.get(room)?.server_id;

/** A call that the person may be in. */
export function requireRoom({ tables }: Backend, personId: string, room: string) {
  const id = placeIdOf(room);
  const isCall =
    id === room ? tables.channels.get(id)?.type === 'voice' : tables.conversations.has(id);
  if (!isCall || !sees(tables, personId, id)) throw notFound('call');
}

export type CallLines = ReturnType<typeof createCallLines>;

export function createCallLines(backend: Backend) {
  const { tables, hub, now } = backend;
  const lines = new Map<string, CallLine>();
  const entered = createSignal<{ room: string; personId: string }>();
  const left = createSignal<{ room: string; personId: string }>();

  const isSaid = (line: CallLine): line is SaidLine => line.said !== undefined && !line.isOut;
  const inRoom = (room: string) =>
    [...lines.values()].filter(isSaid).filter((line) => line.room === room);
  const onServer = (serverId: string, personId: string) =>
    [...lines.values()].filter(
      ({ person_id, room }) => person_id === personId && serverOf(tables, room) === serverId,
    );

  function tell(room: string) {
    const server = serverOf(tables, room);
    hub.fire(server ? `voice:server:${server}` : `voice:dm:${placeIdOf(room)}`);
  }

  function passing(line: CallLine): Passing {
    const isIn = isSaid(line) && !line.movedUntil;
    const server = serverOf(tables, line.room);
    const { mute, deaf } = server
      ? silenceOf(backend, server, line.person_id)
      : { mute: false, deaf: false };
    return {
      // Who may not hear may not speak either.
      sends: { audio: isIn && !mute && !deaf, video: isIn },
      gets: { audio: isIn && !deaf, video: isIn },
    };
  }

  function cut(line: CallLine): boolean {
    if (!lines.delete(line.id)) return false;
    line.forget();
    line.relay.end();
    return true;
  }

  function remove(line: CallLine) {
    if (cut(line) && isSaid(line)) tellGone(line);
  }

  /** The person may still be there with another window. */
  function tellGone({ room, person_id: personId }: CallLine) {
    tell(room);
    if (!inRoom(room).some((other) => other.person_id === personId)) left.emit({ room, personId });
  }

  function sendOut(line: CallLine) {
    if (line.isOut) return;
    line.isOut = true;
    line.until = now() + LEASE_MS;
    line.relay.permit(passing(line));
    if (line.said) tellGone(line);
  }

  /** Looks at everybody's rights again, and at what has run out. */
  function look() {
    for (const line of [...lines.values()]) {
      if (line.until <= now() || line.signs.isGone()) {
        remove(line);
        continue;
      }
      const isOver = line.movedUntil !== undefined && line.movedUntil <= now();
      if (isOver || !sees(tables, line.person_id, placeIdOf(line.room))) sendOut(line);
      line.relay.permit(passing(line));
      const server = serverOf(tables, line.room) ?? '';
      const wasTimedOut = line.isTimedOut;
      line.isTimedOut = isTimedOut(backend, server, line.person_id);
      // It ends without anybody's doing.
      if (wasTimedOut && !line.isTimedOut) {
        hub.fire(`members:user:${line.person_id}`, `voice:server:${server}`);
      }
    }
  }

  const stopDoubting = backend.lines.ended.listen(({ kind, session }) => {
    if (kind === 'call') return;
    for (const { login, signs } of lines.values()) if (login === session) signs.doubt();
  });

  return {
    entered,
    left,
    look,
    inRoom,
    /** Where somebody is in voice on a server. */
    onServer: (serverId: string, personId: string) => onServer(serverId, personId).filter(isSaid),

    /** Where they are about to be. */
    coming: (serverId: string, personId: string) =>
      onServer(serverId, personId).filter(({ said, isOut }) => !said && !isOut),

    open(line: Pick<CallLine, 'person_id' | 'room' | 'relay' | 'login' | 'replaces'>): string {
      const id = crypto.randomUUID();
      const forget = backend.lines.add({
        kind: 'call',
        session: line.login,
        close: () => remove(opened),
        silence: () => line.relay.end(),
      });
      const signs = createSignsOfLife(line.relay, now);
      const opened: CallLine = { ...line, id, signs, until: now() + LEASE_MS, forget };
      lines.set(id, opened);
      return id;
    },

    /** A line that the person may use: their own. */
    require(personId: string, room: string, id: string): CallLine {
      const line = lines.get(id);
      if (line?.person_id !== personId || line.room !== room) throw notFound('call');
      return line;
    },

    find: (id: string) => lines.get(id),

    /** What somebody in the room sends under that name. */
    track(room: string, id: string, name: string) {
      const line = lines.get(id);
      return line?.room === room ? line.relay.track(name) : undefined;
    },

    announce(
      personId: string,
      room: string,
      id: string,
      { tracks, live }: { tracks?: SfuTracks | undefined; live?: boolean | undefined },
    ) {
      const line = lines.get(id);
      if (line?.person_id === personId && line.isOut) throw disconnected();
      requireRoom(backend, personId, room);
      // The relay was started anew and doesn't know it. The window notices, and comes with another.
      if (line?.person_id !== personId || line.room !== room) return;
      const before = line.said;
      const said = {
        tracks: tracks ?? before?.tracks ?? {},
        live: live ?? before?.live ?? false,
      };
      line.said = said;
      line.until = now() + LEASE_MS;
      if (JSON.stringify(said) === JSON.stringify(before)) return;
      tell(room);
      if (before) return;
      entered.emit({ room, personId });
      line.relay.permit(passing(line));
      for (let old = lines.get(line.replaces ?? ''); old; old = lines.get(old.replaces ?? '')) {
        if (old.person_id === personId) remove(old);
      }
    },

    leave(personId: string, id: string) {
      const line = lines.get(id);
      if (line?.person_id === personId) remove(line);
    },

    sendOut,

    /** Silences somebody's lines on a server until their windows have followed to that channel. */
    lead(serverId: string, personId: string, channelId: string) {
      for (const line of onServer(serverId, personId).filter(isSaid)) {
        if (line.room === channelId) delete line.movedUntil;
        else line.movedUntil = now() + MOVE_MS;
        line.relay.permit(passing(line));
      }
      hub.fire(`members:user:${personId}`);
    },

    close() {
      stopDoubting();
      // Nobody has left: they come back once there is a backend again.
      for (const line of [...lines.values()]) cut(line);
    },
  };
}

export const disconnected = () => forbidden('You were disconnected from voice');
