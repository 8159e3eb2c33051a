/*
 * Wires calls into the backend: lines hold who is in which call, rings who is being called, and
 * moves where moderators sent somebody. One look over lines and rings runs at the start, on hub
 * events and on a timer. Its close stops those looks before it cuts the lines.
 */
import { createCallLines } from '#backend/local/calls/call-lines.ts';
import { createMoves } from '#backend/local/calls/moves.ts';
import { createRelayRoutes } from '#backend/local/calls/relay-routes.ts';
import { createRings } from '#backend/local/calls/rings.ts';
import { forgetSilences } from '#backend/local/calls/silences.ts';
import { createVoice } from '#backend/local/calls/voice.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

/**
 * The longest that something which has run out, such as a lease, lingers when no event comes
 * first.
 */
const LOOK_MS = 1_000;

export const calls: Feature = {
  start(backend) {
    const lines = createCallLines(backend);
    const rings = createRings(backend, lines);
    const moves = createMoves(backend);
    // Somebody moved again while on their way arrives in the wrong channel: arrive() renews the
    // move, and lead() silences them until they follow.
    lines.entered.listen(({ room, personId }) => {
      const serverId = backend.tables.channels.get(room)?.server_id;
      if (!serverId || !moves.arrive(serverId, personId, room)) return;
      lines.lead(serverId, personId, moves.of(serverId, personId)?.channelId ?? room);
    });
    const look = () => {
      lines.look();
      rings.look();
    };
    // What rang when the backend ended may be over for days.
    look();
    // Whoever loses a right falls silent at once, and what runs out does so without a word.
    const leave = backend.hub.listen(look);
    const timer = setInterval(look, LOOK_MS);
    // The timer alone doesn't keep the process running.
    timer.unref();
    backend.events.removed.listen((id) => forgetSilences(backend, id));

    return {
      procedures: { voice: createVoice({ lines, rings, moves }) },
      routes: createRelayRoutes(lines),
      close() {
        leave();
        clearInterval(timer);
        lines.close();
      },
    };
  },
};
