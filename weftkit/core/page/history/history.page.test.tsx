/*
 * Runs the history and staged changes against real controls, with changes from two sides: set acts
 * as the agent, press and type as the person. begin mounts the same five controls for the tests
 * that need a page and ties the history to the agent that set uses. The tests cover seeking,
 * undoing one source, a person stepping in during an undo, and suggestions that are taken off
 * again.
 */
import { expect, test, vi } from 'vitest';
import { Input } from '#weftkit/bindings/input.tsx';
import { Select, SelectTrigger } from '#weftkit/bindings/select.tsx';
import { Switch } from '#weftkit/bindings/switch.tsx';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import type { Allow } from '#weftkit/core/page/agent/agent-types.ts';
import { createHistory } from '#weftkit/core/page/history/history.ts';
import type { HistoryOptions } from '#weftkit/core/page/history/history-types.ts';
import { stageChanges } from '#weftkit/core/page/history/stage.ts';
import { press, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const value = (label: string) =>
  document.querySelector<HTMLInputElement>(`input[aria-label="${label}"]`)?.value;

/**
 * Values that the history puts back are put to allow as well, which lets a test step in at that
 * moment.
 */
function begin(options?: HistoryOptions, allow: Allow = () => true) {
  const { container } = mount(
    <>
      <Input aria-label="Name" defaultValue="Workshop" />
      <Input aria-label="Motto" defaultValue="" />
      <Input aria-label="Password" type="password" defaultValue="old" />
      <Switch aria-label="Loud" />
      <Select defaultValue="Dark" items={['Dark', 'Light']}>
        <SelectTrigger aria-label="Theme" />
      </Select>
    </>,
  );
  const agent = createAgent({ allow });
  // The options come last, so a test's own within replaces the container.
  const history = createHistory(agent, { within: container, ...options });
  const set = (ref: string, to: unknown, action = 'setValue') =>
    agent.act({ steps: [{ ref, action, args: [to] }] });
  const field = (label: string) =>
    container.querySelector(`input[aria-label="${label}"]`) as Element;
  return { agent, history, set, field };
}

test('typing makes one entry, and the page goes back and forth through all of them', async () => {
  const { history, set, field } = begin();
  await press(field('Motto'));
  await type('Mend');
  await set('Theme', 'Light');
  await set('Loud', true, 'setChecked');
  // Four typed letters make one entry, from '' to 'Mend', because they share control, source and
  // reason.
  expect(history.entries().map(({ label, previous, value: to }) => [label, previous, to])).toEqual([
    ['Motto', '', 'Mend'],
    ['Theme', 'Dark', 'Light'],
    ['Loud', false, true],
  ]);
  expect(await history.seek(0)).toEqual([]);
  expect([history.position(), value('Motto')]).toEqual([0, '']);
  // There are three entries, so 9 is cut to 3 and everything is applied again.
  expect(await history.seek(9)).toEqual([]);
  expect([history.position(), value('Motto')]).toEqual([3, 'Mend']);

  // Only Motto's entry is applied now. The next change drops those for Theme and Loud, which lay
  // ahead, and takes their place.
  await history.seek(1);
  await set('Name', 'Acme');
  expect(history.entries().map(({ label }) => label)).toEqual(['Motto', 'Name']);
});

test('what an agent did is undone, and what the person did since then stays', async () => {
  const { history, set, field } = begin();
  await set('Name', 'Acme');
  await set('Motto', 'Break it');
  await set('Password', 'new');
  await press(field('Motto'));
  await type('!');
  // Motto is put back to 'Break it!', not to '', because the person's later entry sets the value
  // to keep. The write succeeds, so the agent's entry still counts as reverted.
  const failed = await history.undoSource('agent');
  expect([value('Name'), value('Motto')]).toEqual(['Workshop', 'Break it!']);
  // Nobody kept what it was before.
  expect([failed.length, value('Password')]).toEqual([1, 'new']);
  expect(history.entries().map(({ reverted }) => reverted)).toEqual([true, true, false, false]);
});

test('whoever changes a control while it is put back has the last word', async () => {
  const { history, set, field } = begin(undefined, async ({ args }) => {
    // 'Acme' passes at once. For 'Workshop', the value being put back, the person types first,
    // while the agent waits for the answer.
    if (args[0] !== 'Workshop') return true;
    await press(field('Name'));
    await type('!');
    return true;
  });
  await set('Name', 'Acme');
  // The person's change withdraws the put-back, so the step is returned as failed with the value
  // it should have had.
  expect(await history.undoSource('agent')).toMatchObject([{ key: 'value', value: 'Workshop' }]);
  expect(value('Name')).toBe('Acme!');
});

test('suggestions go on where a component takes them, and come off once', async () => {
  const { agent } = begin();
  const staged = await stageChanges(agent, [
    { ref: 'Name', value: 'Acme' },
    { ref: 'Loud', key: 'checked', value: true },
    { ref: 'Loud', key: 'value', value: 'x' },
    { ref: 'Nobody', value: 'x' },
  ]);
  // Two of the four are staged: Loud takes no value, and nothing is called Nobody.
  expect(staged.changes).toMatchObject([
    { key: 'value', before: 'Workshop', value: 'Acme' },
    { key: 'checked', before: false, value: true },
  ]);
  // Spied on only after staging, so the two calls are those that take the suggestions off, and the
  // second revert adds none.
  const act = vi.spyOn(agent, 'act');
  expect([await staged.revert(), await staged.revert()]).toEqual([[], []]);
  expect([value('Name'), act.mock.calls.length]).toEqual(['Workshop', 2]);
});

test('a history needs an agent that can be held back', () => {
  // The guarded act is looked up by the function itself, so a replaced act is refused though the
  // rest of the agent is real.
  expect(() => createHistory({ ...createAgent(), act: vi.fn() })).toThrow('requires an agent');
});
