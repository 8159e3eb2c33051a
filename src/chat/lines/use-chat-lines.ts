/*
 * Joins a room's messages with the lookup of people and turns them into rows through a converter
 * that belongs to the component using the hook.
 */
import { useState } from 'react';
import type { RoomBot } from '#backend/records/bot.ts';
import type { BotMoods } from '#src/chat/lines/bot-mood.ts';
import { createLines } from '#src/chat/lines/lines.ts';
import { authorLook, usePerson } from '#src/chat/lines/people.ts';
import type { Me } from '#src/chat/lines/to-line.ts';
import type { RoomMessage } from '#src/chat/room/room-message.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

type Room = {
  me: Me;
  bots: readonly RoomBot[];
  moods: BotMoods;
  /** A conversation or a bot's chat. */
  dm: boolean;
};

/** A room's messages as the message views take them. */
export function useChatLines(
  messages: readonly RoomMessage[],
  { moods, ...room }: Room,
): readonly ChatLine[] {
  // React calls createLines for the first render and keeps its result, so later renders go through
  // the same converter.
  const [linesOf] = useState(createLines);
  const person = usePerson();
  return linesOf(messages, { ...room, author: authorLook(person), person }, moods);
}
