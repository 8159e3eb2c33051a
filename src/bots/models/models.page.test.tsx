/*
 * Checks in a browser page how a bot's model and routing are chosen, saved and respected. Each
 * test begins with openCard, which makes a bot and opens its card with the model picker ready; the
 * tests then act on the picker and compare the page with what the backend kept. Along the way they
 * cover keyboard use, focus, a dropped call and a model that is hidden after being chosen.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const LUNA = 'openai/gpt-6-luna';

/** Ann's window, with the card of a bot of hers open. */
async function openCard() {
  const { idOf, backend } = await openWorkspace({ channels: ['water'] });
  const channelId = idOf('water');
  await rpc.bots.command({ channelId, text: '/bot remind whoever waters next' });
  const [bot] = await rpc.bots.mine();
  // Swaps the last part of the hash for the channel's id, which keeps the server part: everything
  // after the last slash is replaced.
  location.hash = location.hash.replace(/[^/]*$/, channelId);
  // Its row moves while it works.
  await expect.element(page.getByText(/tell me what to add/)).toBeVisible();
  const { id: key = '', name = '' } = bot ?? {};
  // Its row may still be on its way.
  const openOf = () => press(page.getByText(name, { exact: true }).last());
  // One bot listed and none working means that the row has come to rest and can be pressed.
  await expect.element(page.getByText('Bots — 1')).toBeVisible();
  await expect.element(page.getByText('Working now — 1')).not.toBeInTheDocument();
  await openOf();
  const picker = page.getByRole('button', { name: 'Model', exact: true });
  // The picker is disabled until the routing has loaded, so a test that went on sooner would press
  // in vain.
  await expect.element(picker).toBeEnabled();
  return { backend, channelId, key, name, picker, openOf };
}

/**
 * Gives the preset's name while routing is enabled, and a falsy value when it is off or has no
 * policy.
 */
const routing = async (key: string) => {
  const { enabled, policy } = await rpc.bots.routing({ key });
  return enabled && policy?.preset;
};

test('a bot gets routing of its own by keyboard alone, and answers by it', async () => {
  const { channelId, key, name, picker } = await openCard();
  // Focused by script once; from here to the saved example the keyboard does nearly everything,
  // which is what the test is about.
  (picker.element() as HTMLElement).focus();
  await pressKeys('Enter');
  await expect.element(page.getByRole('combobox', { name: 'Search models' })).toHaveFocus();
  // Typed and then erased, so the search has to recover from an earlier text before the next one
  // counts.
  await type('edit gpt-6 luna');
  await pressKeys('Control+a', 'Backspace');
  // A first look at what "Custom" would take commits nothing.
  await type('custom');
  await pressKeys('Enter');
  await expect.element(page.getByRole('group', { name: 'Custom models' })).toBeVisible();
  // Looking at the custom models must leave the backend as it was, so the preset is still the one
  // the bot began with.
  expect(await routing(key)).toBe('balanced');
  await pressKeys('ArrowDown', 'Enter');

  const instructions = page.getByRole('textbox', { name: 'Routing instructions' });
  // Editing puts the focus into the instructions, so that typing can go on without the mouse.
  await expect.element(instructions).toHaveFocus();
  await pressKeys('Control+a');
  await type('Watering plans go to Sol. Jokes are for Grok.');
  await pressKeys('Tab', 'Enter');
  // The instructions name two models, Sol and Grok, and the generated policy must have picked up
  // both: hence the 2 selected.
  await expect.element(page.getByText('Models and fallback updated.')).toBeVisible();
  await expect.element(page.getByText('2 selected')).toBeVisible();
  await press(page.getByRole('textbox', { name: 'Example request' }));
  await type('tell us jokes');
  await pressKeys('Enter');
  // A preview on the unsaved draft: jokes go to Grok by the instructions just typed.
  await expect.element(page.getByText('Chosen model: Grok 4.7')).toBeVisible();

  // Escape over unsaved changes asks first; keeping on editing must leave the draft whole, as the
  // save that follows shows.
  await pressKeys('Escape');
  await press(page.getByRole('button', { name: 'Keep editing' }));
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await press(page.getByRole('button', { name: `Save for ${name}` }));
  await expect.element(page.getByRole('button', { name: 'Routing settings' })).toBeVisible();
  expect(await routing(key)).toBe('custom');

  // Another fallback alone is worth saving, too.
  const fallback = async () => (await rpc.bots.routing({ key })).policy?.fallback;
  // Read before the change, as the test doesn't say which model is the fallback but only that it
  // becomes another.
  const before = await fallback();
  await press(page.getByRole('button', { name: 'Routing settings' }));
  await press(page.getByRole('button', { name: 'Fallback model' }));
  // Takes an option that is not selected, so the choice is certain to be a change.
  await press(page.getByRole('option', { selected: false }));
  await press(page.getByRole('button', { name: `Save for ${name}` }));
  await expect.poll(fallback).not.toBe(before);

  // The saved routing must also reach real answers, not just the preview: the reply names the
  // model that was chosen.
  await rpc.messages.send({ channelId, text: `@${name} jokes, please` });
  await expect.element(page.getByTitle(/^Grok 4.7 was chosen/)).toBeInTheDocument();
});

test('a single model is saved once, stays when it is turned off, and a refusal keeps the choice', async () => {
  const { backend, key, picker, openOf } = await openCard();
  await press(picker);
  await press(page.getByRole('option', { name: 'GPT-6 Luna', exact: true }));
  // Loses the first call, so the first save fails and the second one goes through with the same
  // choice still in place.
  await backend.misbehave({ to: 'bots.setModel', how: 'drop', times: 1 });
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await press(save);
  await expect.element(page.getByRole('alert').getByText(/Try again/)).toBeVisible();
  await press(save);
  await expect.element(save).not.toBeInTheDocument();
  const modelOf = async () => (await rpc.bots.mine()).find(({ id }) => id === key)?.model;
  await expect.poll(modelOf).toBe(LUNA);
  // Saving remounts the picker, so the focus has to be put back by the component.
  await expect.element(picker).toHaveFocus();

  await pressKeys('Escape');
  openSettings('models');
  await press(page.getByRole('searchbox', { name: 'Search models' }));
  await type('luna');
  await press(page.getByRole('checkbox', { name: 'Use GPT-6 Luna through Cloudflare' }));
  // The model is hidden in the person's preferences, one of 31, while the bot keeps it as its own.
  await expect.element(page.getByText('30 of 31 selected')).toBeVisible();
  await expect.poll(async () => (await rpc.bots.modelPreferences()).hidden).toEqual([LUNA]);
  closeSettings();
  await openOf();
  await expect.element(picker).toHaveTextContent('OpenAI · GPT-6 Luna');
  // Choosing a single model has switched routing off, and hiding that model afterwards doesn't
  // switch it on again.
  expect(await rpc.bots.routing({ key })).toMatchObject({ enabled: false, hidden: [LUNA] });
});

test('a model that is named exactly comes before whatever else has that name in it', async () => {
  const { picker } = await openCard();
  await press(picker);
  await expect.element(page.getByRole('combobox', { name: 'Search models' })).toHaveFocus();
  // Enter takes the first match, so the order of the results decides which model is chosen here.
  await type('gpt-6 luna');
  await pressKeys('Enter');
  await expect.element(picker).toHaveTextContent('GPT-6 Luna');
});
