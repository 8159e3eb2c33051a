/*
 * Draws small components against a local backend to pin down when useQuery and useMutation cause
 * another draw. The components return null and hand what their hook gave them to onDraw, so the
 * list a test fills there is its record of draws. Each test signs in before it mounts anything,
 * then changes or asks the backend and compares that record.
 */
import { expect, test } from 'vitest';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { connect, live, reauth, rpc } from '#src/lib/backend/link.ts';
import { useMutation } from '#src/lib/backend/use-mutation.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { mount } from '#weftkit/testing/mount.tsx';

async function signIn() {
  const backend = await startPageBackend();
  const ann = await backend.newPerson('ann');
  connect(ann.address, signedInBridge);
  // connect starts a reauth too but doesn't wait for it. This one is awaited, so nothing is
  // mounted before it has settled.
  await reauth();
  return backend;
}

type Drawn<Shown> = { onDraw: (shown: Shown) => void };

type Names = { names: string; refetch: () => Promise<void> };

function ServerNames({ onDraw }: Drawn<Names>) {
  // fetching isn't read here, which is what lets a refetch with the same answer pass without a
  // draw.
  const { data, refetch } = useQuery('servers.list');
  onDraw({ names: data?.map(({ name }) => name).join() ?? '', refetch });
  return null;
}

function Busy({ onDraw }: Drawn<boolean>) {
  onDraw(useQuery('servers.list').fetching);
  return null;
}

test('who reads only the answer is drawn again only for another answer', async () => {
  await signIn();
  const drawn: Names[] = [];
  const busy: boolean[] = [];
  mount([
    <ServerNames key="names" onDraw={(shown) => drawn.push(shown)} />,
    <Busy key="busy" onDraw={(fetching) => busy.push(fetching)} />,
  ]);
  await expect.poll(() => drawn.at(-1)?.names).not.toBe('');
  await expect.poll(() => busy.at(-1)).toBe(false);

  const before = drawn.length;
  busy.length = 0;
  await drawn.at(-1)?.refetch();
  // busy was emptied before the refetch, so a true in it comes from that refetch, and a false at
  // its end means it is over. Without this the unchanged count of draws below would prove little.
  await expect.poll(() => busy.includes(true) && !busy.at(-1)).toBe(true);
  expect(drawn).toHaveLength(before);

  await rpc.servers.create({ name: 'Club' });
  await expect.poll(() => drawn.at(-1)?.names).toContain('Club');
});

function Asked({ onDraw }: Drawn<() => unknown>) {
  const servers = useQuery('servers.list');
  // data is read inside the function, so drawing itself reads nothing of the answer.
  onDraw(() => servers.data);
  return null;
}

test('who reads the answer only later, as when something is pressed, gets the present one', async () => {
  await signIn();
  let ask = (): unknown => undefined;
  mount(
    <Asked
      onDraw={(read) => {
        ask = read;
      }}
    />,
  );
  // The wait is for the store's snapshot, as this component may not be drawn again when the answer
  // comes.
  const { getSnapshot } = live.query('servers.list');
  await expect.poll(() => getSnapshot().status).toBe('ready');
  expect(ask()).toBe(getSnapshot().data);
});

type Creation = ReturnType<typeof useMutation<'servers.create'>>;

function CreateServer({ onDraw }: Drawn<Creation>) {
  onDraw(useMutation('servers.create'));
  return null;
}

test('a mutation tells that it runs, and how it failed', async () => {
  const backend = await signIn();
  const drawn: Creation[] = [];
  mount(<CreateServer onDraw={(shown) => drawn.push(shown)} />);
  // splice(0) empties drawn, so each call gives only the draws since the last one. After it
  // drawn[0] is gone, hence mutate is taken before the first call.
  const states = () => drawn.splice(0).map(({ pending, error }) => [pending, error?.message]);
  const mutate = drawn[0]?.mutate;

  const how = { status: 403, code: 'NO', message: 'Not you' };
  // With times at 1 the failure is used up by the first call, and the second one goes through.
  await backend.misbehave({ to: 'servers.create', how, times: 1 });
  await expect(mutate?.({ name: 'Club' })).rejects.toThrow('Not you');
  await expect.poll(() => drawn.at(-1)?.error).toBeDefined();
  expect(states()).toEqual([
    [false, undefined],
    [true, undefined],
    [false, 'Not you'],
  ]);

  expect(await mutate?.({ name: 'Club' })).toHaveProperty('serverId');
  await expect.poll(() => drawn.at(-1)?.pending).toBe(false);
  expect(states().at(-1)).toEqual([false, undefined]);
});
