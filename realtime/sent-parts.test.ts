/*
 * Passes bot replies through two ends, one shortening and one completing, and measures the JSON
 * between them.
 */
import { expect, test } from 'vitest';
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';
import type { MessageRecord } from '#backend/records/message.ts';
import { createSentParts } from '#realtime/sent-parts.ts';

const text = (words: string): ReplyPart => ({ type: 'text', text: words });

test('a reply comes in whole, though what stays is sent once', () => {
  const [here, there] = [createSentParts(), createSentParts()];
  /** How much went over the socket. */
  function send(status: BotReply['status'], parts: ReplyPart[], id = 'm1') {
    const record = { id, kind: 'bot', data: { status, parts } } as MessageRecord;
    const sent = JSON.stringify(here.shorten(record));
    expect(there.complete(JSON.parse(sent))).toEqual(record);
    return sent.length;
  }

  const long = text('output '.repeat(1_000));
  expect(send('streaming', [long])).toBeGreaterThan(7_000);
  // The same `long` object is passed each time: parts are compared by identity, so an equal copy
  // would be sent in full.
  for (const words of ['a', 'a b', 'a b c']) {
    expect(send('streaming', [long, text(words)])).toBeLessThan(200);
  }
  // As after "Try again", and another one beside it.
  send('thinking', []);
  send('streaming', [long], 'm2');
  send('streaming', [text('new'), long]);
  expect(send('done', [text('new'), long])).toBeLessThan(200);
  // The "done" before this made both ends forget the parts, so the same reply goes whole again.
  expect(send('done', [text('new'), long])).toBeGreaterThan(7_000);
});
