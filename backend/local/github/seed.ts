/** Brings the workshop's project a repository, and a pull request that isn't fit to be merged yet. */

import { connect } from '#backend/local/github/connection.ts';
import { howToMerge } from '#backend/local/github/how-to-merge.ts';
import { observePull } from '#backend/local/github/observe-pull.ts';
import { linkRepository } from '#backend/local/github/project-repositories.ts';
import { noteSeen } from '#backend/local/github/pull-records.ts';
import { withObjects } from '#backend/local/github/read-repository.ts';
import { gitProblem } from '#backend/local/github/run-git.ts';
import { addRecord } from '#backend/local/projects/work-records.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { shownName } from '#backend/records/person.ts';
import { pullUrl } from '#common/github-links.ts';

const ORGANIZATION = 'harbour-lane';
const NAME = 'repair-cafe';
const REPO = `${ORGANIZATION}/${NAME}`;
const BRANCH = 'ask-before-booking';
/**
 * Compared with the titles of the work records as it stands. Without a ticket of exactly this
 * title, no repository is made.
 */
const TICKET = 'Booking page asks what is broken';
const NUMBER = 12;
const DAY_MS = 86_400_000;

const FIRST = {
  'README.md': '# Repair café\n\nThe booking page of the repair café in Harbour Lane.\n',
  'index.html': `<!doctype html>
<html lang="en">
  <title>Repair café</title>
  <h1>Bring what is broken</h1>
  <form action="/book" method="post">
    <label>Your name <input name="name" required></label>
    <label>When <input name="time" type="time" required></label>
    <button>Book a time</button>
  </form>
</html>
`,
};

/** The blank at the end of a line is what the check finds. */
const CHANGED = {
  'index.html': FIRST['index.html'].replace(
    '    <label>When',
    '    <label>What is broken? <input name="thing" required></label> \n    <label>When',
  ),
};

/**
 * From path and text to what `commit` takes: `{ 'a.txt': 'hi' }` becomes one edit with the path
 * `a.txt` and two bytes. Text goes in as UTF-8, so the é in “café” takes two.
 */
const editsOf = (files: Record<string, string>) =>
  Object.entries(files).map(([path, text]) => ({ path, bytes: Buffer.from(text) }));

/**
 * The work in git comes first, as it has to be awaited. The records are then written in one
 * synchronous callback, which `save` gets.
 */
export async function seedRepository(backend: Backend, save: (write: () => void) => void) {
  const { tables, repositories, now } = backend;
  // Nobody looks into records that end with the process, and this takes a moment.
  if (!repositories.isKept || (await gitProblem())) return;
  const server = tables.servers.find(({ for_everybody }) => for_everybody);
  const me = tables.accounts.get(server?.owner_id ?? '');
  const ticket = tables.work.find(({ title }) => title === TICKET);
  // A repository that is there already ends it here, so seeding a second time adds nothing. Unlike
  // the return above, this one still calls `save`, with nothing to write.
  if (!server || !me || !ticket || (await repositories.find(REPO))) return save(() => {});

  const path = await repositories.create(ORGANIZATION, NAME);
  const [base, head] = await withObjects(path, async ({ commit, push }) => {
    // No parents: this is the root of the history. Nine days back, it is older than the change,
    // which is dated one day back.
    const first = await commit({
      parents: [],
      author: shownName(me),
      message: 'Let people book a time',
      edits: editsOf(FIRST),
      at: now() - 9 * DAY_MS,
    });
    const second = await commit({
      parents: [first],
      author: 'Ledger',
      message: 'Ask what is broken before a time is booked',
      edits: editsOf(CHANGED),
      at: now() - DAY_MS,
    });
    // `from: undefined` says that the branch isn't there yet. `main` stays at the first commit and
    // the other branch gets the second, so exactly one commit is left to merge.
    await push({ name: 'main', from: undefined, to: first });
    await push({ name: BRANCH, from: undefined, to: second });
    return [first, second] as const;
  });
  // The first commit is both the tip of `main` and the only parent of the second, so it is where
  // the branch has left.
  const pull = { repo: REPO, number: NUMBER, branch: BRANCH, into: 'main', head, fork: base };
  const seen = await observePull(path, pull, now);
  const [repository] = await repositories.list(ORGANIZATION);
  save(() => {
    // The list may come back empty. Then no connection, link or record is written.
    if (!repository) return;
    // Done as the server's owner: `me` is the account that was found by `owner_id`.
    connect({ ...backend, me }, server._id, { organization: ORGANIZATION });
    linkRepository(backend, ticket.group_id, repository, false);
    const { id } = addRecord(backend, {
      kind: 'pull_request',
      key: BRANCH,
      group_id: ticket.group_id,
      title: 'Ask what is broken before a time is booked',
      detail: `One more question on the booking page.\n\n${howToMerge(path, pull)}`,
      url: pullUrl(REPO, NUMBER),
      by: ticket.owner ?? '',
      goalId: ticket.id,
      at: now() - DAY_MS,
    });
    // What was observed is filed under the record's id, so the record has to be added before.
    noteSeen(backend, id, seen, seen.bundle.startedAt);
  });
}
