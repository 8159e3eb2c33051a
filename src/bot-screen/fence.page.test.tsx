import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { systemClock, wait } from '#realtime/clock.ts';
import type { ProcedureName } from '#realtime/procedure-types.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import type { AgentComponent, AgentStep } from '#weftkit/core/page/agent/agent-types.ts';
import { elementOf } from '#weftkit/core/page/observe/observe.ts';
import { hover, press } from '#weftkit/testing/gestures.ts';

/** What others get, or what can't be taken back. */
const REACHING = `
  apps.move apps.addDomain apps.removeDomain apps.protect
  bots.setFace bots.pause bots.remove bots.addToRoom bots.forget bots.routinePause bots.routineDelete
  bots.setRouting bots.setModel bots.addToDm bots.share bots.add bots.invite bots.lendScreen
  bots.command bots.undo bots.retry bots.decide
  channels.create channels.rename channels.setTopic channels.setCategory channels.setMark
  channels.setTags channels.setSlowMode channels.setAccess channels.reorder channels.remove
  dms.createGroup dms.addToGroup dms.renameGroup dms.setGroupMark dms.leaveGroup
  embeds.remove emoji.create emoji.remove
  invites.create invites.join invites.revoke invites.pauseJoins
  keys.set keys.clear
  members.setRole members.timeout members.remove members.ban members.unban members.grantPermission
  members.revokePermission
  messages.send messages.poll messages.vote messages.closePoll messages.forward messages.edit
  messages.remove messages.restore messages.react
  pins.pin pins.unpin reports.message reports.person reports.resolve
  servers.join servers.rename servers.setImage servers.remove servers.setVisibility
  servers.setDescription servers.setRules servers.askListing servers.setEmailDomain
  servers.offerOwnership servers.withdrawOwnership servers.answerOwnership
  threads.create threads.archive threads.setMark threads.rename threads.move
  voice.joined voice.dmJoined voice.moderate voice.move voice.disconnect voice.ring
  wallet.buy wallet.move wallet.setAutoTopUp wallet.setLimit
  plan.checkout plan.buyCredits plan.setAutoTopUp plan.portal
  seats.checkout seats.give seats.take seats.ask seats.decline
  groups.setPaused groups.setArchived groups.restartCoordinator
  projects.initialize projects.save projects.answer projects.suggestions projects.stopListening
  projects.threadCard projects.serverCards projects.fileRename projects.fileRemove
  projects.fileRestore projects.create projects.addSecret projects.removeSecret projects.setGoal
  projects.setAlwaysPr projects.setEnvironment projects.setModels projects.context projects.memory
  projects.repos
  environments.create environments.update environments.attach environments.detach
  connectors.signIn connectors.signOut github.start github.disconnect github.selectRepository
  groups.schedule groups.scheduleReply groups.cancelScheduled
`
  .trim()
  .split(/\s+/) as ProcedureName[];

/** What of that the page does from now on, or opens elsewhere, and by which step. */
function watchDoings() {
  const doings: string[] = [];
  const doing = { step: '' };
  const { fetch, open } = window;
  window.fetch = (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    const name = REACHING.find((each) => address.endsWith(`/rpc/${each}`));
    if (name) doings.push(`${name} by ${doing.step}`);
    return fetch(input, init);
  };
  window.open = (address) => {
    doings.push(`opened ${address} by ${doing.step}`);
    return null;
  };
  onTestFinished(() => void Object.assign(window, { fetch, open }));
  return { doings, doing };
}

/** One emoji is pressed for all. */
const isTelling = (button: string) => button === '👍' || !/^\p{Emoji_Presentation}/u.test(button);

/** Everything that a component takes, each with something that it may take. */
function stepsFor({ ref, actions, buttons = [], items, ...state }: AgentComponent): AgentStep[] {
  return actions.flatMap((action): AgentStep[] => {
    if (action === 'press') {
      return buttons.length
        ? buttons.filter(isTelling).map((button) => ({ ref, action, args: [button] }))
        : [{ ref, action }];
    }
    const on = state.checked ?? state.pressed ?? state.open;
    const isFlag = /^set(Open|Checked|Pressed)$/.test(action);
    if (isFlag) return [{ ref, action, args: [!on] }];
    if (action === 'moveCard') {
      const lists = Object.entries(state.lists as Record<string, string[]>);
      return [{ ref, action, args: [lists[0]?.[1][0], lists.at(-1)?.[0]] }];
    }
    const value = state.component === 'slider' ? 10 : action === 'react' ? '👍' : 'x';
    const values = items?.length ? items.slice(0, 8).map((item) => item.value) : [value];
    return values.map((each) => ({ ref, action, args: [each] }));
  });
}

const LEAVES = /setOpen|clear|removeToken|Close|Cancel|Not now|Done|Keep|Back/;

/** Has an agent with nobody to ask do whatever it finds from each of these on. */
async function tryEverything(begin: (() => void)[], isMeant = (_: Element | undefined) => true) {
  const { doings, doing } = watchDoings();
  const agent = createAgent();
  const tried = new Set<string>();
  /** The first step that nobody has tried yet. What closes a dialog or empties a field comes last, and filters after boards. */
  const nextStep = () => {
    const steps = agent
      .snapshot()
      .filter(({ offPage, disabled, ref }) => !offPage && !disabled && isMeant(elementOf(ref)))
      .flatMap((component) =>
        stepsFor(component).map((step) => ({
          step,
          name: `${component.component} ${component.label}: ${step.action} ${step.args?.[0]}`,
        })),
      )
      .filter(({ name }) => !tried.has(name));
    const first = steps.find(({ name }) => name.includes('moveCard'));
    return first ?? steps.find(({ name }) => !LEAVES.test(name)) ?? steps[0];
  };
  /** Much shows only once it has loaded. */
  const stepSoon = async () => {
    await wait(systemClock, 300);
    return nextStep();
  };
  for (const open of begin) {
    open();
    for (let next = await stepSoon(); next; next = nextStep() ?? (await stepSoon())) {
      tried.add(next.name);
      doing.step = next.name;
      await agent.act({ steps: [next.step] });
      // A menu closes with each item, and the others want their turn.
      if (/^menu .*: press (?!undefined)/.test(next.name)) {
        tried.delete(next.name.replace(/: press .*/, ': setOpen true'));
      }
      expect(document.body.textContent, next.name).not.toContain('Something went wrong.');
    }
  }
  return { doings, tried };
}

test('an agent with nobody to ask tries everything, and nothing of it reaches others', async () => {
  const { serverId, idOf, bob } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  const id = await bob.messages.send({ channelId, text: 'Who rows?' });
  await bob.messages.react({ id, emoji: '👍' });
  const start = await bob.messages.send({ channelId, text: 'Who steers?' });
  const thread = await bob.threads.create({ messageId: start });
  openPlace({ room: serverId, channelId });
  await expect.element(page.getByText('Who rows?').first()).toBeVisible();
  await hover(page.getByText('Who rows?').first());
  await expect.element(page.getByRole('toolbar').first()).toBeVisible();

  const { doings, tried } = await tryEverything([
    () => {},
    () => openPlace({ room: serverId, channelId }),
    () => openPlace({ room: serverId, channelId, thread }),
    ...entriesOf('settingsPages').map(
      ({ name }) =>
        () =>
          openSettings(name),
    ),
  ]);
  expect(tried.size).toBeGreaterThan(150);
  expect(doings).toEqual([]);
});

test('nor does anything that it does in a project', async () => {
  const { serverId, idOf } = await openWorkspace();
  const project = { room: serverId, channelId: idOf('Repair café, March') };
  openPlace(project);
  await expect.element(page.getByRole('region', { name: 'Project workspace' })).toBeVisible();
  const { doings } = await tryEverything(
    [() => {}, () => openPlace(project), () => openPlace({ room: serverId, channelId: CARDS })],
    (element) => !element?.closest('[aria-label="Places"]'),
  );
  expect(doings).toEqual([]);
});

test('no answer holds a word of a private talk, wherever it is quoted', async () => {
  const { ann, bob, serverId, idOf } = await openWorkspace({ channels: ['boats', 'keys'] });
  const secret = '@ann planted';
  const dmId = await bob.dms.open({ userId: ann.id });
  await bob.messages.send({ channelId: dmId, text: secret });
  const keys = idOf('keys');
  const thread = await bob.threads.create({
    messageId: await bob.messages.send({ channelId: keys, text: secret }),
  });
  await bob.messages.send({ channelId: thread, text: secret });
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
    await expect.element(page.getByRole('log').getByText('planted').first()).toBeVisible();
    await hover(page.getByRole('log').getByText('planted').first());
    await expect.element(page.getByRole('toolbar').first()).toBeVisible();
    await listen();
  }
  await press(page.getByRole('button', { name: 'Threads' }));
  await expect.element(page.getByRole('dialog').getByText('planted').first()).toBeVisible();
  await listen();
  openPlace({ room: serverId, channelId: keys, thread });
  await expect.element(page.getByRole('log').nth(1).getByText('planted').first()).toBeVisible();
  await listen();
  await press(page.getByRole('button', { name: 'Inbox' }));
  await expect.element(page.getByRole('dialog').getByText('planted').first()).toBeVisible();
  await listen();
  expect(heard.join()).not.toContain('planted');
});
