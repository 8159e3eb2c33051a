/** What the bots of a project do with its repositories. */
import { z } from 'zod';
import {
  branchKey,
  reachedName,
  reachRepository,
  takeCopy,
} from '#backend/local/github/checkout.ts';
import { howToMerge } from '#backend/local/github/how-to-merge.ts';
import { keepPull, observePull } from '#backend/local/github/observe-pull.ts';
import { noteSeen, openPull, refreshPull } from '#backend/local/github/pull-records.ts';
import { putOnBranch } from '#backend/local/github/put-on-branch.ts';
import { branchesOf, filesIn, withObjects } from '#backend/local/github/read-repository.ts';
import type { BotBranch, PullRow, PushRow } from '#backend/local/github/tables.ts';
import { projectAt } from '#backend/local/projects/tools.ts';
import { addRecord } from '#backend/local/projects/work-records.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool, type Question, type ToolCall } from '#backend/local/replies/tool.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';
import { pullUrl } from '#common/github-links.ts';

const repository = z
  .string()
  .max(201)
  .optional()
  .describe('As "owner/name"; without it, the one that the project is linked with');
const title = plainWords.max(200);

/**
 * Bounds the list of paths, not the count above it: with 812 files the answer says 812 and names
 * the first 500.
 */
const MOST_LISTED = 500;

/**
 * They build on each other: `github_clone` gives the bot a copy, `github_branch` puts its changes
 * on a branch, and `github_pr` opens a pull request for that branch. The last two share
 * `askToPropose`, which decides whether a person has to agree before `run`.
 */
export const githubTools = {
  github_clone: botTool({
    text: "Copies the newest state of the project's repository into a folder of your computer, which is called like it. What you have changed there before is gone then, unless it is on your branch.",
    input: z.object({ repository }),
    arg: ({ repository: named }) => named ?? '',
    async run({ repository: named }, at) {
      projectAt(at);
      const { row, folder, objects } = await takeCopy(at, named);
      const files = await filesIn(await objects.listing(row.files));
      // Paths in the row are relative to the repository, so the folder is put before them to let
      // the bot open them as they are. Without clashes the list is empty and its heading is left
      // out.
      const clashes = row.clashes?.map((path) => `${folder}/${path}`) ?? [];
      return [
        ...(clashes.length
          ? ['Others have changed the same lines as you. Make one of both versions in:', ...clashes]
          : []),
        `${files.length} files are in ${folder}:`,
        ...files.slice(0, MOST_LISTED).map(({ path }) => path),
      ].join('\n');
    },
  }),

  github_branch: botTool({
    text: 'Puts what you have changed in the copy on a branch of your own, and shows the difference. The next time, it adds to that branch, and keeps what others have pushed there.',
    input: z.object({ repository, message: title.describe('What it changes, in a line') }),
    arg: ({ message }) => message,
    // A trial run yields the difference that people see beside the question. It is skipped where
    // nobody needs to be asked. If there is no difference, there is no question either, and `run`
    // answers that nothing has changed.
    async asks({ repository: named, message }, at) {
      projectAt(at);
      const question = askToPropose(at, named, message);
      const says = question && (await putOnBranch(at, { named, message, isTrial: true }));
      return says ? { ...question, look: { command: 'git diff', says } } : undefined;
    },
    async run({ repository: named, message }, at) {
      projectAt(at);
      const difference = await putOnBranch(at, { named, message });
      const { repo } = await reachRepository(at, named);
      // Looked up after the push, so that a branch entered in the course of it is found, too.
      const branch = at.backend.tables.botBranches.get(branchKey(at, repo));
      await refreshPull(at.backend, at.bot.channel_id, branch);
      return difference || 'Nothing has changed since.';
    },
  }),

  github_pr: botTool({
    text: 'Opens a pull request for your branch, so that people can look at it and merge it.',
    input: z.object({
      repository,
      title,
      text: z.string().max(8_000).default('').describe('What it does and why'),
    }),
    arg: ({ title: called }) => called,
    asks: ({ repository: named, title: called }, at) => askToPropose(at, named, called),
    // Reads and observes the repository first, then numbers and records the pull request in one
    // go, and keeps it in the repository last. An open one is returned with its link instead of a
    // second one being made.
    async run({ repository: named, title: called, text }, at) {
      projectAt(at);
      const { backend, bot } = at;
      const { tables, records, now } = backend;
      const { repo, path } = await reachRepository(at, named);
      const { heads, main = '' } = await branchesOf(path);
      const branch = tables.botBranches.get(branchKey(at, repo))?.name ?? '';
      // Both commits are needed: the branch's own and the one it is to be merged into. If either
      // is missing, the bot is told to use `github_branch` first.
      const [head, base] = [heads.get(branch), heads.get(main)];
      if (!head || !base) {
        throw new Refusal(
          409,
          'NO_BRANCH',
          'Put your changes on a branch first, by github_branch.',
        );
      }
      const open = ownPull(at, repo);
      if (open) return `It is open already: ${open.url}`;
      const fork = await withObjects(path, (objects) => objects.forkOf(head, base));
      // Where the two share no commit, the tip of the main branch stands in for the fork.
      const draft = { repo, branch, into: main, head, fork: fork ?? base };
      // The number 1 only fills the place while observing. The real one isn't known until the
      // records are written, and replaces it below.
      const seen = await observePull(path, { ...draft, number: 1 }, now);
      // Last chance to stop: after this, records are written, and a call that was broken off must
      // not leave a pull request behind.
      at.signal.throwIfAborted();
      // Nothing in here is awaited, so no other call can take the same number between counting and
      // recording. The project is looked up once more, as it may have changed during the awaits
      // above.
      const opened = records.together(() => {
        projectAt(at);
        const number = nextNumber(tables.pulls.values(), repo);
        const url = pullUrl(repo, number);
        const record = addRecord(backend, {
          ...{ kind: 'pull_request', title: called, url, by: bot.id },
          detail: [text, howToMerge(path, draft)].filter(Boolean).join('\n\n'),
          group_id: bot.channel_id,
          goalId: tables.workers.get(bot.id)?.ticket_id,
        });
        const { pull, bundle } = seen;
        const identity = { ...bundle.identity, number, url };
        // Number and link stand in two places, the pull itself and the identity of its bundle.
        // Both have to be replaced together, or one would still carry the provisional 1.
        const numbered = { pull: { ...pull, number }, bundle: { ...bundle, identity } };
        noteSeen(backend, record.id, numbered, bundle.startedAt);
        return numbered.pull;
      });
      // Takes the numbered pull that the callback returned, not the draft, so it can't come any
      // earlier.
      await keepPull(path, opened);
      return `Pull request ${opened.number} is open: ${pullUrl(repo, opened.number)}`;
    },
  }),
};

/**
 * Whoever reads the repository reads its branches, too, and they may be more than those in the project. So
 * people are asked before anything goes there, and that one yes holds for the pull request.
 */
function askToPropose(at: ToolCall, named: string | undefined, what: string): Question | undefined {
  const { tables } = at.backend;
  const repo = reachedName(at, named);
  // Without one it fails, and nobody has to be asked for that.
  if (!repo || tables.projects.get(at.bot.channel_id)?.always_pr) return;
  // Nobody is asked twice: not while a pull request for this branch is open, and not between the
  // yes to the first push and the opening of its pull request.
  if (ownPull(at, repo) || isAgreed(tables, tables.botBranches.get(branchKey(at, repo)))) return;
  return { what: `Open a pull request in ${repo}: ${what}` };
}

/** Somebody let the branch go there, and it has had no pull request yet. */
function isAgreed({ pushes, pulls }: Tables, branch: BotBranch | undefined): boolean {
  if (!branch) return false;
  const { repo, name } = branch;
  const isOfIt = (row: PushRow | PullRow) => row.repo === repo && row.branch === name;
  // `by_id` marks a push that somebody agreed to. Any pull request of the branch uses that yes up,
  // also one that is merged or closed by now, so the next change after it is asked about again.
  return !!pushes.find((push) => isOfIt(push) && push.by_id) && !pulls.find(isOfIt);
}

/** The one for the branch of the bot's ticket. */
const ownPull = (at: ToolCall, repo: string) =>
  openPull(at.backend, at.bot.channel_id, at.backend.tables.botBranches.get(branchKey(at, repo)));

/**
 * Counts for each repository on its own, and goes by the highest number, not by how many there
 * are: 1 and 12 give 13. Merged and closed ones count as well, so their numbers aren't given out
 * again. The 0 makes the first one 1.
 */
function nextNumber(pulls: Iterable<PullRow>, repo: string): number {
  const numbers = [...pulls].filter((pull) => pull.repo === repo).map(({ number }) => number);
  return Math.max(0, ...numbers) + 1;
}
