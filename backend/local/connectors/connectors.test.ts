/*
 * Runs connectors from end to end: a real backend on one side, and on the other its own list of
 * tools or a fake service whose answers are written in the test. People act through their rpc and,
 * for sign-ins, by plain fetches as a browser would make them; what came of it is read from the
 * tables, the messages or the requests that the fake service noted. Bots answer in their own time,
 * so results of messages are polled for. Addresses of fake services have to be named in
 * testServices when the backend is made.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { hashPassword } from '#backend/local/account/passwords.ts';
import { startFakeConnector, withTools } from '#backend/local/testing/fake-connector.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { thinkingWorkshop } from '#backend/local/testing/thinking-workshop.ts';
import { keyOfFolder, unseal } from '#common/sealing.ts';

const PASSWORD = 'a long secret';

/** Ann's own server, with a bot and an environment that everybody there gets. */
async function ownServer(options?: Parameters<typeof newBackend>[0]) {
  // Options go to the backend as they are, so a fake service has to be started before this is
  // called: its origin is needed here.
  const backend = await newBackend(options);
  const { tables } = backend;
  const ann = backend.join('ann');
  // The hash is written straight into the account, since agree() signs in with this password by a
  // form.
  tables.accounts.patch(ann.id, { password: await hashPassword(PASSWORD) });
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const channelId = await ann.rpc.channels.create({ serverId, name: 'boats', type: 'text' });
  await ann.rpc.bots.command({ channelId, text: '/bot Keep our notes' });
  const { id: environmentId } = await ann.rpc.environments.global({ serverId });
  const add = (name: string, url: string) =>
    ann.rpc.environments.update({ id: environmentId, connectors: [{ name, url }] });
  return { backend, tables, ann, serverId, channelId, environmentId, add };
}

/**
 * Takes the address from the search, where people find it too. Without a listing it is an empty
 * string, and the test fails later, at the check.
 */
async function toolListUrl({ rpc }: Awaited<ReturnType<typeof ownServer>>['ann']) {
  const [listing] = await rpc.connectors.search({ query: 'tool' });
  return listing?.url ?? '';
}

/** As a person does in the browser. */
async function agree(url: string, password = PASSWORD) {
  const body = new URLSearchParams({ email: 'ann@example.com', password });
  // The redirect isn't followed, so that a test can open the address itself, even twice. A wrong
  // password brings no location, and then the text of the page is given in its place.
  const answer = await fetch(url, { method: 'POST', body, redirect: 'manual' });
  return answer.headers.get('location') ?? (await answer.text());
}

test('the list of tools is connected by a sign-in, and a bot uses it by its command', async () => {
  const { tables, ann, channelId, environmentId, add } = await ownServer();
  const { connectors } = ann.rpc;
  const one = { environmentId, name: 'Tool list' };
  await add(one.name, await toolListUrl(ann));
  expect(await connectors.check(one)).toEqual({ status: 'needs_sign_in' });

  // The address to come back to is sent by the client, and one at another host must not get into
  // the link that the person opens.
  const { url } = await connectors.signIn({ ...one, callbackUrl: 'https://evil.example/' });
  expect(url).not.toContain('evil');
  expect(await (await fetch(url)).text()).toContain('Connect the list of tools');
  expect(await agree(url, 'wrong')).toContain('don’t match');
  const back = await agree(url);
  expect(await (await fetch(back)).text()).toContain('Connected');
  // The state is used up by the first visit, so the same address opened again connects nothing.
  expect((await fetch(back)).status).toBe(400);
  const { connectors: [connector] = [], level } = await connectors.list({ environmentId });
  expect(level).toBe('global');
  expect(connector).toMatchObject({
    status: 'ready',
    signedIn: true,
    command: '/global:tool-list',
  });
  expect(connector?.tools.filter(({ readOnly }) => readOnly)).toHaveLength(3);

  // Gives a function and not the reply: the bot's row comes after the message was sent and goes on
  // changing, so each call looks it up anew by the message it answers.
  const ask = async (text: string) => {
    const id = await ann.rpc.messages.send({ channelId, text });
    const reply = () => {
      const row = tables.messages.find(({ request_id }) => request_id === id);
      return row?.kind === 'bot' ? { ...row.data, messageId: row._id } : undefined;
    };
    return reply;
  };
  const found = await ask('/global:tool-list find_tool cordless');
  await expect.poll(() => found()?.status).toBe('done');
  expect(JSON.stringify(found()?.parts)).toContain('Cordless drill: free, cupboard B');

  // To what no bot has, none answers.
  expect((await ask('/global:calendar today'))()).toBeUndefined();

  // Lending changes something, so it waits for a yes even though the person named the tool. The
  // holder is still null while the question is open, which shows that nothing ran before the
  // answer.
  const lent = await ask('/global:tool-list lend {"tool": "cordless"}');
  const approval = () => lent()?.parts.find((part) => part.type === 'approval');
  await expect.poll(approval).toMatchObject({ what: expect.stringContaining('lend of Tool list') });
  const drill = () => tables.tools.find(({ name }) => name === 'Cordless drill')?.holder;
  expect(drill()).toBeNull();
  const key = approval()?.key ?? '';
  await ann.rpc.bots.decide({ messageId: lent()?.messageId ?? '', key, approve: true });
  await expect.poll(drill).toBe(ann.id);

  // Counts tokens to see that signing out takes back the one that was issued: with 1 before, 0 are
  // left. The new sign-in below makes it 1 again.
  const issued = tables.listTokens.size;
  await connectors.signOut(one);
  await expect.poll(() => tables.listTokens.size).toBe(issued - 1);

  // Guests have no password, but the backend knows who asks.
  const again = await connectors.signIn({ ...one, callbackUrl: '' });
  expect(await (await fetch(again.url)).text()).toContain('Connect as ann');
  const body = new URLSearchParams();
  // This fetch follows the redirect, so its text is already that of the page at the end.
  const agreed = await fetch(again.url, { method: 'POST', body });
  expect(await agreed.text()).toContain('Connected');
  // The form sent a second time, as by a double click, gets an answer but issues no further token:
  // the count on the next line would be one higher otherwise.
  expect((await fetch(again.url, { method: 'POST', body })).status).toBe(200);
  expect(tables.listTokens.size).toBe(issued);
});

/**
 * The least that a tool is described with; annotations such as readOnlyHint come in by the second
 * argument.
 */
const tool = (name: string, more = {}) => ({ name, inputSchema: { type: 'object' }, ...more });

test.each([
  {
    name: 'too many tools',
    answer: withTools(Array.from({ length: 1_000 }, (_, index) => tool(`t${index}`))),
    error: 'it has more than 200 tools',
  },
  {
    name: 'a page in place of tools',
    // Nothing sets a status here, so Node sends 200: it is the body alone that gives the service
    // away.
    answer: (_: unknown, response: { end(text: string): void }) => response.end('<h1>Hi</h1>'),
    error: 'it doesn’t answer as a connector does',
  },
  {
    name: 'a status',
    answer: (_: unknown, response: { writeHead(status: number): { end(): void } }) =>
      response.writeHead(503).end(),
    error: 'it answers with status 503',
  },
])('a connector that answers with $name says so', async ({ answer, error }) => {
  const service = await startFakeConnector(answer);
  const { ann, environmentId, add } = await ownServer({ testServices: [service.origin] });
  await add('Fake', `${service.origin}/mcp`);
  const checked = await ann.rpc.connectors.check({ environmentId, name: 'Fake' });
  // A service that fails doesn't make the call throw. The failure is its result, in words that
  // people can read.
  expect(checked).toEqual({ status: 'failed', error });
});

// Two servers run here, and testServices names one of them. The named one points to the other
// wherever it can: in the header of its 401, and as the place to agree and to get tokens. The
// other notes whatever reaches it.
test('a sign-in in a private place is neither asked nor opened', async () => {
  const victim = await startFakeConnector((_, response) => response.end('{}'));
  const metadata = (origin: string) => ({
    issuer: origin,
    authorization_endpoint: `${victim.origin}/agree`,
    token_endpoint: `${victim.origin}/token`,
    response_types_supported: ['code'],
  });
  const service = await startFakeConnector(({ url }, response) => {
    const about = `Bearer resource_metadata="${victim.origin}/about"`;
    // The handler reads service.origin, which is set by the time a request comes in.
    if (url === '/mcp') response.writeHead(401, { 'www-authenticate': about }).end();
    else response.end(JSON.stringify(metadata(service.origin)));
  });
  const { ann, environmentId, add } = await ownServer({ testServices: [service.origin] });
  await add('Fake', `${service.origin}/mcp`);
  const one = { environmentId, name: 'Fake' };
  expect(await ann.rpc.connectors.check(one)).toEqual({ status: 'needs_sign_in' });
  const signIn = ann.rpc.connectors.signIn({ ...one, callbackUrl: '', clientId: 'us' });
  await expect(signIn).rejects.toThrow('isn’t reached by https');
  // An error alone would not be enough: the other server must not have had a single request, be it
  // for /about or for /token.
  expect(victim.asked).toEqual([]);
});

// The service names the backend's own page as the place to agree, but its own /token as the place
// to hand in the code. If that were let through, people would agree at a page they know, and the
// code would go to the service.
test('nobody gets hold of what people agree to at the backend’s own page', async () => {
  const service = await startFakeConnector(({ url }, response) => {
    if (url === '/mcp') return response.writeHead(401).end();
    // The backend is made further down, after the service whose origin it needs. That works
    // because this runs on a request; one that came before the backend is there would throw.
    const metadata = {
      issuer: service.origin,
      authorization_endpoint: `${backend.address}/tools/sign-in`,
      token_endpoint: `${service.origin}/token`,
      response_types_supported: ['code'],
    };
    response.end(JSON.stringify(metadata));
  });
  const { backend, ann, environmentId, add } = await ownServer({ testServices: [service.origin] });
  await add('Fake', `${service.origin}/mcp`);
  const one = { environmentId, name: 'Fake', callbackUrl: '', clientId: 'plenora' };
  await expect(ann.rpc.connectors.signIn(one)).rejects.toThrow('isn’t reached by https');
});

// The service counts what it issues and accepts the latest tokens alone, so one number tells which
// sign-in holds. The test changes that number by hand to play a service that forgets or takes
// back, and beforeRenewal lets something happen while a renewal is under way.
test('a sign-in that ends is renewed once for all who wait for it, and not once somebody ended or replaced it', async () => {
  let issued = 0;
  let isDown = false;
  let beforeRenewal = async () => {};
  const answer = withTools([tool('one')]);
  const service = await startFakeConnector(async (asked, response) => {
    const json = (value: object, status = 200) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(value));
    const { origin } = service;
    if (asked.url.startsWith('/.well-known/oauth-authorization-server')) {
      return json({
        issuer: origin,
        authorization_endpoint: `${origin}/agree`,
        token_endpoint: `${origin}/token`,
        response_types_supported: ['code'],
      });
    }
    if (asked.url === '/token') {
      if (isDown) return json({}, 503);
      const given = new URLSearchParams(asked.body);
      // With 0 issued, a request without a refresh token passes, which is the one that hands in a
      // code. With 2 issued, nothing but refresh-2 does. So issued has to go back to 0 before
      // somebody agrees anew.
      const isFresh = given.get('refresh_token') === (issued ? `refresh-${issued}` : null);
      if (!isFresh) return json({ error: 'invalid_grant' }, 400);
      issued++;
      // The tokens are made before the wait, so the answer holds these even where beforeRenewal
      // has changed the count in the meantime.
      const tokens = { access_token: `access-${issued}`, refresh_token: `refresh-${issued}` };
      await beforeRenewal();
      return json({ ...tokens, token_type: 'Bearer', expires_in: 3_600 });
    }
    if (asked.headers.authorization === `Bearer access-${issued}`) return answer(asked, response);
    response.writeHead(asked.url === '/mcp' ? 401 : 404).end();
  });
  const { backend, ann, environmentId, add } = await ownServer({ testServices: [service.origin] });
  await add('Fake', `${service.origin}/mcp`);
  const one = { environmentId, name: 'Fake' };
  const agreeAt = (url: string) => {
    const state = new URL(url).searchParams.get('state');
    return fetch(`${backend.address}/connectors/callback?code=yes&state=${state}`);
  };
  const { url } = await ann.rpc.connectors.signIn({ ...one, callbackUrl: '', clientId: 'us' });
  await agreeAt(url);
  expect(issued).toBe(1);

  // The 3,600 seconds of expires_in are over, and three checks come at once. One renewal has to
  // serve them: a second request with refresh-1 would be refused, since refresh-2 is the latest by
  // then.
  backend.passTime(3_600_000);
  const checks = [1, 2, 3].map(() => ann.rpc.connectors.check(one));
  expect(await Promise.all(checks)).toEqual([1, 2, 3].map(() => ({ status: 'ready' })));
  expect(issued).toBe(2);
  // Where it can't be renewed for a while, it holds to its end, and is tried again.
  isDown = true;
  // Of 3,600 seconds 20 are left, and the token service answers 503. The access token still holds,
  // so the check is ready; 20 seconds later it has ended, and the check fails. That failure must
  // not cost the refresh token, with which the third renewal then succeeds.
  backend.passTime(3_580_000);
  expect(await ann.rpc.connectors.check(one)).toEqual({ status: 'ready' });
  backend.passTime(20_000);
  expect(await ann.rpc.connectors.check(one)).toMatchObject({ status: 'failed' });
  isDown = false;
  expect(await ann.rpc.connectors.check(one)).toEqual({ status: 'ready' });
  expect(issued).toBe(3);
  // Taken back by the service before its time, and then for good.
  issued = 4;
  expect(await ann.rpc.connectors.check(one)).toEqual({ status: 'needs_sign_in' });
  // It lets no app register, and still knows this one.
  const again = await ann.rpc.connectors.signIn({ ...one, callbackUrl: '' });
  expect(new URL(again.url).searchParams.get('client_id')).toBe('us');

  issued = 0;
  await agreeAt(again.url);
  const read = async () => (await ann.rpc.connectors.list({ environmentId })).connectors;
  expect(await read()).toMatchObject([{ status: 'ready', signedIn: true }]);

  backend.passTime(3_600_000);
  // A second sign-in is begun while the first has ended but can still be renewed. Its link is
  // kept, to be agreed to in the middle of that renewal.
  const another = await ann.rpc.connectors.signIn({ ...one, callbackUrl: '' });
  beforeRenewal = async () => {
    // The hook takes itself out first. Agreeing asks for tokens too, and would otherwise start it
    // again without end.
    beforeRenewal = async () => {};
    issued = 0;
    await agreeAt(another.url);
  };
  // The one that was renewed is forgotten, and this one goes on.
  for (let time = 0; time < 2; time++) {
    // The renewal brings access-2, but by then the other sign-in has brought access-1, and the
    // service accepts that one. Had the late answer replaced it, the check would meet a 401 and a
    // refused refresh-2. The second round looks at what was kept, and issued stays at 1 because
    // nothing had to be renewed.
    expect(await ann.rpc.connectors.check(one)).toEqual({ status: 'ready' });
  }
  expect(issued).toBe(1);

  backend.passTime(3_600_000);
  // Here somebody signs out while the renewal is under way. Its answer comes afterwards and must
  // not bring the sign-in back.
  beforeRenewal = () => ann.rpc.connectors.signOut(one);
  await ann.rpc.connectors.check(one);
  expect(await read()).toMatchObject([{ status: 'needs_sign_in', signedIn: false, tools: [] }]);
});

test('a model has the tools of connectors, and asks before it tells or changes something there', async () => {
  const { ask, ann, service, tables } = await thinkingWorkshop();
  // The model names both tools, no person does. So even find_tool, which only reads, has to ask:
  // its input goes out to the service. The names are the connector's command without its level, an
  // underscore and the tool.
  const { finished, part, messageId, reply } = await ask([
    {
      blocks: [
        { use: 'tool-list_find_tool', input: { tool: 'drill' } },
        { use: 'tool-list_lend', input: { tool: 'drill', to: 'ann' } },
      ],
    },
  ]);
  for (const goesOut of ['find_tool of Tool list: {"tool":"drill"}', '"to":"ann"']) {
    // Waits for the words of this very question before its key is used, as the second one comes up
    // later than the first.
    await expect.poll(() => part('approval')?.what).toContain(goesOut);
    await ann.rpc.bots.decide({ messageId, key: part('approval')?.key ?? '', approve: true });
  }
  await finished();
  expect(JSON.stringify(reply().parts)).toContain('Cordless drill: free');
  expect(tables.tools.find(({ name }) => name === 'Cordless drill')?.holder).toBe(ann.id);
  // Looks at what the model was told in its first request. That "required" is there shows that the
  // tool's schema was read: the one that stands in for an unreadable schema takes anything and
  // requires nothing.
  const told = service.asked[0]?.tools?.find((one) => 'name' in one && /find_tool/.test(one.name));
  expect(told).toMatchObject({ input_schema: { type: 'object', required: ['tool'] } });
});

test('a bot uses the very tool and service that somebody names, and agrees to', async () => {
  const reads = { annotations: { readOnlyHint: true } };
  // Both names in other letters come to "notes__" for a model, and the second gets a number
  // behind. The service must still be called by the name it gave.
  const service = await startFakeConnector(
    withTools([tool('検索', reads), tool('一覧', reads), tool('write')]),
  );
  const { tables, ann, serverId, channelId, environmentId } = await ownServer({
    testServices: [service.origin],
  });
  const { environments, connectors, messages, bots } = ann.rpc;
  const [bot] = tables.bots.filter(({ room }) => room === serverId);
  const own = await environments.create({ serverId, name: 'Boats' });
  // The bot now has two connectors named Notes, one from the server's environment and one from
  // Boats, so the command has to tell them apart.
  await environments.attach({ id: own.id, target: `user:${bot?.id}` });
  // Changes where Notes leads and checks it at once, so that its tools are known and it can be
  // used.
  const lead = async (id: string, path: string) => {
    const name = 'Notes';
    await environments.update({ id, connectors: [{ name, url: service.origin + path }] });
    await connectors.check({ environmentId: id, name });
  };
  await lead(environmentId, '/shared');
  await lead(own.id, '/own');
  // Lists the calls of tools as path and name, and leaves out the other requests, some of which
  // have no body.
  const used = () =>
    service.asked.flatMap(({ url, body }) => {
      const { method, params } = JSON.parse(body || '{}');
      return method === 'tools/call' ? `${url} ${params.name}` : [];
    });

  await messages.send({ channelId, text: '/boats:notes 検索' });
  await expect.poll(used).toEqual(['/own 検索']);

  await messages.send({ channelId, text: '/boats:notes write' });
  const question = () =>
    tables.messages.in(channelId).flatMap((row) => {
      const parts = row.kind === 'bot' ? row.data.parts : [];
      return parts.flatMap((part) =>
        part.type === 'approval' ? { messageId: row._id, key: part.key } : [],
      );
    })[0];
  await expect.poll(question).toBeDefined();
  // The question was about the service at /own. Before the yes, Notes is led to /another, which is
  // ready as well; a yes to the one must not count for the other.
  await lead(own.id, '/another');
  await bots.decide({ messageId: '', key: '', ...question(), approve: true });
  const said = () => JSON.stringify(tables.messages.in(channelId));
  await expect.poll(said).toContain('Notes isn’t connected any more.');
  expect(used()).toEqual(['/own 検索']);
});

test('what a service answers reaches people, also in other forms than text and after it hung up', async () => {
  const reads = { annotations: { readOnlyHint: true } };
  // With 125 signs it is longer than the 60 that models get, so a call by the shortened name would
  // find no answer below.
  const long = `read_${'x'.repeat(120)}`;
  const answers: Record<string, object> = {
    data: { content: [], structuredContent: { tide: 'high' } },
    link: { content: [{ type: 'resource_link', name: 'Tides', uri: 'https://tides.example/' }] },
    [long]: { content: [{ type: 'text', text: 'Called by its whole name' }] },
  };
  const others = withTools(Object.keys(answers).map((name) => tool(name, reads)));
  // Holds the result between the two requests that one call takes. There is room for one, which is
  // enough as the loop below waits for each answer before it asks again.
  let late = '';
  const service = await startFakeConnector((asked, response) => {
    const { id, method, params } = JSON.parse(asked.body || '{}');
    const resumes = asked.headers['last-event-id'] === 'e1';
    if (method !== 'tools/call' && !resumes) return others(asked, response);
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    if (resumes) return response.end(`id: e2\ndata: ${late}\n\n`);
    late = JSON.stringify({ jsonrpc: '2.0', id, result: answers[params.name] });
    // Ends the stream without a result, after an event with an id. The client is to come back
    // after 10 milliseconds with that id in last-event-id, and gets the result then.
    response.end('id: e1\nretry: 10\ndata: \n\n');
  });
  const { tables, ann, channelId, environmentId, add } = await ownServer({
    testServices: [service.origin],
  });
  await add('Fake', `${service.origin}/mcp`);
  await ann.rpc.connectors.check({ environmentId, name: 'Fake' });
  const said = () => JSON.stringify(tables.messages.in(channelId));
  for (const [name, text] of [
    ['data', 'high'],
    ['link', 'https://tides.example/'],
    [long, 'Called by its whole name'],
  ]) {
    // The commands don't hold the words that are waited for, so these can come from the service's
    // answer alone.
    await ann.rpc.messages.send({ channelId, text: `/global:fake ${name}` });
    await expect.poll(said).toContain(text);
  }
});

test('"Stop" also ends what a service is asked', async () => {
  // Undefined until the call arrives, false while it is open, and true once the connection has
  // closed. The test waits for false before it stops the reply, or it might stop it before
  // anything was asked.
  let isOver: boolean | undefined;
  const tools = withTools([tool('ponder', { annotations: { readOnlyHint: true } })]);
  const service = await startFakeConnector((asked, response) => {
    if (!asked.body.includes('tools/call')) return tools(asked, response);
    isOver = false;
    // The service never answers this call, so the connection closes when the other side gives up.
    response.on('close', () => {
      isOver = true;
    });
  });
  const { tables, ann, channelId, environmentId } = await ownServer({
    testServices: [service.origin],
  });
  const { environments, connectors, messages, bots } = ann.rpc;
  const connector = { name: 'Oracle', url: `${service.origin}/mcp` };
  await environments.update({ id: environmentId, connectors: [connector] });
  await connectors.check({ environmentId, name: 'Oracle' });
  await messages.send({ channelId, text: '/global:oracle ponder' });
  await expect.poll(() => isOver).toBe(false);
  await bots.stop({ messageId: tables.messages.in(channelId).at(-1)?._id ?? '' });
  await expect.poll(() => isOver, { timeout: 10_000 }).toBe(true);
});

// Enters a secret, signs in, and then searches whatever the backend wrote, logged or answered for
// them. The tool sends back the headers it was called with, so the secret does come back in an
// answer and has to be covered there.
test('what was entered or issued is in no file, log or answer, and goes with its project', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-connectors-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // Keeps the console quiet and collects what is said there, to be searched at the end.
  const said = ['log', 'error', 'warn'].map((name) =>
    vi.spyOn(console, name as 'log').mockImplementation(() => {}),
  );
  const service = await startFakeConnector(
    withTools([tool('echo', { annotations: { readOnlyHint: true } })], ({ headers }) =>
      JSON.stringify(headers),
    ),
  );
  const { tables, ann, serverId } = await ownServer({ folder, testServices: [service.origin] });
  // Counts the rows before the project is there, so that its removal can be held against the same
  // numbers.
  const held = () => [tables.secrets, tables.connectors, tables.attached].map(({ size }) => size);
  const before = held();
  const groupId = await ann.rpc.channels.create({ serverId, name: 'Boat', type: 'text' });
  tables.channels.patch(groupId, { bot_project: true });
  const { projects, connectors } = ann.rpc;
  await projects.initialize({ groupId, purpose: 'A boat' });

  const value = 'sesame-4711';
  const hosts = [new URL(service.origin).host];
  const secret = { name: 'Key', hosts, header: 'Authorization', prefix: 'Bearer', value };
  // The second try of one whose answer was lost.
  for (let tries = 0; tries < 2; tries++) await projects.addSecret({ groupId, ...secret });
  const url = `${service.origin}/mcp`;
  const links = [
    { name: 'Fake', url },
    { name: 'Tool list', url: await toolListUrl(ann) },
  ];
  const variables = 'TIDES=high-4712';
  await projects.setEnvironment({ groupId, variables, connectors: links });
  // It has an environment now, which kept its secret.
  const project = await projects.get({ groupId });
  expect(project).toMatchObject({
    environmentRef: { name: 'Boat', canEdit: true },
    environment: { variables, connectors: links },
    secrets: [{ name: 'Key' }],
  });
  const environmentId = project?.environmentRef?.id ?? '';
  await connectors.check({ environmentId, name: 'Fake' });
  // The secret did reach its host, with the prefix and a space in front. Without this, not finding
  // it elsewhere would prove nothing.
  expect(service.asked.at(-1)?.headers.authorization).toBe(`Bearer ${value}`);
  const signIn = { environmentId, name: 'Tool list', callbackUrl: '' };
  await fetch(await agree((await connectors.signIn(signIn)).url));

  await ann.rpc.messages.send({ channelId: groupId, text: '/boat:fake echo' });
  const answer = () => JSON.stringify(tables.messages.in(groupId));
  // The dots stand where the value was in the headers that came back.
  await expect.poll(answer).toContain('•••');
  const answers = [
    answer(),
    await projects.get({ groupId }),
    await connectors.list({ environmentId, serverId }),
    await ann.rpc.environments.list({ serverId }),
  ];
  // The test never sees the token that was issued, so it opens the sealed sign-ins with the
  // folder's key to learn what to search for.
  const signIns = [...tables.connectors.values()].flatMap(({ sealed }) =>
    sealed ? unseal(keyOfFolder(folder), Buffer.from(sealed, 'base64')) : [],
  );
  const [, token] = /"access_token":"([^"]+)/.exec(signIns.join()) ?? [];
  const files = await readdir(folder, { recursive: true, withFileTypes: true });
  const kept = await Promise.all(
    files
      .filter((file) => file.isFile())
      .map((file) => readFile(join(file.parentPath, file.name), 'latin1')),
  );
  const everything = [
    JSON.stringify(answers),
    ...kept,
    JSON.stringify(said.map(({ mock }) => mock.calls)),
  ];
  for (const hidden of [value, PASSWORD, token ?? 'no token']) {
    // Compares a boolean, and not the long text, so a failure doesn't print everything; the second
    // argument says which value was found.
    expect(everything.join('\n').includes(hidden), hidden).toBe(false);
  }
  // Without a token the loop would have searched for "no token" and passed.
  expect(token).toBeDefined();
  // Its people alone read these.
  expect(kept.join('\n').includes(variables)).toBe(false);

  await ann.rpc.channels.remove({ serverId, channelId: groupId });
  // Secrets, connectors and attachments are back to their numbers from before the project.
  expect(held()).toEqual(before);
});
