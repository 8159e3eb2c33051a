/** How the bots of a project use what it remembers. */
import { z } from 'zod';
import { noteRead, requireKnown } from '#backend/local/bots/known-words.ts';
import { memoryCalled, writeMemory } from '#backend/local/projects/memory.ts';
import type { MemoryRow } from '#backend/local/projects/tables.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { projectAt } from '#backend/local/projects/tools.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';
import { notFound } from '#backend/local/shared/refusal.ts';

/**
 * Trimmed before it is measured, so a name of mere spaces is refused as empty.
 */
const name = z.string().trim().min(1).max(60).describe('Short, like "release-steps"');

export const memoryTools = {
  group_memory: botTool({
    text: 'Reads a file of the memory that all bots of your project share.',
    input: z.object({ name }),
    arg: ({ name: named }) => named,
    run({ name: named }, at) {
      const file = memoryCalled(at.backend.tables, projectAt(at).id, named);
      if (!file) throw notFound('file');
      return read(at, file);
    },
  }),

  group_remember: botTool({
    text: 'Writes a file of the memory that all bots of your project share, over the one of that name. Keep decisions and what you have learned there, one subject a file.',
    input: z.object({
      name,
      description: plainWords.max(200).describe('One line on what it holds'),
      text: z.string().trim().min(1).max(8_000),
    }),
    arg: ({ name: named }) => named,
    run(words, at) {
      const { backend, bot } = at;
      const { id } = projectAt(at);
      // The lookup ignores capitals: "Release-Steps" is written over "release-steps" and renames
      // it. An existing file has to pass requireKnownFile first, while a new name needs no such
      // check.
      const over = memoryCalled(backend.tables, id, words.name);
      if (over) requireKnownFile(at, over);
      writeMemory(backend, id, words, { byId: bot.id, over });
      return 'Saved';
    },
  }),

  group_forget: botTool({
    text: 'Deletes a file of the memory that all bots of your project share.',
    input: z.object({ name }),
    arg: ({ name: named }) => named,
    run({ name: named }, at) {
      const { backend } = at;
      const { id } = projectAt(at);
      const file = memoryCalled(backend.tables, id, named);
      if (!file) throw notFound('file');
      // Deleting asks for the same knowledge of the file as writing over it does.
      requireKnownFile(at, file);
      backend.tables.projectMemory.delete(file.id);
      // Told here because the row is deleted directly; group_remember leaves this to writeMemory.
      tellProject(backend, id);
      return 'Deleted';
    },
  }),
};

/** When somebody else has last written it. */
const changedAt = ({ by_id, at }: MemoryRow, botId: string) => (by_id === botId ? 0 : at);

/**
 * Both group_memory and requireKnownFile get the text through here, so handing it out also notes
 * the reading. The time noted is 0 for a file that this bot wrote last itself, so its own writing
 * doesn't count as news. A file that somebody else wrote at 700 is noted with 700.
 */
function read(at: ToolCall, file: MemoryRow): string {
  noteRead(at, file.id, changedAt(file, at.bot.id));
  return file.text;
}

/**
 * Compares by the same measure of time that read has noted. The callback lets requireKnown read
 * the file on the spot, which notes it as well.
 */
const requireKnownFile = (at: ToolCall, file: MemoryRow) =>
  requireKnown(at, file.id, changedAt(file, at.bot.id), () => read(at, file));
