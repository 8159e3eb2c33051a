/*
 * Runs the RPC client against a fake fetch that gives one fixed body and status and records what
 * was asked. So a test can check the request that went out as well as the answer or RpcError that
 * came back. One test concerns types alone, and the last pins how stableKey treats order.
 */
import { expect, expectTypeOf, test } from 'vitest';
import { createClient, createRpc, type Rpc, RpcError } from '#realtime/rpc.ts';
import { stableKey } from '#realtime/stable-key.ts';

/** Answers every request with the same body, and keeps what was asked. */
function answering(body: string, status = 200) {
  const asked: { address: string; options: RequestInit | undefined }[] = [];
  const fetch = async (address: string, options?: RequestInit) => {
    asked.push({ address, options });
    // Made anew for each call, because the body of a Response can be read only once.
    return new Response(body, { status });
  };
  return { asked, fetch };
}

// Both forms must give the same address: one trailing slash is dropped before "/rpc" is added.
test.each(['https://home.test', 'https://home.test/'])('a call to %s', async (baseUrl) => {
  const { asked, fetch } = answering('{"data":["a"]}');
  const rpc = createRpc({ baseUrl, fetch, token: () => 'secret', headers: { 'x-extra': '1' } });

  expect(await rpc.presence.room({ room: 'r1' })).toEqual(['a']);
  await rpc.servers.list();

  expect(asked[0]).toEqual({
    address: 'https://home.test/rpc/presence.room',
    options: {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        authorization: 'Bearer secret',
        'x-extra': '1',
      },
      body: '{"room":"r1"}',
    },
  });
  // A call without input sends an empty body, not "null" or "{}".
  expect(asked[1]?.options?.body).toBe('');
});

// Issues of another form are dropped alone, so the code and message beside them survive. A body
// that can't be read falls back to INTERNAL and the HTTP status, even under 200.
test.each([
  {
    name: 'a refusal',
    status: 403,
    body: '{"error":{"code":"NO","message":"Not yours","issues":[{"path":"id","message":"bad"}]}}',
    failure: { code: 'NO', message: 'Not yours', issues: [{ path: 'id', message: 'bad' }] },
  },
  {
    name: 'a refusal with issues of another form',
    status: 400,
    body: '{"error":{"code":"NO","message":"Not yours","issues":[{"path":["id"]}]}}',
    failure: { code: 'NO', message: 'Not yours', issues: undefined },
  },
  {
    name: 'an error under a success status',
    status: 200,
    body: '{"error":{"code":"NO","message":"Not yours"}}',
    failure: { code: 'NO', message: 'Not yours' },
  },
  {
    name: 'a page that is no answer',
    status: 502,
    body: '<html>',
    failure: { code: 'INTERNAL', message: 'HTTP 502' },
  },
  {
    name: 'a success that was cut short',
    status: 200,
    body: '{"data":{"channel',
    failure: { code: 'INTERNAL', message: 'HTTP 200' },
  },
])('$name raises an RpcError', async ({ status, body, failure }) => {
  const { call } = createClient('', answering(body, status));

  // The rejection becomes a plain value here; a call that wrongly succeeded would then fail the
  // instance check below.
  const raised = await call('servers.list').catch((error: unknown) => error);

  expect(raised).toBeInstanceOf(RpcError);
  expect(raised).toMatchObject({ ...failure, status });
});

// The empty body is never parsed, while "{}" is parsed and simply lacks data.
test.each(['', '{}'])('a success with the body "%s" has no data', async (body) => {
  const { call } = createClient('', answering(body));
  expect(await call('messages.remove', { id: 'm1' })).toBeUndefined();
});

test('only what is declared compiles', () => {
  expectTypeOf<Rpc['servers']>().not.toHaveProperty('explode');
  expectTypeOf<Rpc['messages']['typers']>().parameters.toEqualTypeOf<
    [input: { channelId: string }]
  >();
});

test('a key holds the order of lists, not that of objects', () => {
  expect(stableKey({ b: [2, 1], a: { d: 1, c: 2 } })).toBe(
    stableKey({ a: { c: 2, d: 1 }, b: [2, 1] }),
  );
  expect(stableKey([1, 2])).not.toBe(stableKey([2, 1]));
  // JSON.stringify gives no text for undefined, so the key isn't the string "undefined".
  expect(stableKey(undefined)).toBeUndefined();
});
