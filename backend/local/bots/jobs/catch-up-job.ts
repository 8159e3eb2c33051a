import type { Asked } from '#backend/local/replies/asked.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import type { CatchUpAnswer } from '#backend/records/catch-up.ts';

const MISSED = /\b(?:miss(?:ed)?|sum (?:it |this )?up|summar\w+|catch (?:me )?up|recap)\b/i;

/** Tells the newest messages, as the person can read them. */
export const tellMissed: Skill = (asked) => {
  if (!MISSED.test(asked.text)) return;
  return async (desk) => {
    const { backend, asker, text } = asked;
    let answer: CatchUpAnswer = { text: '', bullets: [] };
    await desk.step('read', 'the newest messages', () => {
      const channelId = placeMeant(asked);
      answer = backend.run(asker, 'catchup.detailed', { channelId }) as CatchUpAnswer;
      return answer.text;
    });
    const lines = answer.bullets.filter(
      // The question itself says nothing new.
      ({ sources }) => sources.every(({ id }) => backend.tables.messages.get(id)?.text !== text),
    );
    await desk.say([answer.text, ...lines.map((line) => `- ${line.text}`)].join('\n'));
  };
};

/** In a chat that nobody else reads, what happened at the bot's home is meant. */
function placeMeant({ backend: { tables }, bot, placeId }: Asked): string {
  const isOwn = tables.conversations.get(placeId)?.people.length === 1;
  return isOwn && tables.channels.has(bot.channel_id) ? bot.channel_id : placeId;
}
