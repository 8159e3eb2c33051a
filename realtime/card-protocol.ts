/**
 * The card-text socket at `/cards/<surface>`: one shared document, kept in step by Yjs updates in
 * base64.
 *
 * The backend sends "yjs.state" once when a page joins, then every update of the others. A page that
 * comes back answers it with all it has.
 */
import { z } from 'zod';

const update = z.string();

/** What either side changed. */
const cardUpdate = z.object({ type: z.literal('yjs.update'), update });

/** The whole document; with `seed`, nobody has put the card's stored text into it yet. */
const cardState = z.object({ type: z.literal('yjs.state'), update, seed: z.boolean() });

export const cardFrame = z.discriminatedUnion('type', [cardUpdate, cardState]);
export type CardFrame = z.infer<typeof cardFrame>;

/** How long to wait after the given number of closes since the last state: it never gives up. */
export const cardRetryMs = (failures: number) => [1000, 2000, 5000, 15_000][failures - 1] ?? 30_000;
