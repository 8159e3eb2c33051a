/** How many rows are drawn as a message joins 10,000 others. */
import type { Bench } from '#bench/figure.ts';
import { rendersOf } from '#src/testing/watch-renders.ts';

const settled = () => new Promise((done) => setTimeout(done, 500));

const bench: Bench = async () => {
  // React looks for who watches it as it is loaded.
  const { openConversation } = await import('#bench/conversation.page.tsx');
  const { ChatMessageRow } = await import(
    '#storybook/src/components/app/message/message-layout.tsx'
  );
  const { messageRecord } = await import('#src/chat/testing/records.ts');
  const { put, remove } = openConversation();
  await settled();
  const drawn = await rendersOf(async () => {
    put(messageRecord('new', { text: 'Here I am', created_at: Date.now() }));
    await settled();
  });
  remove();
  const rows = drawn[ChatMessageRow.name] ?? 0;
  return [{ name: 'rows drawn for a new message', unit: 'renders', ours: rows, bare: 1 }];
};

export default bench;
