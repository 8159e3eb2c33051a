/**
 * The card-text socket at `/cards/<surface>`: one shared document, kept in step by Yjs updates in
 * base64.
 *
 * The backend sends "yjs.state" once when a page joins, then every update of the others. A page that
 * comes back answers it with all it has.
 */
import { z } from 'zod';

/** The close code for whoever may write there no longer, also because the card is gone. */
export const SHUT_OUT = 4403;

const update = z.string();

/** What either side changed. */
const cardUpdate = z.object({ type: z.literal('yjs.update'), update });

/** The whole document; with `seed`, nobody has put the card's stored text into it yet. */
const cardState = z.object({ type: z.literal('yjs.state'), update, seed: z.boolean() });

export const cardFrame = z.discriminatedUnion('type', [cardUpdate, cardState]);
export type CardFrame = z.infer<typeof cardFrame>;
