/*
 * Checks the steps between places in a project as plain functions: each takes a `Where` and
 * returns another, so no page or backend is needed. Most cases start from `START`, chain a step or
 * two, and compare only the fields that matter.
 */
import { expect, test } from 'vitest';
import type { Project } from '#backend/records/project.ts';
import {
  type AttentionTarget,
  choose,
  closeTicket,
  land,
  openChat,
  openFileSource,
  openPull,
  openTicket,
  START,
  shownView,
  type Where,
} from '#src/projects/where/where.ts';

const ticketFromThreads = openTicket(START, 'oil');

test('back from a ticket leads to the tickets, and a tab leads to its start', () => {
  expect(shownView(ticketFromThreads)).toBe('tickets');
  expect(closeTicket(ticketFromThreads)).toMatchObject({ ticket: undefined, view: 'tickets' });
  // Here the view is still 'overview', as when a page loads with the ticket open, and closing
  // leads to the tickets all the same.
  expect(closeTicket({ ...START, ticket: 'oil' })).toMatchObject({ view: 'tickets' });
  expect(choose(openPull(START, 'pull'), 'prs')).not.toHaveProperty('record');
  expect(choose(ticketFromThreads, 'overview')).not.toHaveProperty('ticket');
});

test('the chat alone leaves the panel as it is', () => {
  const closed: Where = { ...ticketFromThreads, open: false };
  expect(choose(closed, 'main')).toMatchObject({ pane: 'coordinator', open: false });
  expect(choose(closed, 'context')).toMatchObject({ pane: 'project', open: true });
});

test('the last five chats stay as they were left', () => {
  // After the second a the list is b, c, d, e, a; adding f makes six, and b, now the oldest, drops
  // out.
  const ids = ['a', 'b', 'c', 'd', 'e', 'a', 'f'];
  const where = ids.reduce((last, id) => openChat(last, id), START);
  expect(where).toMatchObject({ chat: 'f', chats: ['c', 'd', 'e', 'a', 'f'] });
});

test('a file is looked up again and again, and left with the next step', () => {
  const file = { fileId: 'f', groupId: 'g', channelId: 't', messageId: 'm', sharedAt: 5 };
  const first = openFileSource(START, file);
  expect(first).toMatchObject({ view: 'chat', chat: 't', file: 'f', focus: { channelId: 't' } });
  // The tab drops `focus` and `file` but keeps `turn` at 1, so the second look gets 2 and counts
  // as a new jump.
  const again = openFileSource(choose(first, 'context'), file);
  expect(again.focus?.turn).toBeGreaterThan(first.focus?.turn ?? 0);
  expect(openFileSource(START, { ...file, channelId: 'g' })).toMatchObject({ pane: 'coordinator' });
  expect(choose(first, 'context')).not.toHaveProperty('file');
});

/**
 * Landing reads nothing of a project but its threads.
 */
const project = { threads: [{ id: 't', parentId: 'g' }] } as Project;

test.each<[string, Partial<AttentionTarget>, Partial<Where>]>([
  ['a question', { kind: 'question', recordId: 'q' }, { view: 'overview', record: 'q' }],
  ['a failed check', { kind: 'pr_failure', recordId: 'p' }, { view: 'prs', record: 'p' }],
  ['an approval in a thread', { channelId: 't' }, { view: 'chat', chat: 't' }],
  ['an approval in the chat', { channelId: 'g' }, { view: 'overview', pane: 'coordinator' }],
  ['an approval in a thread that is gone', { channelId: 'x' }, { view: 'context' }],
])('%s is found where it waits', (_, target, there) => {
  const asked = { kind: 'approval', room: 's', groupId: 'g', messageId: 'm', at: 1 } as const;
  // Starting from 'context' makes the last row telling: for a thread that isn't in the project the
  // view stays as it was.
  const where = land(choose(START, 'context'), { ...asked, ...target }, project);
  expect(where).toMatchObject({ ...there, attention: target });
});
