/*
 * Greets the asker by name and links up to four channels to begin with. It answers when the
 * message asks for a welcome, as `GREETING` does, and looks the channels up only when the reply is
 * made.
 */
import { audienceOf, knownTo } from '#backend/local/bot-things/audience.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { formatReference } from '#common/texts/references.ts';

/** What a newcomer is taken to ask for. */
export const GREETING = 'Welcome me';

const SHOWN = 4;
const ASKED = /\b(?:welcome|greet|show) (?:me|us)\b/i;

/** Greets somebody by name, and shows where to start. */
export const showAround: Skill = ({ backend: { tables }, bot, asker, placeId, text }) => {
  if (!ASKED.test(text)) return;
  return async (desk) => {
    const known = knownTo(tables, audienceOf(tables, placeId));
    // Whatever is listed can be read by everybody in this place, so private channels and those not
    // known to its audience are dropped. The cut to four comes last, or hidden channels would use
    // up places.
    const channels = tables.channels
      .filter(({ server_id, type }) => server_id === bot.room && type !== 'voice')
      .filter((channel) => !channel.private && known(channel._id).isKnown)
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
