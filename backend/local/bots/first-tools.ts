/*
 * Fills the tools table from a fixed list for the first bot with the expected name, and does
 * nothing without such a bot. The bots feature calls it while seeding, inside a save.
 */
import { BOT, type Resident } from '#backend/local/community/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** What the bot's list says, and who has what. */
const TOOLS: { name: string; place: string; holder?: Resident }[] = [
  { name: 'Router', place: 'cupboard A', holder: 'noor' },
  { name: 'Trim router', place: 'cupboard B' },
  { name: 'Cordless drill', place: 'cupboard B' },
  { name: 'Spokeshave', place: 'wall, left of the window' },
  { name: 'Block plane', place: 'wall, left of the window' },
  { name: 'Long clamps', place: 'behind the door', holder: 'tomas' },
  { name: 'Blue tape measure', place: 'garden shed, second hook', holder: 'pia' },
  { name: 'Sharpening stones', place: 'sink' },
];

/** Gives the workshop's bot its list. */
export function listTools({ tables }: Backend) {
  const bot = tables.bots.find(({ name }) => name === BOT.name);
  // Somebody may have removed it.
  if (!bot) return;
  for (const { holder, ...tool } of TOOLS) {
    // Ids are new on each run, so a second run would add the tools again instead of replacing
    // them.
    const id = crypto.randomUUID();
    // Only residents count, so a person who has taken the name “noor” doesn't end up with the
    // router. Without a match the holder is null.
    const lent = tables.accounts.find(({ name, resident }) => resident && name === holder);
    tables.tools.set(id, { ...tool, id, bot_id: bot.id, holder: lent?._id ?? null });
  }
}
