/*
 * Renders nothing and works by a side effect: each render copies the faces from three sources into
 * the shared botFaces map, keyed by bot id.
 */
import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS } from '#src/workspace/place-store.ts';
import { botFaces } from '#storybook/src/lib/look/bot-faces.ts';

const NONE: { id: string; face?: string }[] = [];

/** Knows the faces of all bots that lists can show, wherever they live. */
export function BotFaces() {
  const atHome = usePlace(({ sid }) => sid === DMS);
  const dms = usePlace((place) => place.dms);
  const { data: mine = NONE } = useQuery('bots.mine');
  // Asked for only while the DMS place is open; elsewhere the own bots and the conversation
  // partners have to do.
  const { data: reachable = NONE } = useQuery('bots.reachable', undefined, { enabled: atHome });
  const partners = dms?.flatMap((dm) => dm.with ?? []) ?? NONE;
  // For an id that occurs twice the later source wins, so partners override the rest. An entry
  // without a face leaves a known one in place.
  for (const { id, face } of [...mine, ...reachable, ...partners]) if (face) botFaces.set(id, face);
  return null;
}
