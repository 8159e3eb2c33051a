import { previewTool } from '#backend/local/apps/preview-tool.ts';
import { screenTools } from '#backend/local/bot-screen/tools.ts';
import { noteTools } from '#backend/local/bot-things/note-tools.ts';
import { routineTools } from '#backend/local/bot-things/routine-tools.ts';
import { pollTool } from '#backend/local/bots/jobs/poll-tool.ts';
import { listTool } from '#backend/local/bots/list-tool.ts';
import { profileTool } from '#backend/local/bots/setup/profile-tool.ts';
import { SETUP } from '#backend/local/bots/setup/setup-bot.ts';
import { execTool } from '#backend/local/computer/exec-tool.ts';
import { fileTools } from '#backend/local/computer/file-tools.ts';
import { connectorTools } from '#backend/local/connectors/bot-tools.ts';
import { githubTools } from '#backend/local/github/tools.ts';
import { appDoTool } from '#backend/local/minds/app-do.ts';
import { handOverTools } from '#backend/local/projects/hand-over.ts';
import { memoryTools } from '#backend/local/projects/memory-tools.ts';
import { projectTools } from '#backend/local/projects/tools.ts';
import { publishTool } from '#backend/local/published-apps/publish-tool.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import type { BotTool } from '#backend/local/replies/tool.ts';

/** Everything that bots can use, by name. Who adds a feature with tools of its own adds its line. */
const botTools: Record<string, BotTool> = {
  ...execTool,
  ...fileTools,
  ...previewTool,
  ...publishTool,
  ...listTool,
  ...noteTools,
  ...routineTools,
  ...appDoTool,
  ...pollTool,
  ...screenTools,
};

const workerTools = { ...projectTools, ...memoryTools, ...handOverTools, ...githubTools };

/** Setup makes bots, and does nothing else. What connectors bring never stands for our own. */
export function toolsOf(asked: Asked): Record<string, BotTool> {
  const { id, worker } = asked.bot;
  if (id === SETUP) return profileTool;
  return { ...connectorTools(asked), ...botTools, ...(worker && workerTools) };
}
