import type { Asked } from '#backend/local/replies/asked.ts';
import type { Desk } from '#backend/local/replies/desk.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { skills } from '#backend/local/skills.ts';
import type { createRpc } from '#realtime/rpc.ts';

type Work = { desk: Desk; asked: Asked; end: () => void };

/** Asks the bot of a channel, and gives its desk to the test, which ends the reply. */
export async function askBot(
  { rpc }: { rpc: ReturnType<typeof createRpc> },
  channelId: string,
  text = '@pip work with me',
) {
  let skill: Skill | undefined;
  const given = new Promise<Work>((give) => {
    skill = (asked) => (desk) => new Promise((end) => give({ desk, asked, end }));
    skills.unshift(skill);
  });
  try {
    await rpc.messages.send({ channelId, text });
    const work = await given;
    return { ...work, messageId: work.asked.replyId };
  } finally {
    skills.splice(0, skills.length, ...skills.filter((one) => one !== skill));
  }
}
