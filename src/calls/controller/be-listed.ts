/** Tells the backend that the person is in a call, and what they send, for as long as they are. */
import { every } from '#realtime/clock.ts';
import { RpcError } from '#realtime/rpc.ts';
import type { JoinedCall, VoiceIo } from '#src/calls/controller/voice-io.ts';
import type { VoiceTarget } from '#src/calls/controller/voice-view.ts';
import type { SfuClient } from '#src/calls/media/types.ts';

/** Whoever falls silent for longer leaves the rosters. */
const HEARTBEAT_MS = 20_000;

type Io = Pick<VoiceIo, 'rpc' | 'clock'>;
type Refused = (refusal: RpcError) => void;

export async function announce(
  { rpc }: Pick<Io, 'rpc'>,
  { dm, channelId }: VoiceTarget,
  { self, sending: tracks }: SfuClient,
  refused: Refused,
) {
  const presence = { peer: self.peerId, live: self.screenShareEnabled, tracks };
  try {
    await (dm
      ? rpc.voice.dmJoined({ dmId: channelId, ...presence })
      : rpc.voice.joined({ channelId, ...presence }));
  } catch (error) {
    if (error instanceof RpcError && error.status < 500) refused(error);
    // The next time may go through.
    else console.warn("[voice] couldn't tell the server you're in the call", error);
  }
}

export function beListed({ target, client, releases }: JoinedCall, io: Io, refused: Refused) {
  const tell = () => void announce(io, target, client, refused);
  releases.add(every(io.clock, HEARTBEAT_MS, tell));
  tell();
}
