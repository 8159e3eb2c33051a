import { expect, onTestFinished } from 'vitest';
import {
  GOOD_KEY,
  startFakeModelService,
  type Telling,
} from '#backend/local/testing/fake-model-service.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';

type Options = Parameters<typeof newBackend>[0] & { patienceMs?: number };

/** Ann has a model key, Ben has none. The model does as it is told. */
export async function thinkingWorkshop({ patienceMs = 10_000, ...options }: Options = {}) {
  const service = await startFakeModelService();
  onTestFinished(service.close);
  const modelService = { address: service.address, patienceMs };
  const backend = await newBackend({ modelService, ...options });
  const { tables } = backend;
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  await ann.rpc.keys.set({ provider: 'anthropic', key: GOOD_KEY });
  const channelId = backend.channel('workshop');

  function watch(messageId: string) {
    const reply = (): BotReply => {
      const row = tables.messages.get(messageId);
      if (row?.kind !== 'bot') throw new Error('No reply');
      return row.data;
    };
    return {
      messageId,
      reply,
      /** Of the newest part of that kind. */
      part: <Type extends ReplyPart['type']>(type: Type) =>
        reply().parts.findLast(
          (part): part is Extract<ReplyPart, { type: Type }> => part.type === type,
        ),
      finished: () => expect.poll(() => reply().status).toMatch(/done|error/),
    };
  }

  return {
    /** The file that the model is told to write. */
    written: () => tables.botFiles.find(({ path }) => path === '/workspace/a')?.content,
    backend,
    tables,
    service,
    ann,
    ben,
    channelId,
    watch,
    /** Has the model answer like this. */
    async ask(told: Telling[], text = 'go on', { rpc } = ann) {
      service.tell(...told);
      const id = await rpc.messages.send({ channelId, text: `@pip ${text}` });
      return watch(tables.messages.find(({ request_id }) => request_id === id)?._id ?? '');
    },
  };
}
