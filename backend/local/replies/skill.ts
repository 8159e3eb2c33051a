import type { Asked } from '#backend/local/replies/asked.ts';
import type { Desk } from '#backend/local/replies/desk.ts';

/** Something that bots can do: answers how, or nothing where it isn't asked for. */
export type Skill = (asked: Asked) => ((desk: Desk) => Promise<void>) | undefined;
