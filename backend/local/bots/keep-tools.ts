import { readRequest } from '#backend/local/bots/requests.ts';
import { followScript } from '#backend/local/bots/script.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

/** Keeps the list of tools. Whatever else it is asked, it tells what it can do. */
export const keepTools: Skill = ({ backend, bot, asker, text, replyId }) => {
  const tools = createToolList(backend, bot, replyId);
  return (desk) => followScript(readRequest(text), desk, tools, asker._id);
};
