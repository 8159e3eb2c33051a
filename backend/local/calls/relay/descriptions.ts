/**
 * The session descriptions in which a page and the relay agree on what they send each other.
 *
 * They are written here because werift's own peer connection fails once a line was closed.
 */
import { Refusal } from '#backend/local/shared/refusal.ts';

export type Kind = 'audio' | 'video';

export const CODECS = {
  audio: {
    payload: 111,
    clock: 48_000,
    name: 'opus/48000/2',
    format: 'minptime=10;useinbandfec=1',
  },
  // Without a rate to begin with, a camera takes 14 s to get sharp.
  video: { payload: 96, clock: 90_000, name: 'VP8/90000', format: 'x-google-start-bitrate=1000' },
};

const FEEDBACK = ['nack', 'nack pli', 'goog-remb'];

/** What a line says of its track. Its number in the payload is whatever the page has chosen. */
export type Line = {
  kind: Kind;
  mid: string;
  payload: number;
  closed: boolean;
  /** The track's number: given by the page for what it sends, by the relay for what it passes on. */
  ssrc?: number | undefined;
};

/** How one side is reached, and known again. */
export type Side = { user: string; password: string; fingerprint: string };

const find = (text: string, pattern: RegExp) => pattern.exec(text)?.[1]?.trim();

export function readDescription(sdp: string): { lines: Line[]; side: Side } {
  const [head = '', ...media] = sdp.split(/\r\nm=/);
  const lines = media.map((text): Line => {
    const kind = text.startsWith('audio') ? 'audio' : 'video';
    const { name, payload } = CODECS[kind];
    const offered = [...text.matchAll(/a=rtpmap:(\d+) (\S+)/g)].find(
      ([, , codec]) => codec?.toLowerCase() === name.toLowerCase(),
    );
    return {
      kind,
      mid: find(text, /a=mid:(\S+)/) ?? '',
      payload: Number(offered?.[1] ?? payload),
      closed: /^\w+ 0 /.test(text) && !text.includes('a=bundle-only'),
      ssrc: Number(find(text, /a=ssrc:(\d+)/)) || undefined,
    };
  });
  const spoken = [media[lines.findIndex(({ closed }) => !closed)] ?? media[0], head].join('\r\n');
  const user = find(spoken, /a=ice-ufrag:(\S+)/);
  const password = find(spoken, /a=ice-pwd:(\S+)/);
  const fingerprint = find(spoken, /a=fingerprint:(.+)/);
  if (!user || !password || !fingerprint) {
    throw new Refusal(400, 'BAD_REQUEST', "That description can't be read.");
  }
  return { lines, side: { user, password, fingerprint } };
}

type Written = {
  type: 'offer' | 'answer';
  version: number;
  side: Side;
  candidates: readonly string[];
  lines: readonly (Line & { sends: boolean })[];
};

export function writeDescription({ type, version, side, candidates, lines }: Written): string {
  const open = lines.filter(({ closed }) => !closed);
  const media = lines.flatMap(({ kind, mid, payload, closed, sends, ssrc }) => {
    const { name, format } = CODECS[kind];
    const start = (port: number) => `m=${kind} ${port} UDP/TLS/RTP/SAVPF ${payload}`;
    const codec = `a=rtpmap:${payload} ${name}`;
    if (closed) return [start(0), 'c=IN IP4 0.0.0.0', `a=mid:${mid}`, 'a=inactive', codec];
    return [
      start(9),
      'c=IN IP4 0.0.0.0',
      `a=ice-ufrag:${side.user}`,
      `a=ice-pwd:${side.password}`,
      `a=fingerprint:${side.fingerprint}`,
      // The page begins the handshake, whoever offers.
      `a=setup:${type === 'offer' ? 'actpass' : 'passive'}`,
      `a=mid:${mid}`,
      `a=${sends ? 'sendonly' : 'recvonly'}`,
      'a=rtcp-mux',
      codec,
      `a=fmtp:${payload} ${format}`,
      ...(kind === 'video' ? FEEDBACK.map((each) => `a=rtcp-fb:${payload} ${each}`) : []),
      ...(sends ? [`a=msid:${ssrc} ${ssrc}`, `a=ssrc:${ssrc} cname:relay`] : []),
      ...candidates.map((each) => `a=candidate:${each}`),
    ];
  });
  return [
    'v=0',
    `o=- 1 ${version} IN IP4 127.0.0.1`,
    's=-',
    't=0 0',
    'a=ice-lite',
    `a=group:BUNDLE ${open.map(({ mid }) => mid).join(' ')}`,
    'a=msid-semantic: WMS *',
    ...media,
    '',
  ].join('\r\n');
}
