import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type {
  DmCallState,
  IncomingRing,
  SfuTrackListing,
  VoiceModeration,
  VoiceRosterEntry,
  VoiceUsage,
} from '#backend/records/voice.ts';

const name = id.optional();
const tracks = z.object({ mic: name, camera: name, screen: name, screenAudio: name });

/** The window's line to the relay. */
const peer = id;
/** What is left out stays as it was. */
const presence = { peer, live: z.boolean().optional(), tracks: tracks.optional() };
const somebody = { serverId: id, userId: id };

export const voice = {
  /** Who is in each voice channel of a server, by channel id. */
  roster: procedure(z.object({ serverId: id })).answers<Record<string, VoiceRosterEntry[]>>(),

  /** Every window in a call. A conversation's call has "dm:" and its id, and no server. */
  sfuTracks: procedure(z.object({ channelId: id, serverId: id.optional() })).answers<
    SfuTrackListing[]
  >(),

  /** Said again every 20 s: whoever falls silent leaves the rosters. */
  joined: procedure(z.object({ channelId: id, ...presence })).answers<void>(),
  dmJoined: procedure(z.object({ dmId: id, ...presence })).answers<void>(),
  left: procedure(z.object({ peer })).answers<void>(),

  /** The person began or ended to share their screen. */
  live: procedure(z.object({ peer, live: z.boolean() })).answers<void>(),

  mine: procedure(z.object({ serverId: id })).answers<VoiceModeration>(),
  /** The person has seen the move of that time. */
  moved: procedure(z.object({ serverId: id, at: z.number() })).answers<void>(),

  moderate: procedure(
    z.object({ ...somebody, mute: z.boolean().optional(), deaf: z.boolean().optional() }),
  ).answers<void>(),
  move: procedure(z.object({ ...somebody, channelId: id })).answers<void>(),
  disconnect: procedure(z.object(somebody)).answers<void>(),

  dm: procedure(z.object({ dmId: id })).answers<DmCallState>(),
  rings: procedure(nothing).answers<IncomingRing[]>(),
  ring: procedure(z.object({ dmId: id })).answers<void>(),
  /** Turns down a ring, or takes back one's own. */
  decline: procedure(z.object({ dmId: id })).answers<void>(),

  usage: procedure(z.object({ serverId: id })).answers<VoiceUsage>(),
};
