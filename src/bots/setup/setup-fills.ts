/** What the chat with Setup tells of the bot that is being made there. */
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';
import type { RoomMessage } from '#src/chat/room/room-message.ts';
import type { MadeBot } from '#storybook/src/components/app/bot-setup/bot-draft.tsx';
import type { DraftFill } from '#storybook/src/components/app/bot-setup/draft-values.ts';

type Profile = Extract<ReplyPart, { type: 'profile' }>;

/**
 * A later profile replaces an earlier one whole; their fields aren't merged.
 */
const lastProfile = ({ parts }: BotReply): Profile | undefined =>
  parts.findLast((part) => part.type === 'profile');

/** What Setup fills into the draft, in the order in which it came. */
export const setupFills = (messages: readonly RoomMessage[]): DraftFill[] =>
  messages.flatMap((message) => (message.kind === 'bot' ? fillsOf(message) : []));

/**
 * Each screen part becomes a fill of its own. The last profile then adds what those steps haven't
 * set already.
 */
function fillsOf({ id, live = false, data }: RoomMessage & { kind: 'bot' }): DraftFill[] {
  // The last value set for each field in this reply, under a trimmed lower-case key, so that '
  // name ' and `Name` meet.
  const set = new Map<string, unknown>();
  const fills: DraftFill[] = [];
  for (const part of data.parts) {
    if (part.type !== 'screen') continue;
    const steps = part.steps.map(({ ref, action, args }) => ({
      ref,
      action,
      args: Array.isArray(args) ? args : [],
    }));
    fills.push({ id: `${id}:${part.id}`, live, steps });
    for (const { ref, action, args } of steps) {
      if (action === 'setValue') set.set(ref.trim().toLowerCase(), args[0]);
    }
  }

  const { name, job, tone, face } = lastProfile(data) ?? {};
  // Drops empty values and those that the steps already set. After a step with 'Moss', a profile
  // named 'Wren' still gives a `Name` step, while one named 'Moss' gives none.
  const steps = Object.entries({ Name: name, Job: job, Tone: tone, Face: face })
    .filter(([field, value]) => value && set.get(field.toLowerCase()) !== value)
    .map(([ref, value]) => ({ ref, action: 'setValue', args: [value] }));
  if (steps.length) {
    const values = steps.map(({ args }) => args[0]).join('\n');
    // Other values are another fill.
    fills.push({ id: `${id}:profile:${values}`, live, steps });
  }
  return fills;
}

export type Greeted = { name: string; place: string | undefined; link: string };

/** The bot, once it is there. */
export function setupMade(
  messages: readonly RoomMessage[],
  greet: ((bot: Greeted) => void) | undefined,
): MadeBot | undefined {
  // A reply without a profile leaves the one before it standing, so the last profile in the order
  // of the messages decides.
  const profile = messages.reduce<Profile | undefined>(
    (last, message) => (message.kind === 'bot' && lastProfile(message.data)) || last,
    undefined,
  );
  if (profile?.status !== 'saved') return;
  const { name, place, link } = profile;
  // The way to greet needs both a link and `greet`; without either, the key is absent.
  return { name, place, ...(link && greet && { onGreet: () => greet({ name, place, link }) }) };
}
