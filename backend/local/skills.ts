import { runServer } from '#backend/local/administration/run-server.ts';
import { keepTools } from '#backend/local/bots/keep-tools.ts';
import type { Skill } from '#backend/local/bots/skill.ts';

/** What bots understand. The first that does answers; the list of tools also says what it takes. */
export const skills: Skill[] = [runServer, keepTools];
