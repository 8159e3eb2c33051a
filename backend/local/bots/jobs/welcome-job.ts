import type { Skill } from '#backend/local/replies/skill.ts';
import { seesChannel } from '#backend/local/shared/rights.ts';
import { formatReference } from '#common/texts/references.ts';

/** What a newcomer is taken to ask for. */
export const GREETING = 'Welcome me';

const SHOWN = 4;
const ASKED = /\b(?:welcome|greet|show) (?:me|us)\b/i;

/** Greets somebody by name, and shows where to start. */
export const showAround: Skill = ({ backend: { tables }, bot, asker, text }) => {
  if (!ASKED.test(text)) return;
  return async (desk) => {
    const channels = tables.channels
      .filter(({ server_id, type }) => server_id === bot.room && type !== 'voice')
      .filter((channel) => !channel.private && seesChannel(tables, channel, asker._id))
      .slice(0, SHOWN)
      .map(({ _id: id, name, topic }) => {
        const link = formatReference({ kind: 'channel', id, label: name });
        return `- ${link}${topic ? `: ${topic}` : ''}`;
      });
    const name = formatReference({ kind: 'person', id: asker._id, label: asker.name });
    const where = channels.length ? ' This is where to start:' : '';
    await desk.say([`Welcome, ${name}!${where}`, ...channels].join('\n'));
  };
};
