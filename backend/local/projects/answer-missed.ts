import type { Pip } from '#backend/local/bots/pip.ts';
import {
  listensTo,
  projectBotsCalled,
  thinksAbout,
} from '#backend/local/projects/called-in-project.ts';
import type { ProjectRow } from '#backend/local/projects/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account, BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What a bot answers at once. */
type Turn = { bot: BotRow; asker: Account; channel_id: string; messages: MessageRow[] };

/** Has the bots of a project answer what people wrote to them while they rested. */
export function answerMissed(backend: Backend, pip: Pip, project: ProjectRow) {
  const { tables, records } = backend;
  records.together(() => {
    tables.projects.patch(project.id, { missed_since: undefined });
    for (const { bot, asker, channel_id, messages } of turnsFor(backend, project)) {
      const ids = messages.map(({ _id }) => _id);
      pip.ask(bot, asker, {
        channel_id,
        text: messages.map(({ text }) => text).join('\n\n'),
        request_id: ids.at(-1) ?? '',
        earlier_ids: ids.slice(0, -1),
      });
    }
  });
}

/** A model hears at once all that a person wrote to it. A script understands one wish at a time. */
function turnsFor(backend: Backend, project: ProjectRow): Iterable<Turn> {
  const { tables } = backend;
  const { id, listening } = project;
  const turns = new Map<string, Turn>();
  for (const messages of missedIn(tables, project)) {
    for (const message of messages) {
      const { author_id, channel_id: writtenIn, text, written_by } = message;
      const asker = tables.accounts.get(author_id);
      if (!asker) continue;
      const isElsewhere = listening.some((one) => one.channel_id === writtenIn);
      const channel_id = isElsewhere ? id : writtenIn;
      const said = { channel_id, text };
      // Whoever just talked to a script is answered once.
      const onlyWishes = message !== messages.at(-1);
      for (const bot of projectBotsCalled(backend, said, asker, { onlyWishes, isElsewhere })) {
        // Its own words would stand among those of its asker.
        if (bot.id === written_by) continue;
        const isThought = thinksAbout(backend, bot, said, asker);
        const key = isThought ? `${bot.id}/${asker._id}` : message._id;
        const before = turns.get(key)?.messages ?? [];
        turns.set(key, { bot, asker, channel_id, messages: [...before, message] });
      }
    }
  }
  return turns.values();
}

/** What still waits for an answer, by place. */
function missedIn(tables: Tables, project: ProjectRow): MessageRow[][] {
  const { id, listening, missed_since = 0 } = project;
  const written = [
    id,
    // Whoever put a thread away waits for nothing there.
    ...tables.threads.filter((one) => one.parent_id === id && !one.archived).map(({ _id }) => _id),
    ...listening.map((one) => one.channel_id).filter((each) => listensTo(tables, project, each)),
  ].map((placeId) =>
    tables.messages
      .in(placeId)
      .filter(({ created_at, removed_at }) => created_at >= missed_since && !removed_at),
  );
  const answered = new Set(
    written.flat().flatMap(({ author_id, reply_to, request_id }) =>
      [reply_to, request_id].filter((to) => {
        const asked = tables.messages.get(to ?? '');
        return asked && asked.author_id !== author_id;
      }),
    ),
  );
  return written.map((rows) =>
    rows.filter(({ _id, kind, poll }) => kind === 'text' && !poll && !answered.has(_id)),
  );
}
