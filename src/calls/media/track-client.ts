/**
 * Sends and receives named tracks through the relay, over one connection at a time. When that fails
 * it opens another one, and sends and receives everything anew.
 */
import { RpcError, type RpcReply } from '#realtime/rpc.ts';
import { watchSilence } from '#src/calls/media/watch-silence.ts';
import type { Way } from '#src/calls/media/way.ts';

/** Where a track is found: whose session sends it, and under which name. */
export type SentTrack = { session: string; name: string };

type TrackClientOptions = {
  prefix: string;
  headers?: Record<string, string> | undefined;
  /** Which call: all requests carry it. */
  room: string;
  iceServers?: RTCIceServer[] | undefined;
  /** The first connection, and every one that takes its place. */
  onConnection(connection: RTCPeerConnection): void;
  /** Told whenever sound can flow, and when it can't. */
  way: Pick<Way, 'find' | 'lose'>;
  /** The relay says no: trying again would change nothing. */
  onRefused(refusal: RpcError): void;
};

type Outgoing = {
  track: MediaStreamTrack;
  encodings: RTCRtpEncodingParameters[];
  sent(to: SentTrack): void;
  line?: RTCRtpTransceiver | undefined;
  /** The browser refuses two changes of one sender at a time. */
  changes: Promise<void>;
};

type Incoming = SentTrack & {
  arrived(track: MediaStreamTrack): void;
  line?: RTCRtpTransceiver | undefined;
  tries: number;
};

/** How long a connection that falls silent may take to speak again. */
const SILENT_MS = 3_000;
/** Whoever asks for longer than this is told that the way is lost. */
const LATE_MS = 4_000;
/** What doesn't come about by then never will. */
const SLOW_MS = 10_000;
const RETRY_MS = 250;
const LONGEST_RETRY_MS = 5_000;

/** A track may be listed a moment before the relay has it. */
const TRIES = 8;

export type TrackClient = ReturnType<typeof createTrackClient>;
export type Push = ReturnType<TrackClient['push']>;

export function createTrackClient(options: TrackClientOptions) {
  const { prefix, headers, room, iceServers, onConnection, way, onRefused } = options;
  const outgoing = new Set<Outgoing>();
  const incoming = new Set<Incoming>();
  let current: RTCPeerConnection | undefined;
  let session = '';
  /** The session before, while another one is being opened. */
  let last = '';
  let failures = 0;
  let queue = Promise.resolve();
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let isSilent = false;
  let stopListening = () => {};

  async function ask<Answer>(path: string, body: object, last = false): Promise<Answer> {
    const address = `${prefix}/sessions${path}?room=${encodeURIComponent(room)}`;
    // Were it marked as JSON, the browser would ask the backend each time whether it may.
    const options = { method: 'POST', headers, body: JSON.stringify(body), keepalive: last };
    const response = await fetch(address, options);
    const answer = await response.json().catch(() => ({}));
    if (response.ok) return answer;
    const { error } = answer as RpcReply;
    throw new RpcError(
      response.status,
      error ?? { code: 'INTERNAL', message: `HTTP ${response.status}` },
    );
  }

  /** One exchange at a time. What a replaced connection still had to do is dropped. */
  function inTurn(exchange: (connection: RTCPeerConnection) => Promise<void>) {
    const connection = current;
    const isCurrent = () => connection !== undefined && connection === current;
    queue = queue
      .then(() => (connection && isCurrent() ? inTime(connection, exchange) : undefined))
      .catch((failure) => {
        if (!isCurrent()) return;
        // It forgets its sessions when it is started again, and a new one will do.
        const isLost = failure instanceof RpcError && failure.status === 404 && session;
        if (failure instanceof RpcError && failure.status < 500 && !isLost) onRefused(failure);
        else recover();
      });
  }

  async function inTime(
    connection: RTCPeerConnection,
    exchange: (connection: RTCPeerConnection) => Promise<void>,
  ) {
    const ifCurrent = (act: () => void) => () => void (connection === current && act());
    const late = setTimeout(ifCurrent(way.lose), LATE_MS);
    const tooLate = setTimeout(ifCurrent(recover), SLOW_MS);
    try {
      await exchange(connection);
      if (connection === current) judge(connection);
    } finally {
      clearTimeout(late);
      clearTimeout(tooLate);
    }
  }

  function judge({ connectionState }: RTCPeerConnection) {
    if (connectionState === 'connected' && !isSilent) way.find();
  }

  function drop() {
    stopListening();
    clearTimeout(waiting);
    current?.close();
    current = undefined;
    // An exchange that gets no answer holds up nobody.
    queue = Promise.resolve();
    for (const each of [...outgoing, ...incoming]) each.line = undefined;
  }

  function recover() {
    way.lose();
    drop();
    waiting = setTimeout(connect, Math.min(RETRY_MS * 2 ** failures++, LONGEST_RETRY_MS));
  }

  function hurry() {
    if (outgoing.size) recover();
    // Somebody is still being asked whether the microphone may be used.
    else waiting = setTimeout(hurry, SLOW_MS);
  }

  function connect() {
    const connection = new RTCPeerConnection({ iceServers, bundlePolicy: 'max-bundle' });
    current = connection;
    waiting = setTimeout(hurry, SLOW_MS);
    const follow = () => {
      if (connection !== current) return;
      const state = connection.connectionState;
      if (state === 'failed') {
        recover();
      } else if (state === 'disconnected' || (state === 'connected' && isSilent)) {
        way.lose();
        clearTimeout(waiting);
        waiting = setTimeout(recover, SILENT_MS);
      } else if (state === 'connected') {
        clearTimeout(waiting);
        failures = 0;
        way.find();
      }
    };
    connection.onconnectionstatechange = follow;
    isSilent = false;
    stopListening = watchSilence(connection, (now) => {
      isSilent = now;
      follow();
    });
    inTurn(open);
    inTurn(sendNew);
    inTurn(receiveNew);
  }

  async function open(connection: RTCPeerConnection) {
    session = '';
    const opened = await ask<{ session: string }>('', { replaces: last || undefined });
    if (connection !== current) return end(opened.session);
    session = last = opened.session;
    onConnection(connection);
  }

  const end = (id: string) => ask(`/${id}/end`, {}, true).then(ignore, ignore);

  async function sendNew(connection: RTCPeerConnection) {
    const fresh = [...outgoing].filter(({ line }) => !line);
    if (!fresh.length) return;
    const named = fresh.map((each) => {
      const { track, encodings: sendEncodings } = each;
      each.line = connection.addTransceiver(track, { direction: 'sendonly', sendEncodings });
      return { each, line: each.line, name: crypto.randomUUID() };
    });
    await connection.setLocalDescription();
    const { answer } = await ask<{ answer: string }>(`/${session}/send`, {
      offer: connection.localDescription?.sdp,
      tracks: named.map(({ line, name }) => ({ mid: line.mid, name })),
    });
    await connection.setRemoteDescription({ type: 'answer', sdp: answer });
    for (const { each, name } of named) {
      // It may have changed meanwhile.
      apply(each);
      if (outgoing.has(each)) each.sent({ session, name });
    }
  }

  async function receiveNew(connection: RTCPeerConnection) {
    const fresh = [...incoming].filter(({ line }) => !line);
    if (!fresh.length) return;
    const { mids, offer } = await ask<{ mids: (string | null)[]; offer?: string }>(
      `/${session}/receive`,
      { tracks: fresh.map(({ session, name }) => ({ session, name })) },
    );
    if (offer) {
      await connection.setRemoteDescription({ type: 'offer', sdp: offer });
      await connection.setLocalDescription();
      await ask(`/${session}/answer`, { answer: connection.localDescription?.sdp });
    }
    for (const [index, each] of fresh.entries()) {
      const mid = mids[index];
      each.line = mid ? connection.getTransceivers().find((line) => line.mid === mid) : undefined;
      if (!incoming.has(each)) closeLine(each.line);
      else if (each.line) each.arrived(each.line.receiver.track);
      else if (each.tries++ < TRIES) setTimeout(() => inTurn(receiveNew), RETRY_MS * each.tries);
    }
  }

  function closeLine(line: RTCRtpTransceiver | undefined) {
    if (!line) return;
    inTurn(async (connection) => {
      if (line.currentDirection === 'stopped') return;
      line.stop();
      await connection.setLocalDescription();
      const offer = connection.localDescription?.sdp;
      const { answer } = await ask<{ answer: string }>(`/${session}/close`, { offer });
      await connection.setRemoteDescription({ type: 'answer', sdp: answer });
    });
  }

  /** Brings the sender in line with what is to be sent, once the changes before have passed. */
  function apply(each: Outgoing): Promise<void> {
    const { line } = each;
    each.changes = each.changes.then(async () => {
      const sender = line?.sender;
      if (!sender || line !== each.line) return;
      try {
        if (sender.track !== each.track) await sender.replaceTrack(each.track);
        const parameters = sender.getParameters();
        const isDone = parameters.encodings.every(
          ({ active }, index) => active === (each.encodings[index]?.active ?? true),
        );
        if (isDone) return;
        for (const [index, encoding] of parameters.encodings.entries()) {
          encoding.active = each.encodings[index]?.active ?? true;
        }
        await sender.setParameters(parameters);
      } catch (failure) {
        // A connection that was closed meanwhile has no use for it.
        if (line === each.line) console.warn("[sfu] couldn't change what is sent:", failure);
      }
    });
    return each.changes;
  }

  connect();

  return {
    /** `sent` is called again whenever the track has moved to another session. */
    push(track: MediaStreamTrack, encodings: RTCRtpEncodingParameters[], sent: Outgoing['sent']) {
      const each: Outgoing = { track, encodings, sent, changes: Promise.resolve() };
      outgoing.add(each);
      inTurn(sendNew);
      return {
        replace(next: MediaStreamTrack) {
          each.track = next;
          return apply(each);
        },
        /** A paused track sends no packets at all. */
        setActive(active: boolean) {
          each.encodings = each.encodings.map((encoding) => ({ ...encoding, active }));
          return apply(each);
        },
      };
    },

    /** `arrived` is called again after an outage, with another track. */
    pull(from: SentTrack, arrived: Incoming['arrived']) {
      const each: Incoming = { ...from, arrived, tries: 0 };
      incoming.add(each);
      inTurn(receiveNew);
      return () => {
        if (incoming.delete(each)) closeLine(each.line);
      };
    },

    /** The backend is there: asks whether the relay still knows the session. If not, a new one is opened. */
    check() {
      if (current) inTurn(async () => void (await ask(`/${session}/receive`, { tracks: [] })));
      else {
        clearTimeout(waiting);
        connect();
      }
    },

    close() {
      drop();
      if (last) void end(last);
    },
  };
}

const ignore = () => {};
