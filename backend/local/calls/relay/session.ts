/**
 * One window's line to the relay. What it sends is passed on to other sessions as it comes, neither
 * decoded nor changed.
 */
import { randomInt } from 'node:crypto';
import {
  GenericNack,
  PictureLossIndication,
  ReceiverEstimatedMaxBitrate,
  type RtcpPacket,
  RtcpPayloadSpecificFeedback,
  RtcpRrPacket,
  RtcpSrPacket,
  RtcpTransportLayerFeedback,
  RtpHeader,
  type RtpPacket,
} from 'werift';
import { type Connection, openConnection } from '#backend/local/calls/relay/connection.ts';
import {
  CODECS,
  type Kind,
  type Line,
  readDescription,
  writeDescription,
} from '#backend/local/calls/relay/descriptions.ts';
import { createReception } from '#backend/local/calls/relay/reception.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

const REPORT_MS = 1000;
/**
 * The least time between two requests for a whole picture of the same track, however many viewers
 * ask for one.
 */
const KEY_FRAME_MS = 300;
/** Packets of a picture that are kept for whoever missed one. */
const KEPT = 512;

/** What may pass, each way. */
export type Passing = { sends: Record<Kind, boolean>; gets: Record<Kind, boolean> };

/**
 * Where each session starts, so packets are held back until `permit` is called.
 */
const NOTHING: Passing = {
  sends: { audio: false, video: false },
  gets: { audio: false, video: false },
};

/** A track that its page sends. */
export type Track = {
  /**
   * The same object as in the session's `lines`, not a copy: `closeLine` finds the tracks of a
   * line by identity.
   */
  line: Line & { ssrc: number };
  reception: ReturnType<typeof createReception>;
  /**
   * A ring by sequence number modulo KEPT, filled for video alone. Number 1512 lands in slot 488
   * and replaces number 1000.
   */
  recent: RtpPacket[];
  /**
   * Lines of the sessions that receive this track. `answer` adds them, `closeLine` takes them out.
   */
  takers: Set<Taker>;
  askKeyFrame(): void;
};

type Taker = { pass(packet: RtpPacket): void; tell(report: RtcpSrPacket): void };
/**
 * With `from` and `taker` a line passes somebody else's track on to this page. Without them it is
 * one the page offered itself.
 */
type OwnLine = Line & { from?: Track; taker?: Taker };

export type RelaySession = Awaited<ReturnType<typeof openSession>>;

/**
 * Media arrives in `hear`, which finds the track by its ssrc and hands the packet to the takers;
 * these send it out on their own session's connection. Feedback goes the other way through `heed`.
 * A track exists once `send` has named it, and flows to another page after that page's `receive`
 * and `answer`.
 */
export async function openSession() {
  const lines: OwnLine[] = [];
  const tracks = new Map<string, Track>();
  const bySsrc = new Map<number, Track>();
  let passing = NOTHING;
  let version = 0;
  const connection: Connection = await openConnection({ rtp: hear, rtcp: heed });
  const reports = setInterval(report, REPORT_MS);

  function hear(packet: RtpPacket) {
    const track = bySsrc.get(packet.header.ssrc);
    if (!track) return;
    const { kind } = track.line;
    // Counted before the permission is looked at, so the reports to a silenced page don't show its
    // packets as lost.
    track.reception.count(packet.header);
    if (!passing.sends[kind]) return;
    // Stored after the permission check, so a later request for a lost packet can't bring back a
    // picture that was held back.
    if (kind === 'video') track.recent[packet.header.sequenceNumber % KEPT] = packet;
    for (const taker of track.takers) taker.pass(packet);
  }

  function heed(packet: RtcpPacket) {
    if (packet instanceof RtcpSrPacket) {
      const track = bySsrc.get(packet.ssrc);
      track?.reception.hear(packet);
      // Timestamps are passed on unchanged, so the sender's clock information still fits them. The
      // takers need to put just their own ssrc on it.
      for (const taker of track?.takers ?? []) taker.tell(packet);
      return;
    }
    const { feedback } = packet as { feedback?: unknown };
    // Feedback from the page names the ssrc that `receive` made up for the line, not the one the
    // original sender uses.
    const passed = (ssrc: number) => lines.find((line) => line.from && line.ssrc === ssrc);
    if (
      packet instanceof RtcpPayloadSpecificFeedback &&
      feedback instanceof PictureLossIndication
    ) {
      passed(feedback.mediaSsrc)?.from?.askKeyFrame();
    } else if (packet instanceof RtcpTransportLayerFeedback && feedback instanceof GenericNack) {
      const line = passed(feedback.mediaSourceSsrc);
      for (const number of feedback.lost) {
        const kept = line?.from?.recent[number % KEPT];
        // The slot may be empty or hold a packet 512 numbers away, hence the comparison. Resending
        // through the taker gives the packet this line's ssrc and payload number, and respects
        // what the page may get.
        if (kept?.header.sequenceNumber === number) line?.taker?.pass(kept);
      }
    }
  }

  function report() {
    const infos = [...bySsrc.values()].flatMap(({ reception }) => reception.report() ?? []);
    // Also with nothing to tell: by its silence a page knows that the way is lost.
    connection.sendRtcp(new RtcpRrPacket({ ssrc: 1, reports: infos }));
    const pictures = [...bySsrc.values()].filter(({ line }) => line.kind === 'video');
    if (!pictures.length) return;
    const ssrcFeedbacks = pictures.map(({ line }) => line.ssrc);
    // 9.6 Mbit/s: on one machine there is room for all.
    const room = { brExp: 6, brMantissa: 150_000, ssrcNum: ssrcFeedbacks.length, ssrcFeedbacks };
    const feedback = new ReceiverEstimatedMaxBitrate({ senderSsrc: 1, mediaSsrc: 0, ...room });
    connection.sendRtcp(new RtcpPayloadSpecificFeedback({ feedback }));
  }

  function describe(type: 'offer' | 'answer') {
    const { side, candidates } = connection;
    const described = lines.map((line) => ({ ...line, sends: !!line.from }));
    // The version rises with each description, offer or answer, as SDP wants it for a changed
    // session.
    return writeDescription({ type, version: ++version, side, candidates, lines: described });
  }

  // The line stays in its place, marked as closed, because both sides match lines by position. The
  // comparisons by identity keep a name or ssrc that a newer track has taken over since.
  function closeLine(line: OwnLine) {
    line.closed = true;
    if (line.taker) line.from?.takers.delete(line.taker);
    for (const [name, track] of tracks) if (track.line === line) tracks.delete(name);
    if (line.ssrc && bySsrc.get(line.ssrc)?.line === line) bySsrc.delete(line.ssrc);
  }

  /** Takes the page's offer, in which it begins to send or closes lines. */
  function take(offer: string) {
    const { lines: offered, side } = readDescription(offer);
    for (const [index, next] of offered.entries()) {
      // An open line that is offered again is left as it is, with its track and takers. Just a new
      // position or a closed one takes the new line.
      const line = lines[index];
      if (line && next.closed) closeLine(line);
      else if (!line || line.closed) lines[index] = next;
    }
    connection.meet(side);
    return describe('answer');
  }

  return {
    track: (name: string) => tracks.get(name),
    heard: connection.heard,

    /** Nothing passes before this says so. */
    permit(next: Passing) {
      const before = passing;
      passing = next;
      // Whoever begins to see somebody begins with a whole picture.
      if (next.gets.video && !before.gets.video) for (const { from } of lines) from?.askKeyFrame();
      if (next.sends.video && !before.sends.video) {
        for (const track of tracks.values()) track.askKeyFrame();
      }
    },

    send(offer: string, named: readonly { mid: string; name: string }[]) {
      // Has to come first: the lines that the names refer to are put in place by it.
      const answer = take(offer);
      for (const { mid, name } of named) {
        const line = lines.find((each) => each.mid === mid && !each.closed);
        if (!line?.ssrc) {
          throw new Refusal(400, 'BAD_REQUEST', `The offer sends nothing on line "${mid}".`);
        }
        const { ssrc, kind } = line;
        let asked = 0;
        const track: Track = {
          line: line as Line & { ssrc: number },
          reception: createReception(ssrc, CODECS[kind].clock),
          recent: [],
          takers: new Set(),
          askKeyFrame() {
            // Sound has no key frames. For video, viewers who ask within 300 ms of the last
            // request share the picture it brings.
            if (kind === 'audio' || performance.now() - asked < KEY_FRAME_MS) return;
            asked = performance.now();
            const feedback = new PictureLossIndication({ senderSsrc: 1, mediaSsrc: ssrc });
            connection.sendRtcp(new RtcpPayloadSpecificFeedback({ feedback }));
          },
        };
        tracks.set(name, track);
        bySsrc.set(ssrc, track);
      }
      return answer;
    },

    /** Offers the tracks of others to the page. Gives a line's name for each, in their order. */
    receive(wanted: readonly Track[]) {
      const mids = wanted.map((from) => {
        const { kind } = from.line;
        // Starts at 1 because an ssrc of 0 would count as none wherever it is tested for truth.
        const ssrc = randomInt(1, 2 ** 32);
        // Takes the number the page already uses for this kind, or else the default, 111 for audio
        // and 96 for video. The page's answer may still change it.
        const payload = lines.find((each) => each.kind === kind)?.payload ?? CODECS[kind].payload;
        const line: OwnLine = { kind, mid: `r${ssrc}`, payload, closed: false, ssrc, from };
        line.taker = {
          pass({ header, payload: content }) {
            if (!passing.gets[kind]) return;
            const { marker, sequenceNumber, timestamp } = header;
            // The sequence number stays the sender's, which is what lets `heed` find a lost packet
            // in `recent`. The payload number is read anew for each packet, as `answer` sets it
            // after this taker is made.
            const next = { marker, sequenceNumber, timestamp, ssrc, payloadType: line.payload };
            connection.sendRtp(content, new RtpHeader({ version: 2, ...next }));
          },
          tell: ({ senderInfo }) =>
            connection.sendRtcp(new RtcpSrPacket({ ssrc, senderInfo, reports: [] })),
        };
        // A description can't drop a line, so closed places are used again to keep it from
        // growing. With open, closed, open the new line goes to index 1; with none closed it is
        // appended.
        const free = lines.findIndex(({ closed }) => closed);
        lines[free < 0 ? lines.length : free] = line;
        return line.mid;
      });
      return { mids, offer: describe('offer') };
    },

    /** The page's answer to that offer. Only now it is ready for what the lines bring. */
    answer(answer: string) {
      const { lines: answered, side } = readDescription(answer);
      for (const [index, { closed, payload }] of answered.entries()) {
        const line = lines[index];
        if (!line) continue;
        if (closed) closeLine(line);
        else if (line.from && line.taker && !line.from.takers.has(line.taker)) {
          line.payload = payload;
          line.from.takers.add(line.taker);
          line.from.askKeyFrame();
        }
      }
      connection.meet(side);
    },

    close: take,

    end() {
      clearInterval(reports);
      // Also takes this session's takers out of the tracks of others, which would otherwise go on
      // passing packets to an ended connection.
      for (const line of lines) closeLine(line);
      connection.end().catch(() => {});
    },
  };
}
