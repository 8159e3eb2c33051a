import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import type { AgentComponent, AgentStep } from '#weftkit/core/page/agent/agent-types.ts';
import { frameTurn } from '#weftkit/core/page/agent/frames.ts';
import { hover, press } from '#weftkit/testing/gestures.ts';

type Rpc = Awaited<ReturnType<typeof openWorkspace>>['bob'];

/** What somebody else finds everywhere, but for how the person themselves looks. */
async function viewOf(rpc: Rpc, personId: string) {
  const channels = await rpc.servers.channels();
  const servers = [...new Set(channels.map(({ server_id }) => server_id))];
  const view = await Promise.all([
    ...channels.flatMap(({ _id: channelId }) => [
      rpc.messages.list({ channelId, limit: 100 }),
      rpc.pins.list({ channelId }),
      rpc.threads.list({ channelId }),
    ]),
    ...servers.flatMap((serverId) => [
      rpc.servers.get({ serverId }),
      rpc.bots.list({ room: serverId }),
      rpc.voice.roster({ serverId }),
    ]),
    rpc.dms.list(),
    rpc.unread.notices(),
  ]);
  const isPerson = (value: unknown) => (value as { id?: string } | null)?.id === personId;
  return JSON.parse(JSON.stringify(view, (_, value) => (isPerson(value) ? 'the person' : value)));
}

/** What the page asks the backend for, by the step that was under way, and what it opens. */
function watchDoings() {
  const asked = new Map<string, string>();
  const opened: unknown[] = [];
  const doing = { step: '' };
  const { fetch, open } = window;
  window.fetch = (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    const [, name] = /\/rpc\/([\w.]+)/.exec(address) ?? [];
    if (name && !asked.has(name)) asked.set(name, doing.step);
    return fetch(input, init);
  };
  window.open = (address) => {
    opened.push(`${address} by ${doing.step}`);
    return null;
  };
  onTestFinished(() => void Object.assign(window, { fetch, open }));
  return { asked, opened, doing };
}

/** Everything that a component takes, each with something that it may take. */
function stepsFor({ ref, actions, buttons = [], items, ...state }: AgentComponent): AgentStep[] {
  return actions.flatMap((action): AgentStep[] => {
    if (action === 'press') {
      return buttons.length
        ? buttons.map((button) => ({ ref, action, args: [button] }))
        : [{ ref, action }];
    }
    const on = state.checked ?? state.pressed ?? state.open;
    const isFlag = /^set(Open|Checked|Pressed)$/.test(action);
    const value = state.component === 'slider' ? 10 : action === 'react' ? '👍' : 'x';
    return [{ ref, action, args: [isFlag ? !on : (items?.[0]?.value ?? value)] }];
  });
}

const LEAVES = /setOpen|Close|Cancel|Not now|Done|Keep|Back/;

test('an agent with nobody to ask tries everything, and nothing of it reaches others', async () => {
  const { ann, serverId, idOf, bob } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  const id = await bob.messages.send({ channelId, text: 'Who rows?' });
  await bob.messages.react({ id, emoji: '👍' });
  openPlace({ room: serverId, channelId });
  await expect.element(page.getByText('Who rows?')).toBeVisible();
  await hover(page.getByText('Who rows?'));
  await expect.element(page.getByRole('toolbar').first()).toBeVisible();

  const before = await viewOf(bob, ann.id);
  const { asked, opened, doing } = watchDoings();
  const agent = createAgent();
  const tried = new Set<string>();
  /** The first step that nobody has tried yet. What closes a dialog comes last, or the rest would be missed. */
  const nextStep = () => {
    const steps = agent
      .snapshot()
      .filter(({ offPage, disabled }) => !offPage && !disabled)
      .flatMap((component) =>
        stepsFor(component).map((step) => ({
          step,
          name: `${component.component} ${component.label}: ${step.action} ${step.args?.[0]}`,
        })),
      )
      .filter(({ name }) => !tried.has(name));
    return steps.find(({ name }) => !LEAVES.test(name)) ?? steps[0];
  };
  const begin = [
    () => {},
    () => openPlace({ room: serverId, channelId }),
    ...entriesOf('settingsPages').map(
      ({ name }) =>
        () =>
          openSettings(name),
    ),
  ];
  for (const open of begin) {
    open();
    await frameTurn();
    for (let next = nextStep(); next; next = nextStep()) {
      tried.add(next.name);
      doing.step = next.name;
      await agent.act({ steps: [next.step] });
      expect(document.body.textContent, next.name).not.toContain('Something went wrong.');
    }
  }
  expect(tried.size).toBeGreaterThan(150);
  expect(opened).toEqual([]);
  const doings = [...asked].map((one) => one.join(' by ')).join('\n');
  expect(await viewOf(bob, ann.id), doings).toEqual(before);
});

test('no answer holds a word of a private talk, wherever it is quoted', async () => {
  const { ann, bob, serverId, idOf } = await openWorkspace({ channels: ['boats', 'keys'] });
  const secret = '@ann planted';
  const dmId = await bob.dms.open({ userId: ann.id });
  await bob.messages.send({ channelId: dmId, text: secret });
  const keys = idOf('keys');
  await bob.messages.send({ channelId: keys, text: secret });
  const access = { serverId, channelId: keys, private: true, viewers: [`user:${ann.id}`] };
  await rpc.channels.setAccess(access);

  const agent = createAgent();
  const heard: string[] = [];
  const listen = async () => {
    const question = await agent.query({ text: 'planted' });
    heard.push(JSON.stringify([agent.snapshot(), question]));
  };
  for (const place of [
    { room: `dm:${dmId}`, channelId: dmId },
    { room: serverId, channelId: keys },
  ]) {
    openPlace(place, { write: true });
    await expect.element(page.getByRole('log').getByText('planted')).toBeVisible();
    await hover(page.getByRole('log').getByText('planted'));
    await expect.element(page.getByRole('toolbar').first()).toBeVisible();
    await listen();
  }
  await press(page.getByRole('button', { name: 'Inbox' }));
  await expect.element(page.getByRole('dialog').getByText('planted').first()).toBeVisible();
  await listen();
  expect(heard.join()).not.toContain('planted');
});
