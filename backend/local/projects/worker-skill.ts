/** How a bot works on its ticket without a model: line by line, one each time that it is asked. */
import { unusedSetup } from '#backend/local/environments/unused-setup.ts';
import { reachedRepositories, repositoriesOf } from '#backend/local/github/project-repositories.ts';
import type { Step } from '#backend/local/projects/steps.ts';
import type { WorkerRow, WorkRecord } from '#backend/local/projects/tables.ts';
import { planOf } from '#backend/local/projects/ticket-work.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import type { Desk } from '#backend/local/replies/desk.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';
import { MAX_TICKET_TITLE } from '#backend/records/project.ts';
import { repoName } from '#common/github-links.ts';

const PAUSE_MS = 1_000;
const MOST_CHOICES = 4;
const MAX_CHOICE = 300;

export const workOnTicket: Skill = ({ backend, bot }) => {
  const worker = backend.tables.workers.get(bot.id);
  const ticket = backend.tables.work.get(worker?.ticket_id ?? '');
  if (worker && ticket) return (desk) => takeStep(backend, desk, worker, ticket);
};

async function takeStep(
  backend: Asked['backend'],
  desk: Desk,
  worker: WorkerRow,
  ticket: WorkRecord,
) {
  const { tables, now } = backend;
  const { key, status } = ticket;
  if (status === 'done') return desk.say('This one is done.');
  if (status === 'open') {
    await desk.use('project_record', { key, status: 'in_progress' });
    const unused = unusedSetup(tables, worker.group_id);
    if (unused) await desk.say(unused);
  }
  const { steps, current } = planOf(tables, worker);
  if (!current) return finish(backend, desk, worker, ticket, steps);
  tables.workers.patch(worker.bot_id, { step: current.id });
  const isDone = await workThrough(desk, worker, ticket, current.text);
  // People may have reworded it meanwhile.
  const { done = [], step } = tables.workers.get(worker.bot_id) ?? {};
  if (step === undefined) return;
  tables.workers.patch(worker.bot_id, {
    ...(isDone && { done: [...done, step] }),
    step: undefined,
    due_at: now() + PAUSE_MS,
    goes_on: true,
  });
}

/** Whether that is done with it: a question is once somebody has answered. */
async function workThrough(
  desk: Desk,
  { failed }: WorkerRow,
  { key }: WorkRecord,
  line: string,
): Promise<boolean> {
  if (line.endsWith('?')) {
    await ask(desk, key, line);
    return false;
  }
  if (/\bbuy\b/i.test(line)) {
    const by = await desk.ask(crypto.randomUUID(), { what: line });
    await desk.say(by ? `Ordered: ${line}` : `Then we go without it: ${line}`);
    return true;
  }
  // What failed once works when somebody has it tried again.
  if (/\bfail/i.test(line) && !failed) {
    throw new Refusal(500, 'FAILED', `“${line}” went wrong. Try it again.`);
  }
  await desk.pause();
  await desk.say(`Done: ${line}`);
  return true;
}

async function ask(desk: Desk, ticket: string, line: string) {
  const choices = line.slice(0, -1).split(/,\s*|\s+or\s+/i);
  const isChoice =
    choices.length > 1 &&
    choices.length <= MOST_CHOICES &&
    choices.every((choice) => choice && choice.length <= MAX_CHOICE);
  const isLong = line.length > MAX_TICKET_TITLE;
  const { failed, text } = await desk.use('project_record', {
    kind: 'question',
    title: isLong ? `${line.slice(0, MAX_TICKET_TITLE - 1)}…` : line,
    ...(isLong && { detail: line }),
    ticket,
    ...(isChoice && { choices, recommended: 0 }),
  });
  if (failed) throw new Refusal(500, 'NOT_ASKED', text);
  await desk.say('I need a word from you before I go on.');
}

/** Where the project has a repository, people can merge what came out. */
async function propose(
  tables: Tables,
  desk: Desk,
  { key, title, group_id }: WorkRecord,
  text: string,
) {
  // One out of reach is tried all the same, and people hear why nothing came of it.
  const [repository = repositoriesOf(tables, group_id)[0]] = reachedRepositories(tables, group_id);
  if (!repository) return;
  const path = `/workspace/${repoName(repository)}/${key}.md`;
  const steps = [
    ['github_clone', { repository }],
    ['write', { path, text: `${text}\n` }],
    ['github_branch', { repository, message: title }],
    ['github_pr', { repository, title, text: `For the ticket “${title}”.` }],
  ] as const;
  for (const [tool, input] of steps) {
    const { failed, code, text: said } = await desk.use(tool, input);
    // Somebody has merged it already.
    if (code === 'SAME') return;
    const words = `There is no pull request: ${said}`;
    if (code === 'DECLINED') return desk.say(words);
    // It isn't done then, and can be tried again.
    if (failed) throw new Refusal(500, 'FAILED', words);
  }
}

const isCalled =
  (wanted: string) =>
  ({ name }: { name: string }) =>
    name === wanted;

/** Leaves a file with what was answered on the way. */
async function finish(
  { tables }: Asked['backend'],
  desk: Desk,
  { bot_id, thread_id }: WorkerRow,
  ticket: WorkRecord,
  steps: readonly Step[],
) {
  const { id, key, title } = ticket;
  const answers = tables.work
    .filter(({ goalId, kind }) => goalId === id && kind === 'decision')
    .flatMap(({ title: asked, responses }) =>
      responses.map(({ text, by_name }) => `- ${asked} ${text}${by_name ? ` (${by_name})` : ''}`),
    );
  const text = [`# ${title}`, steps.map((step) => `- [x] ${step.text}`), answers].flat().join('\n');
  const path = `/workspace/${key}.md`;
  await desk.use('write', { path, text });
  // The program may have ended after that, while somebody was asked about the rest.
  const isShared = tables.messages
    .in(thread_id)
    .some(({ author_id, files }) => author_id === bot_id && files.some(isCalled(`${key}.md`)));
  if (!isShared) await desk.use('share', { path });
  await propose(tables, desk, ticket, text);
  await desk.use('project_record', { key, status: 'done' });
  await desk.say(`“${title}” is done.`);
}
