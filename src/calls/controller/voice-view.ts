import type { VoiceProblem } from '#src/calls/controller/voice-problem.ts';

/** Where a call is: in a voice channel, or in a conversation. */
export type VoiceTarget = {
  /** Absent for a conversation's call. */
  serverId?: string;
  serverName: string;
  /** A conversation's id, for its call. No two calls have the same. */
  channelId: string;
  channelName: string;
  dm?: boolean;
  /** A conversation of exactly two. */
  pair?: boolean;
};

export type CallPerson = { id: string; name: string };

/** What screens see of the person's one call. It says the same until something changes. */
export type VoiceView = {
  /** Where the person is, or is about to be. */
  target?: VoiceTarget | undefined;
  connected: boolean;
  /** The connection is lost for the moment. */
  reconnecting: boolean;

  /** Their own choices outlive a call. */
  selfMuted: boolean;
  deafened: boolean;
  /** What moderators have decided; who is deafened is muted, too. */
  serverMuted: boolean;
  serverDeafened: boolean;

  sharing: boolean;
  /** The screen is being picked. */
  openingShare: boolean;

  /** The person wants to see the call. */
  callOpen: boolean;
  /** Whose screen they want to see. */
  watching?: string | undefined;

  /** Who is rung, and hasn't come yet. */
  calling?: CallPerson | undefined;
  /** Whose call was answered, and who isn't there yet. */
  awaited?: CallPerson | undefined;
  /** Who left a call of two, which is about to end. */
  leftBy?: CallPerson | undefined;

  /** Why there is no call. */
  failed?: { target: VoiceTarget; problem: VoiceProblem } | undefined;
};

export const dmTarget = (dmId: string, name: string, pair = false): VoiceTarget => ({
  serverName: 'Direct messages',
  channelId: dmId,
  channelName: `@${name}`,
  dm: true,
  pair,
});

/** Nobody hears the person, whoever decided that. */
export const isMuted = ({
  selfMuted,
  deafened,
  serverMuted,
}: Pick<VoiceView, 'selfMuted' | 'deafened' | 'serverMuted'>) =>
  selfMuted || deafened || serverMuted;

export const isDeafened = ({
  deafened,
  serverDeafened,
}: Pick<VoiceView, 'deafened' | 'serverDeafened'>) => deafened || serverDeafened;
