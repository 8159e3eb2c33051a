/** What the bots of a project do with its repositories. */
import { z } from 'zod';
import { openCheckout, putOnBranch, takeCopy } from '#backend/local/github/checkout.ts';
import { observePull } from '#backend/local/github/observe-pull.ts';
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import { noteSeen } from '#backend/local/github/pull-records.ts';
import { branchesOf, withObjects } from '#backend/local/github/read-repository.ts';
import type { CheckoutRow, PullRow } from '#backend/local/github/tables.ts';
import { projectAt } from '#backend/local/projects/tools.ts';
import { addRecord, recordsOf } from '#backend/local/projects/work-records.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';
import { pullUrl } from '#common/github-links.ts';

const repository = z
  .string()
  .max(201)
  .optional()
  .describe('As "owner/name"; without it, the one that the project is linked with');
const title = plainWords.max(200);

export const githubTools = {
  github_clone: botTool({
    text: "Copies the newest state of the project's repository into a folder of your computer, which is called like it. What you have changed there before is gone then.",
    input: z.object({ repository }),
    arg: ({ repository: named }) => named ?? '',
    async run({ repository: named }, at) {
      projectAt(at);
      const checkout = await openCheckout(at, named);
      const paths = await takeCopy(at, checkout);
      return [`${paths.length} files are in ${checkout.folder}:`, ...paths].join('\n');
    },
  }),

  github_branch: botTool({
    text: 'Puts what you have changed in the copy on a branch of your own, and shows the difference. The next time, it adds to that branch.',
    input: z.object({ repository, message: title.describe('What it changes, in a line') }),
    arg: ({ message }) => message,
    async run({ repository: named, message }, at) {
      projectAt(at);
      const checkout = await openCheckout(at, named);
      const { difference } = await putOnBranch(at, checkout, { branch: message, message });
      await refreshPull(at, checkout);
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
    asks({ title: called, repository: named }, { backend: { tables }, bot }) {
      if (tables.projects.get(bot.channel_id)?.always_pr) return;
      const repo = named ?? reachedRepositories(tables, bot.channel_id)[0];
      const checkout = tables.checkouts.get(`${bot.id}/${repo?.toLowerCase()}`);
      if (checkout && openPull(tables, bot.channel_id, checkout)) return;
      // Without one it fails, and nobody has to be asked for that.
      return repo ? { what: `Open a pull request in ${repo}: ${called}` } : undefined;
    },
    async run({ repository: named, title: called, text }, at) {
      projectAt(at);
      const { backend, bot } = at;
      const { tables, records, now } = backend;
      const { repo, path, key } = await openCheckout(at, named);
      const { heads, main = '' } = await branchesOf(path);
      const checkout = tables.checkouts.get(key);
      const branch = checkout?.branch ?? '';
      const [head, base] = [heads.get(branch), heads.get(main)];
      if (!head || !base) {
        throw new Refusal(
          409,
          'NO_BRANCH',
          'Put your changes on a branch first, by github_branch.',
        );
      }
      const open = checkout && openPull(tables, bot.channel_id, checkout);
      if (open) {
        records.together(() => tables.checkouts.patch(key, { pull_id: open.id }));
        return `It is open already: ${open.url}`;
      }
      const fork = await withObjects(path, (objects) => objects.forkOf(head, base));
      const draft = { repo, branch, into: main, head, fork: fork ?? base };
      const seen = await observePull(path, { ...draft, number: 1 }, now);
      at.signal.throwIfAborted();
      return records.together(() => {
        projectAt(at);
        const number = nextNumber(tables.pulls.values(), repo);
        const url = pullUrl(repo, number);
        const record = addRecord(backend, {
          ...{ kind: 'pull_request', title: called, detail: text, url, by: bot.id },
          group_id: bot.channel_id,
          goalId: tables.workers.get(bot.id)?.ticket_id,
        });
        const { pull, bundle } = seen;
        const identity = { ...bundle.identity, number, url };
        const numbered = { pull: { ...pull, number }, bundle: { ...bundle, identity } };
        noteSeen(backend, record.id, numbered, bundle.startedAt);
        tables.checkouts.patch(key, { pull_id: record.id });
        return `Pull request ${number} is open: ${url}`;
      });
    },
  }),
};

/** The one for that branch, also where the program ended before its bot had noted it. */
const openPull = (tables: Tables, groupId: string, { repo, branch }: CheckoutRow) =>
  recordsOf(tables, groupId).find(({ kind, status, url = '' }) => {
    const pull = kind === 'pull_request' && status === 'open' ? tables.pulls.get(url) : undefined;
    return pull?.repo === repo && pull.branch === branch;
  });

function nextNumber(pulls: Iterable<PullRow>, repo: string): number {
  const numbers = [...pulls].filter((pull) => pull.repo === repo).map(({ number }) => number);
  return Math.max(0, ...numbers) + 1;
}

/** An open pull request shows what was added to its branch. */
async function refreshPull(
  { backend }: ToolCall,
  { path, key }: Awaited<ReturnType<typeof openCheckout>>,
) {
  const { tables, records, now } = backend;
  const recordId = tables.checkouts.get(key)?.pull_id ?? '';
  const pull = tables.pulls.get(tables.work.get(recordId)?.url ?? '');
  if (!pull || pull.merged_at) return;
  const attemptedAt = now();
  const seen = await observePull(path, pull, now);
  records.together(() => {
    if (!tables.work.has(recordId)) throw notFound('pull request');
    noteSeen(backend, recordId, seen, attemptedAt);
  });
}
