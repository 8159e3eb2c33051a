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

/**
 * What bots may do unasked. All of it stays among those who read along, can be taken back, and costs only
 * now. What costs again and again, starts others, or carries words elsewhere says itself what it asks; so
 * does all that isn't named here.
 */
const UNASKED = new Set([
  ...['exec', 'read', 'write', 'edit', 'delete', 'ls', 'find', 'grep', 'preview'],
  ...['memory_save', 'memory_forget', 'plan', 'routine_remove'],
  ...['project_read', 'project_record', 'share'],
  ...['group_memory', 'group_remember', 'group_forget'],
  'github_clone',
  // Whoever lends the screen is asked there.
  ...Object.keys(screenTools),
]);

/** With a question for each that has none of its own, and isn't known to need none. */
const askFirst = (tools: Record<string, BotTool>): Record<string, BotTool> =>
  Object.fromEntries(
    Object.entries(tools).map(([name, tool]) => {
      const what = (input: unknown) => `Use ${name}: ${tool.arg?.(input) ?? JSON.stringify(input)}`;
      const isKnown = tool.asks || UNASKED.has(name);
      return [name, isKnown ? tool : { ...tool, asks: (input) => ({ what: what(input) }) }];
    }),
  );

const forAll = askFirst(botTools);
const forWorkers = askFirst(workerTools);

/** Setup makes bots, and does nothing else. What connectors bring never stands for our own. */
export function toolsOf(asked: Asked): Record<string, BotTool> {
  const { id, worker } = asked.bot;
  if (id === SETUP) return profileTool;
  return { ...connectorTools(asked), ...forAll, ...(worker && forWorkers) };
}
