import { runServer } from '#backend/local/administration/run-server.ts';
import { useScreen } from '#backend/local/bot-screen/skill.ts';
import { answerOtherwise } from '#backend/local/bots/jobs/answer-otherwise.ts';
import { beginJob } from '#backend/local/bots/jobs/begin-job.ts';
import { tellMissed } from '#backend/local/bots/jobs/catch-up-job.ts';
import { sayLine } from '#backend/local/bots/jobs/line-job.ts';
import { keepNotes, recall } from '#backend/local/bots/jobs/note-job.ts';
import { pickOne } from '#backend/local/bots/jobs/pick-job.ts';
import { startPoll } from '#backend/local/bots/jobs/poll-job.ts';
import { showAround } from '#backend/local/bots/jobs/welcome-job.ts';
import { keepTools } from '#backend/local/bots/keep-tools.ts';
import { endWork } from '#backend/local/bots/setup/end-work.ts';
import { setUpBots } from '#backend/local/bots/setup/set-up-bots.ts';
import { useConnector } from '#backend/local/connectors/skill.ts';
import { coordinate } from '#backend/local/projects/coordinator-skill.ts';
import { workOnTicket } from '#backend/local/projects/worker-skill.ts';
import { publishApp } from '#backend/local/published-apps/skill.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

/** What bots understand. The first that does answers; the last says what the bot can do. */
export const skills: Skill[] = [
  setUpBots,
  useConnector,
  coordinate,
  workOnTicket,
  useScreen,
  beginJob,
  endWork,
  publishApp,
  runServer,
  sayLine,
  showAround,
  tellMissed,
  keepNotes,
  startPoll,
  pickOne,
  keepTools,
  recall,
  answerOtherwise,
];
