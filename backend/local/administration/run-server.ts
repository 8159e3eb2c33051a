/*
 * Recognises a plain request for a channel or an invite link and carries it out through the app_do
 * tool.
 */
import type { Skill } from '#backend/local/replies/skill.ts';

const INVITE = /\binvite links?\b/i;
const CHANNEL =
  /\b(?:make|create|add|start)\b.{0,20}?(?:\b(text|voice|forum) )?\bchannel (?:called |named |for |about )?["'“#]*([^"'”]{1,100}?)["'”,.!?\s]*(?:please)?[.!?\s]*$/i;

/** Makes invite links and channels for whoever asks in plain words. */
export const runServer: Skill = ({ text }) => {
  // "make a voice channel called Music please" gives the type "voice" and the name "Music". A text
  // that fits both patterns makes a channel.
  const [, type, name] = CHANNEL.exec(text) ?? [];
  if (name === undefined && !INVITE.test(text)) return;
  return async (desk) => {
    const made = await desk.use(
      'app_do',
      name === undefined
        ? { action: 'invites.create' }
        : { action: 'channels.create', name, type: type?.toLowerCase() },
    );
    await desk.say(made.failed ? 'Then it stays as it is.' : `Done. ${made.text}`);
  };
};
