/*
 * Lets a bot publish when a message asks for it in plain words, without a model choosing the
 * tools. It serves the list first if the bot serves nothing here, because the publish tool refuses
 * a bot without an app.
 */
import { appsOf } from '#backend/local/apps/apps.ts';
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import { LIST_FOLDER } from '#backend/local/bots/list-files.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

const PUBLISH = /\bpublish\b.{0,40}\b(?:app|page|site|it|list)\b/i;

/** Publishes the app that the bot serves, or else its list, for whoever asks in plain words. */
export const publishApp: Skill = ({ text, bot, placeId, backend: { tables } }) => {
  if (!PUBLISH.test(text)) return;
  // "Publish the list as Our tools" gives "Our tools". Without such words the name stays
  // undefined, and an app published before keeps its address.
  const name = /\b(?:as|called|named) ["'“]?([a-z0-9][a-z0-9 -]{0,39})/i.exec(text)?.[1];
  return async (desk) => {
    if (!appsOf(tables, bot.id, audienceOf(tables, placeId)).length) {
      const { failed } = await desk.use('preview', { folder: LIST_FOLDER, title: 'The list' });
      if (failed) return desk.say('I have built no app yet.');
    }
    const { text: said, failed } = await desk.use('publish', { name });
    await desk.say(failed ? `It isn't published. ${said}` : said);
  };
};
