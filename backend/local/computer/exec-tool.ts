/*
 * Lets a bot run shell commands over its files and its copies of repositories. A reply keeps one
 * process for its commands, and `held` and `copied` remember which versions that process has, so
 * only what differs is sent along with a command. What comes back is first checked against what
 * others saved meanwhile; then the repositories are changed, and then the files. If anything on
 * the way throws, the process is given up, and the next command starts another from what is saved.
 */
import { z } from 'zod';
import type { FileRow } from '#backend/local/bot-things/tables.ts';
import { type Changed, type Computer, startComputer } from '#backend/local/computer/computer.ts';
import { bytesOf, filesAt, saveFiles } from '#backend/local/computer/files.ts';
import { refused, toPath } from '#backend/local/computer/paths.ts';
import { shellVariables } from '#backend/local/environments/shell-variables.ts';
import { type Copy, changeCopy, copiesAt } from '#backend/local/github/copies.ts';
import type { OpenReply } from '#backend/local/replies/open-reply.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';

/** A computer, and the files as it has them; of repositories, the commits. */
type Opened = { computer: Computer; held: Map<string, FileRow>; copied: Map<string, string> };

/** Each reply has its own, from the first command to its end. */
const computers = new WeakMap<OpenReply, Opened>();

export const execTool = {
  exec: botTool({
    text: 'Runs a bash command over your files, beginning in /workspace. There are the usual commands, such as grep, sed, awk, jq, sort, diff and tar, but no network, no Node.js and no Python.',
    input: z.object({ command: z.string().min(1).max(100_000) }),
    arg: ({ command }) => command,
    async run({ command }, at) {
      const copies = await copiesAt(at);
      let opened = computers.get(at.reply);
      // Another one came, or went.
      if (opened && [...opened.copied.keys()].join() !== copies.map(({ key }) => key).join()) {
        // Folders are mounted as the process starts, so another set of repositories needs a new
        // process.
        opened.computer.end();
        opened = undefined;
      }
      opened ??= {
        computer: startComputer(
          at.signal,
          copies.map(({ folder, objects }) => ({ folder, store: objects.folder })),
        ),
        held: new Map(),
        copied: new Map(copies.map(({ key }) => [key, ''])),
      };
      computers.set(at.reply, opened);
      try {
        const { output, failed } = await runOver(opened, copies, command, at);
        // A failed command still gets here with its changes saved; only the answer is marked.
        return failed ? { text: output, failed } : output || 'Done. It printed nothing.';
      } catch (failure) {
        // It holds files that nobody kept. The next command begins with those that are there.
        computers.delete(at.reply);
        opened.computer.end();
        throw failure;
      }
    },
  }),
};

/** Runs a command over the newest files, and keeps what it changes. */
async function runOver(
  { computer, held, copied }: Opened,
  copies: readonly Copy[],
  command: string,
  at: ToolCall,
) {
  const files = filesAt(at);
  const missed: Changed[] = [...held.keys()]
    .filter((path) => !files.has(path))
    .map((path) => [path]);
  for (const [path, file] of files) {
    // Rows are compared as objects, so one that was replaced is sent again even if its bytes are
    // the same.
    if (held.get(path) !== file) missed.push([path, bytesOf(file)]);
  }
  const variables = shellVariables(at.backend, at.placeId);
  const listings = await Promise.all(
    copies.map(({ key, row, objects }) =>
      copied.get(key) === row.files ? undefined : objects.listing(row.files),
    ),
  );
  const answer = await computer.run(command, missed, listings, variables);
  const { output, failed, changes } = answer;
  at.signal.throwIfAborted();
  if (!changes) throw refused('Nothing was kept: the command made more files than a bot can have.');
  const now = filesAt(at);
  // Only paths that the command changed count. If two replies append to `words`, the second to
  // finish finds another row than before its command, and has to run again.
  const [taken] = changes.find(([path]) => now.get(path) !== files.get(path)) ?? [];
  if (taken) throw refused(`Nothing was kept: ${taken} was changed meanwhile. Run it again.`);
  for (const [index, copy] of copies.entries()) {
    const edits = (answer.copied[index] ?? []).map(([path, file]) => ({ path, ...file }));
    const { files } = edits.length
      ? await changeCopy(at, copy, edits, { files: copy.row.files, since: new Map() })
      : copy.row;
    // The process made these changes itself, so noting the new version saves sending it the
    // listing.
    copied.set(copy.key, files);
  }
  at.signal.throwIfAborted();
  saveFiles(at, new Map(changes.map(([path, bytes]) => [toPath(path), bytes])));

  // What others changed meanwhile is sent along the next time.
  const saved = filesAt(at);
  // `files` is from before the command and takes in only the command's own changes. A file that
  // somebody else saved meanwhile keeps its old row in `held`, so it differs at the next command
  // and is sent.
  for (const [path] of changes) {
    const file = saved.get(path);
    if (file) files.set(path, file);
    else files.delete(path);
  }
  held.clear();
  for (const [path, file] of files) held.set(path, file);
  return { output, failed };
}
