/*
 * Seeds one bot with notes, a file, a tool list, a served folder and a daily routine, all within a
 * single save. The bot is found by its name and the routine's asker among the residents. If either
 * is gone, or the bot has no room, nothing at all is added. Starting the feature adds nothing
 * more.
 */
import { serveFolder } from '#backend/local/apps/apps.ts';
import { saveNote } from '#backend/local/bot-things/notes.ts';
import { addRoutine } from '#backend/local/bot-things/routines.ts';
import { LIST_FOLDER } from '#backend/local/bots/list-files.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { BOT, PEOPLE } from '#backend/local/community/people.ts';
import { saveFiles } from '#backend/local/computer/files.ts';
import { HOME } from '#backend/local/computer/paths.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

const NOTES = [
  'The garden shed is locked from October on. Pia has the key.',
  'Noor wants to be asked before anybody lends the router out.',
];

const CARE = `# Looking after the tools

- Wipe edges dry, then a drop of camellia oil.
- Saws hang by the handle.
- Glue comes off while it is soft.
- Pull the plug before you change anything that turns.
`;

/** Gives the workshop's bot some of everything that bots can have. */
function equip(backend: Backend) {
  const { tables } = backend;
  const bot = tables.bots.find(({ name }) => name === BOT.name);
  // Only a resident will do: a person who merely shows the same display name isn't taken for the
  // asker.
  const asker = tables.accounts.find(
    ({ resident, display }) => resident && display === PEOPLE.tomas.display,
  );
  // Somebody may have sent it away.
  if (!bot?.room || !asker) return;
  // The calls below share this, so that notes, files, folder and routine all belong to one bot at
  // one place.
  const maker = { backend, bot, placeId: bot.channel_id };
  for (const text of NOTES) saveNote(maker, text);
  saveFiles(maker, new Map([[`${HOME}/care.md`, Buffer.from(CARE)]]));
  createToolList(backend, bot).save();
  serveFolder(maker, { folder: LIST_FOLDER, title: 'Tools' });
  // The time zone is that of the machine which runs the seed, so 06:10 is meant by its clock.
  addRoutine(
    { ...maker, asker },
    {
      text: 'Take stock of the tools',
      time: '06:10',
      time_zone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    },
  );
}

export const firstThings: Feature = {
  seed: (backend, save) => save(() => equip(backend)),
  start: () => ({}),
};
