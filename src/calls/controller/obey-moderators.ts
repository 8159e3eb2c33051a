/** Follows what moderators of a server decide about the person's voice. */
import type { VoiceIo } from '#src/calls/controller/voice-io.ts';
import type { VoiceTarget, VoiceView } from '#src/calls/controller/voice-view.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/** Whoever mustn't speak isn't heard anyway, so that nobody has to wait for long. */
const KNOWN_MS = 10_000;

type Options = {
  target: VoiceTarget & { serverId: string };
  releases: { add(release: () => void): void };
  get(): VoiceView;
  set(patch: Partial<VoiceView>): void;
  moveTo(target: VoiceTarget): void;
};

/** Resolves once it is known whether the person may speak, or can't be found out. */
export function obeyModerators(
  options: Options,
  { live, rpc, clock }: Pick<VoiceIo, 'live' | 'rpc' | 'clock'>,
) {
  const { target, releases, get, set, moveTo } = options;
  const { serverId } = target;
  const query = live.query('voice.mine', { serverId });
  let known = () => {};
  const isKnown = new Promise<void>((resolve) => {
    known = resolve;
  });
  /** The last move that is over for this call. Those from before it are. */
  let seen: number | undefined;

  function look() {
    const { status, data, error } = query.getSnapshot();
    if (status !== 'loading') known();
    if (error) console.warn("[voice] couldn't refresh your server mute", error);
    if (!data) return;

    const { mute, deaf, move } = data;
    const before = get();
    const serverMuted = mute || deaf;
    if (serverMuted !== before.serverMuted || deaf !== before.serverDeafened) {
      set({ serverMuted, serverDeafened: deaf });
      const isNews = deaf ? !before.serverDeafened : serverMuted && !before.serverMuted;
      if (before.connected && isNews) toast(`The server owner ${deaf ? 'deafened' : 'muted'} you`);
    }
    if (!before.connected) seen = move?.at;
    else if (move && move.at !== seen) {
      seen = move.at;
      rpc.voice.moved({ serverId, at: move.at }).catch(() => {});
      const { channelId, channelName } = move;
      if (channelId === target.channelId) return;
      toast(`The server owner moved you to ${channelName}`);
      moveTo({ ...target, channelId, channelName });
    }
  }

  releases.add(clock.after(KNOWN_MS, known));
  releases.add(query.subscribe(look));
  look();
  return isKnown;
}
