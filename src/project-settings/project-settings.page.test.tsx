/*
 * Drives the project settings dialog in a browser against a backend that can be told to misbehave,
 * with Bob as a second person who changes things from elsewhere. Most tests start with
 * openSettingsOf, then type and press, and compare what the page shows with what the backend
 * holds. A fault is set for one procedure and lasts for its given times or until behave(). Leaving
 * a field starts its save, so many tests press the heading merely to move the focus away.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import type { Project } from '#backend/records/project.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { getPrefs } from '#src/voice-prefs.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { hold, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/** A project of Ann's own server, which Bob is in. */
async function openSettingsOf(purpose = 'A boat') {
  const workspace = await openWorkspace({ channels: ['water'] });
  const { serverId } = workspace;
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose });
  // They are those of a channel that the window knows.
  await expect
    .poll(() => getPlace().server?.channels)
    .toContainEqual(expect.objectContaining({ _id: groupId }));
  openProjectSettings(groupId);
  await expect.element(page.getByLabelText('Goal')).toBeVisible();
  // Asks the backend itself, so what a test expects of it is about what was saved, whatever the
  // page shows.
  const read = async () => {
    const project = await rpc.projects.get({ groupId });
    if (!project) throw new Error('No project');
    return project;
  };
  return { ...workspace, groupId, read };
}

/** The procedures that the page calls from now on, and those whose answer has come. */
function watchCalls() {
  // The wrapper below still passes each call on to this one, and it is put back when the test
  // ends, so that the next test doesn't count through an old wrapper.
  const { fetch } = window;
  onTestFinished(() => {
    window.fetch = fetch;
  });
  const asked: string[] = [];
  const answered: string[] = [];
  window.fetch = async (input, init) => {
    // The name is the last part of the path: an address that ends in "/projects.setGoal" is noted
    // as "projects.setGoal".
    const name = String(input).split('/').at(-1) ?? '';
    asked.push(name);
    // A call is in asked before this wait and in answered after it. A refusal counts as an answer
    // too, but a fetch that throws leaves its name in asked alone.
    const answer = await fetch(input, init);
    answered.push(name);
    return answer;
  };
  return { asked, answered };
}

test('what is typed stays through refusals, changes of others and closing', async () => {
  const { backend, bob, groupId, read } = await openSettingsOf();
  // Only the answer is held: the poll below finds the new goal in the backend while the page still
  // waits to hear of it.
  await backend.misbehave({ to: 'projects.setGoal', how: 'hold', times: 1 });
  await press(page.getByLabelText('Goal'));
  await pressKeys('End');
  await type(' with oars');
  const instructions = page.getByLabelText('Project instructions');
  await press(instructions);
  await type('Sand with the grain');
  await expect.poll(read).toMatchObject({ purpose: 'A boat with oars' });
  // Bob needs the epoch of this moment for his change to be accepted. It leaves the page with an
  // older one, from when the typing began.
  const { epoch: expectedEpoch } = await read();
  await bob.projects.context({ groupId, instructions: 'Use glue', expectedEpoch });
  await expect.element(page.getByText('Last changed by bob')).toBeVisible();
  await expect.element(instructions).toHaveValue('Sand with the grain');

  // Closing waits for all that is on its way, and stays for the one that went wrong.
  const close = page.getByRole('button', { name: 'Close' });
  // Pressing the button takes the focus from the instructions, which saves them with the older
  // epoch. That is refused, as Bob's text would be lost.
  await press(close);
  await expect.element(page.getByText('Your text is kept.')).toBeVisible();
  // Whoever mends it at once isn't sent away by what comes later.
  await press(instructions);
  // This lets the goal's answer through. The earlier press on Close must not take effect now,
  // since the person has gone back to the field.
  await backend.behave();
  await expect.element(page.getByText('Saving…')).not.toBeInTheDocument();
  // The refused text is still only in the field, and Bob's is still the one that is saved.
  expect((await read()).instructions).toBe('Use glue');
  await expect.element(instructions).toHaveValue('Sand with the grain');

  // The person has been told of Bob's text, so this save replaces it. Its answer is held to show
  // that the dialog stays open until the answer is there.
  await backend.misbehave({ to: 'projects.context', how: 'hold', times: 1 });
  await press(instructions);
  await pressKeys('End');
  await type('.');
  await press(close);
  await expect.element(page.getByText('Saving…')).toBeVisible();
  await backend.behave();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect((await read()).instructions).toBe('Sand with the grain.');
});

test('a refusal is seen before the dialog goes, however soon it comes', async () => {
  const { backend } = await openSettingsOf();
  const close = page.getByRole('button', { name: 'Close' });
  const told = page.getByText('Busy just now. Your text is kept.');
  // Without times, each call to this procedure is refused until behave(), which this test never
  // calls.
  await backend.misbehave({ to: 'projects.setGoal', how: REFUSED });
  await press(page.getByLabelText('Goal'));
  await pressKeys('End');
  await type(' with oars');
  // It has come before the button is let go.
  const held = await hold(close);
  // Pressing down already moves the focus off the goal and starts the save, so the refusal arrives
  // while the button is still held.
  await expect.element(told).toBeVisible();
  await held.release();
  await expect.element(close).toHaveFocus();
  await expect.element(told).toBeVisible();
  // The refusal has been on view by now, so a second press closes the dialog although the goal was
  // never saved.
  await press(close);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('what wasn’t saved before the program ended is still there, but for what may hold keys', async () => {
  const { backend, bob, groupId, read } = await openSettingsOf();
  const goal = page.getByLabelText('Goal');
  await press(goal);
  await pressKeys('End');
  await type(' with oars');
  // Watching starts before the dialog is opened anew, so that the last attempt to save the goal is
  // among the calls noted.
  const { answered } = watchCalls();
  // Its last words don't get through, as when the program is killed.
  await backend.misbehave({ to: 'projects.setGoal', how: REFUSED });
  openProjectSettings(groupId);
  await expect.element(page.getByText('This wasn’t saved yet. Your text is kept.')).toBeVisible();
  // The refusal must have come before behave(). Otherwise that late attempt could get through, and
  // the goal would be saved after all.
  await expect.poll(() => answered).toContain('projects.setGoal');
  await backend.behave();
  await expect.element(goal).toHaveValue('A boat with oars');
  expect((await read()).purpose).toBe('A boat');

  await bob.projects.setGoal({ groupId, purpose: 'A raft' });
  await expect.element(page.getByText('Somebody has changed this since')).toBeVisible();
  // Entering the field and leaving it again saves the kept text. Bob's change has been shown by
  // then, so "A raft" is replaced.
  await press(goal);
  await press(page.getByRole('heading', { name: 'Project settings' }));
  await expect.poll(async () => (await read()).purpose).toBe('A boat with oars');
  openProjectSettings(groupId);
  await expect.element(goal).toHaveValue('A boat with oars');
  // A text that got saved is no longer kept as unsaved, so the notice doesn't come back with the
  // next opening.
  await expect.element(page.getByText('Your text is kept.')).not.toBeInTheDocument();

  const variables = page.getByLabelText('Environment variables');
  await press(page.getByRole('tab', { name: 'Environment' }));
  await press(variables);
  await type('KEY=sesame');
  // It is there as long as the program runs, and written down nowhere.
  await backend.misbehave({ to: 'projects.setEnvironment', how: REFUSED });
  openProjectSettings(groupId);
  await press(page.getByRole('tab', { name: 'Environment' }));
  await expect.element(variables).toHaveValue('KEY=sesame');
  // The attempt to save has to be over before the stores are searched, or the search could come
  // too early to find anything.
  await expect.poll(() => answered).toContain('projects.setEnvironment');
  expect(JSON.stringify([getPrefs(), { ...localStorage }])).not.toContain('sesame');
});

test('escape asks before long texts go, and an emptied name comes back', async () => {
  const { read } = await openSettingsOf();
  const goal = page.getByLabelText('Goal');
  await press(goal);
  await pressKeys('End');
  await type(' with oars');
  // With changed text in the field, Escape neither closes the dialog nor drops the text, but
  // brings up the question first.
  await pressKeys('Escape');
  await expect.element(page.getByText('Discard your changes to goal?')).toBeVisible();
  await press(page.getByRole('button', { name: 'Keep editing' }));
  await expect.element(goal).toHaveFocus();
  // This works without another press on the goal, as "Keep editing" has put the focus back there.
  await pressKeys('Escape');
  await press(page.getByRole('button', { name: 'Discard' }));
  await expect.element(goal).toHaveValue('A boat');

  const name = page.getByLabelText('Name', { exact: true });
  await name.fill('');
  await pressKeys('Enter');
  await expect.element(name).toHaveValue('Boat');
  // The discarded words never reached the backend, not even when the focus moved on to the name.
  expect((await read()).purpose).toBe('A boat');
});

test('a key that was entered is never seen again, and the first connector brings an environment', async () => {
  const { read } = await openSettingsOf();
  await press(page.getByRole('tab', { name: 'Environment' }));
  await press(page.getByRole('button', { name: 'Add secret' }));
  const form = page.getByRole('form', { name: 'Add secret' });
  await expect.element(form.getByRole('textbox').first()).toHaveFocus();
  await type('Tide table');
  // The entry is split at commas and spaces, and the message names the one part that can't be a
  // host, "words!". The form stays open, so only this field is filled again.
  await form.getByLabelText('Allowed websites').fill('https://API.tides.example/v1, two words!');
  await form.getByLabelText('Value').fill('sesame');
  await press(form.getByRole('button', { name: 'Add' }));
  await expect.element(page.getByText('words! isn’t a host')).toBeVisible();
  await form.getByLabelText('Allowed websites').fill('https://API.tides.example/v1');
  await press(form.getByRole('button', { name: 'Add' }));
  const secrets = page.getByRole('list', { name: 'Network secrets' });
  // The address that was entered is cut down to its host in small letters: the scheme and the
  // "/v1" are gone.
  await expect.element(secrets).toHaveTextContent('api.tides.example · Authorization: Bearer …');
  await expect.element(form).not.toBeInTheDocument();
  // The whole page is searched, not only the list. The next line does the same for the project as
  // the backend returns it and for the local storage.
  expect(document.body.innerHTML.includes('sesame')).toBe(false);
  expect(JSON.stringify([await read(), { ...localStorage }])).not.toContain('sesame');

  await press(page.getByRole('tab', { name: 'Plugins & connectors' }));
  await press(page.getByRole('button', { name: 'Add connector' }));
  await press(page.getByRole('button', { name: 'Add Tool list' }));
  // The project had no environment attached, so one is made for the connector and takes the
  // project's name. The secret added before has to be there still.
  await expect.element(page.getByText('run with the Boat environment')).toBeVisible();
  expect(await read()).toMatchObject({
    environmentRef: { name: 'Boat' },
    secrets: [{ name: 'Tide table' }],
  });
});

test('whoever can’t manage a server’s connectors sees how they stand, and no way there', async () => {
  const { backend, bob } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Harbour' });
  // Here Bob owns the server and the person at the window only joins it, so she can open the
  // project but can't manage the server's connectors.
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  const { groupId } = await bob.projects.create({ serverId, name: 'Boat', purpose: 'It floats' });
  const connectors = [{ name: 'Tides', url: 'https://tides.invalid/mcp' }];
  // The server and the project each get an environment with the same connector, so there is
  // something to show both as global and as the project's own.
  for (const target of [`server:${serverId}`, `project:${groupId}`]) {
    const { id } = await bob.environments.create({ serverId, name: target });
    await bob.environments.attach({ id, target });
    await bob.environments.update({ id, connectors });
  }
  openPlace({ room: serverId, channelId: groupId });
  // The list comes later than somebody looks for it.
  await backend.misbehave({ to: 'connectors.list', how: 'hold' });
  openProjectSettings(groupId);
  await press(page.getByRole('tab', { name: 'Plugins & connectors' }));
  await expect.element(page.getByText('Loading connectors…')).toBeVisible();
  await backend.behave();
  await expect.element(page.getByRole('list', { name: 'Global connectors' })).toBeVisible();
  // Names under ".invalid" are reserved and never resolve, so the connection fails wherever the
  // test runs.
  await expect.element(page.getByText('Couldn’t connect: no answer')).toBeVisible();
  // The lists are on view by now, so the button is really left out and not merely late.
  expect(page.getByRole('button', { name: 'Server settings' }).elements()).toEqual([]);
});

/**
 * One long text of the dialog: where its field is, which procedure saves it, and how to read the
 * saved value from a project. The test that goes through TEXTS needs no code of its own for a
 * field.
 */
type Text = { tab: string; label: string; to: string; kept(project: Project): unknown };
const TEXTS: Text[] = [
  { tab: 'General', label: 'Goal', to: 'projects.setGoal', kept: ({ purpose }) => purpose },
  {
    tab: 'General',
    label: 'Project instructions',
    to: 'projects.context',
    kept: ({ instructions }) => instructions,
  },
  {
    tab: 'Environment',
    label: 'Allowed domains',
    to: 'projects.setEnvironment',
    // The domains are a list, and the test saves just one, so joining them gives back the same
    // text that was typed.
    kept: ({ environment }) => environment?.domains.join(),
  },
  {
    tab: 'Environment',
    label: 'Environment variables',
    to: 'projects.setEnvironment',
    kept: ({ environment }) => environment?.variables,
  },
  {
    tab: 'Environment',
    label: 'Setup script',
    to: 'projects.setEnvironment',
    kept: ({ environment }) => environment?.setup,
  },
];
/**
 * Each pick must differ from what a new project has, since the test checks that the picker doesn't
 * show it after a refusal.
 */
const CHOICES = [
  { tab: 'General', label: 'Coordinator model', pick: 'GPT-6 Luna', to: 'projects.setModels' },
  { tab: 'General', label: 'Threads effort', pick: 'Low', to: 'projects.setModels' },
  { tab: 'Environment', label: 'Network access', pick: 'Full', to: 'projects.setEnvironment' },
];
/**
 * Tests further up use this as well. Their bodies run only after the whole module has been
 * evaluated, so it is set by then.
 */
const REFUSED = { status: 503, code: 'BUSY', message: 'Busy just now.' };

test.each([
  { label: 'Allowed domains', change: (domains: string[]) => ({ domains }) },
  {
    label: 'Environment variables',
    // Both fields hold one entry to a line, but domains are saved as a list and variables as a
    // single text.
    change: (lines: string[]) => ({ variables: lines.join('\n') }),
  },
])('what two people change in "$label" at the same moment all stays', async ({ label, change }) => {
  const { backend, groupId, read } = await openSettingsOf();
  const save = (lines: string[]) => rpc.projects.setEnvironment({ groupId, ...change(lines) });
  await save(['boats.example', 'tides.example']);
  await press(page.getByRole('tab', { name: 'Environment' }));
  const field = page.getByLabelText(label);
  await expect.element(field).toHaveValue('boats.example\ntides.example');
  // Nobody tells the page of what others save.
  for (const kind of ['live', 'sync'] as const) {
    // A line may not be open yet, so this is tried until at least one of the kind has been
    // silenced.
    await expect.poll(() => backend.silenceLines(kind)).toBeGreaterThan(0);
  }
  await save(['tides.example', 'nets.example']);
  await field.fill('boats.example\noars.example\ntides.example');
  await press(page.getByRole('heading', { name: 'Project settings' }));
  // Both began with boats and tides. The other save took out boats and added nets, while the field
  // here added oars. Merged, that leaves oars, tides and nets: boats stays gone although the field
  // still had it.
  const all = ['oars.example', 'tides.example', 'nets.example'];
  await expect.element(field).toHaveValue(all.join('\n'));
  expect((await read()).environment).toMatchObject(change(all));
});

test('variables, which may hold keys and are kept nowhere else, are saved as the page goes', async () => {
  await openSettingsOf();
  await press(page.getByRole('tab', { name: 'Environment' }));
  await page.getByLabelText('Environment variables').fill('KEY=sesame');
  const { asked } = watchCalls();
  window.dispatchEvent(new Event('beforeunload'));
  // There is no wait between the event and this line, so the save has to set off within the event
  // itself. Anything put off until later would be lost with the page.
  expect(asked).toEqual(['projects.setEnvironment']);
});

test('an environment is made once, however often it couldn’t be attached', async () => {
  const { backend, serverId, read } = await openSettingsOf();
  await press(page.getByRole('tab', { name: 'Environment' }));
  await page.getByLabelText('New environment name').fill('Staging');
  const button = page.getByRole('button', { name: 'New environment' });
  // The first try is refused and the second loses its connection. Each fault is for one call, so
  // the third press gets through.
  for (const how of [REFUSED, 'drop'] as const) {
    await backend.misbehave({ to: 'environments.attach', how, times: 1 });
    await press(button);
    const said = how === 'drop' ? 'Check your connection' : 'Busy just now.';
    await expect.element(page.getByText(said)).toBeVisible();
  }
  await press(button);
  await expect.element(page.getByLabelText('New environment name')).toHaveValue('');
  // Three presses leave a single environment, because attachNewEnvironment goes on with the one it
  // made at the first.
  expect((await rpc.environments.list({ serverId })).map(({ name }) => name)).toEqual(['Staging']);
  expect((await read()).environmentRef?.name).toBe('Staging');
});

test('a project goes back to its own setup, which holds all that it did', async () => {
  const { read } = await openSettingsOf();
  const picker = page.getByRole('combobox', { name: 'Environment' });
  const field = page.getByLabelText('Environment variables');
  await press(page.getByRole('tab', { name: 'Environment' }));
  await field.fill('TIDE=high');
  await press(page.getByRole('heading', { name: 'Project settings' }));
  // The save must be done before the environment changes, as the end of the test looks for this
  // text in the project's own setup.
  await expect.element(page.getByText('Saved')).toBeVisible();

  await page.getByLabelText('New environment name').fill('Staging');
  await press(page.getByRole('button', { name: 'New environment' }));
  await expect.element(picker).toHaveTextContent('Staging');
  // The fields now show the lists of the new environment, which has none yet. The "Saved" of the
  // earlier text must not be left standing beside them.
  await expect.element(field).toHaveValue('');
  expect(page.getByText('Saved').query()).toBeNull();

  // The picker is disabled while a choice is being saved, so it can't be opened before that is
  // over.
  await expect.element(picker).toBeEnabled();
  await press(picker);
  await press(page.getByRole('option', { name: 'This project’s own setup' }));
  await expect.element(field).toHaveValue('TIDE=high');
  expect((await read()).environmentRef).toBeUndefined();
});

test('every field tells when it wasn’t saved, and not when only the answer got lost', async () => {
  const { backend, read } = await openSettingsOf();
  const open = (tab: string) => press(page.getByRole('tab', { name: tab }));
  // The same text serves for every field, so it has to be one that is also accepted as a domain.
  const text = 'tides.example';
  for (const { tab, label, to, kept } of TEXTS) {
    await open(tab);
    const field = page.getByLabelText(label, { exact: true });
    await backend.misbehave({ to, how: REFUSED, times: 1 });
    await field.fill(text);
    await press(page.getByRole('heading', { name: 'Project settings' }));
    await expect.element(page.getByText('Busy just now. Your text is kept.')).toBeVisible();
    // With "drop" the change is made and only its answer is lost. The field must find that out and
    // take its notice away, which the lines below check.
    await backend.misbehave({ to, how: 'drop', times: 1 });
    // After the refusal the text is still in the field, so entering and leaving it is enough to
    // save it again.
    await press(field);
    await press(page.getByRole('heading', { name: 'Project settings' }));
    await expect.poll(async () => kept(await read())).toBe(text);
    await expect.element(page.getByText('Your text is kept.')).not.toBeInTheDocument();
    await expect.element(field).toHaveValue(text);
  }
  for (const { tab, label, pick, to } of CHOICES) {
    await open(tab);
    const picker = page.getByRole('combobox', { name: label });
    // Waits for the picker first, since it is disabled as long as the choice before is on its way.
    const choose = async () => {
      await expect.element(picker).toBeEnabled();
      await press(picker);
      await press(page.getByRole('option', { name: pick }));
    };
    await backend.misbehave({ to, how: REFUSED, times: 1 });
    await choose();
    await expect.element(page.getByText('Busy just now.')).toBeVisible();
    // A refused choice falls back to what is saved, unlike a refused text, which stays in its
    // field.
    await expect.element(picker).not.toHaveTextContent(pick);
    await choose();
    await expect.element(picker).toHaveTextContent(pick);
    // Saved, and not only wanted.
    await expect.element(picker).toBeEnabled();
    await expect.element(page.getByText('Busy just now.')).not.toBeInTheDocument();
  }
});

test('what a bot writes with leave is saved, though it never leaves the field', async () => {
  const { read } = await openSettingsOf();
  const agent = createAgent({ allow: () => true });
  const steps = [{ ref: 'Goal', action: 'setValue', args: ['A raft'] }];
  // The agent sets the value by the field's label, without the press elsewhere by which the other
  // tests leave a field. The save must come from the writing itself.
  expect(await agent.act({ steps })).toMatchObject({ ok: true });
  await expect.poll(async () => (await read()).purpose).toBe('A raft');
});

test('what new projects begin with shows at once, so that no switch is pushed along', async () => {
  const { backend } = await openWorkspace();
  await backend.misbehave({ to: 'bots.models', how: 'hold' });
  openSettings('projects');
  await expect.element(page.getByText('Loading the models…')).toBeVisible();
  const always = page.getByRole('switch', { name: 'Always create pull requests' });
  // Were the switch there already, the rows would move it down when they arrive, and a press could
  // land on something else.
  expect(always.query()).toBeNull();

  await backend.behave();
  await expect.element(always).toBeVisible();
  expect(page.getByText('Loading the models…').query()).toBeNull();
});
