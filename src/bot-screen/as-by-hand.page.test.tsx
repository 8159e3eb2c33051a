/*
 * Checks in a browser that a step taken by an agent is heard the same way as a person's gesture.
 * Each entry of the case table renders one control and pairs a gesture with a step; hear mounts it
 * in a form and records its callbacks and the form's events, and the table test compares both
 * recordings before it undoes the agent's change. Two further tests use the opened workspace: one
 * reads a setting back from the preferences, the other types a message while an agent keeps
 * opening and closing a dialog.
 */
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { getPrefs } from '#src/voice-prefs.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Radio, RadioGroup } from '#storybook/src/components/ui/radio-group.tsx';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
} from '#storybook/src/components/ui/select.tsx';
import { Slider } from '#storybook/src/components/ui/slider.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { Tabs, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { ToggleGroup, ToggleGroupItem } from '#storybook/src/components/ui/toggle-group.tsx';
import { NumberInput, NumberInputControl } from '#weftkit/bindings/number-input.tsx';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { createHistory } from '#weftkit/core/page/history/history.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Takes a label and returns a callback that fits a prop, so tell('change') called with 6 is
 * recorded as "change 6".
 */
type Tell = (what: string) => (value: unknown) => void;
/**
 * One control with two ways to set it. Both start from the same default and have to end at the
 * same value, or the recordings differ.
 */
type Case = {
  name: string;
  show: (tell: Tell) => ReactNode;
  byHand: () => Promise<void>;
  /**
   * Has no ref: the test adds 'Thing', so the control or its group must carry that label.
   */
  step: { action: string; args: unknown[] };
};

const labelled = { 'aria-label': 'Thing' };

const cases: Case[] = [
  {
    name: 'slider',
    // The step passes 61 as text. Values are recorded as JSON, so a callback that got "61" instead
    // of a number would not match the recording by hand.
    show: (tell) => (
      <Slider
        {...labelled}
        name="x"
        defaultValue={[60]}
        onValueChange={tell('change')}
        onValueCommit={tell('commit')}
      />
    ),
    // Focuses without a click, because a click on a slider can move it by itself; one ArrowRight
    // then takes 60 to 61.
    async byHand() {
      page.getByRole('slider').element().focus();
      await pressKeys('ArrowRight');
    },
    step: { action: 'setValue', args: ['61'] },
  },
  {
    name: 'number',
    show: (tell) => (
      <NumberInput
        name="x"
        defaultValue={5}
        onValueChange={tell('change')}
        onValueCommit={tell('commit')}
      >
        <NumberInputControl {...labelled} />
      </NumberInput>
    ),
    async byHand() {
      await press(page.getByRole('textbox'));
      await pressKeys('ArrowUp');
    },
    step: { action: 'setValue', args: [6] },
  },
  {
    name: 'switch',
    show: (tell) => <Switch {...labelled} name="x" onCheckedChange={tell('change')} />,
    byHand: () => press(page.getByRole('switch')),
    step: { action: 'setChecked', args: [true] },
  },
  {
    name: 'pressed switch',
    // The same control as in the case before, but set by a bare press: from its unchecked start,
    // that has to be heard like setChecked with true.
    show: (tell) => <Switch {...labelled} name="x" onCheckedChange={tell('change')} />,
    byHand: () => press(page.getByRole('switch')),
    step: { action: 'press', args: [] },
  },
  {
    name: 'checkbox',
    show: (tell) => <Checkbox {...labelled} name="x" onCheckedChange={tell('change')} />,
    byHand: () => press(page.getByRole('checkbox')),
    step: { action: 'setChecked', args: [true] },
  },
  {
    name: 'text',
    show: (tell) => <Input {...labelled} defaultValue="" onValueChange={tell('change')} />,
    // Typing fires an input event for each letter, so a single letter keeps the recording by hand
    // at one.
    byHand: () => write('x'),
    step: { action: 'setValue', args: ['x'] },
  },
  {
    name: 'long text',
    show: (tell) => <Textarea {...labelled} defaultValue="" onValueChange={tell('change')} />,
    byHand: () => write('x'),
    step: { action: 'setValue', args: ['x'] },
  },
  {
    name: 'choice of one',
    show: (tell) => (
      <RadioGroup {...labelled} name="x" defaultValue="a" onValueChange={tell('change')}>
        <Radio value="a" aria-label="First" />
        <Radio value="b" aria-label="Second" />
      </RadioGroup>
    ),
    // The step names the option by its label, "Second", while the callback reports its value, "b".
    byHand: () => press(page.getByRole('radio', { name: 'Second' })),
    step: { action: 'setValue', args: ['Second'] },
  },
  {
    name: 'segments',
    show: (tell) => (
      <SegmentedControl {...labelled} name="x" defaultValue="a" onValueChange={tell('change')}>
        <SegmentedControlItem value="a">First</SegmentedControlItem>
        <SegmentedControlItem value="b">Second</SegmentedControlItem>
      </SegmentedControl>
    ),
    byHand: () => press(page.getByText('Second')),
    step: { action: 'press', args: ['Second'] },
  },
  {
    name: 'toggles',
    show: (tell) => (
      <ToggleGroup {...labelled} multiple defaultValue={['a']} onValueChange={tell('change')}>
        <ToggleGroupItem value="a">First</ToggleGroupItem>
        <ToggleGroupItem value="b">Second</ToggleGroupItem>
      </ToggleGroup>
    ),
    // The press adds b to the a that is already on and the callback hears the whole set, which is
    // why the step names both items.
    byHand: () => press(page.getByRole('button', { name: 'Second' })),
    step: { action: 'setValue', args: [['First', 'Second']] },
  },
  {
    name: 'list',
    show: (tell) => (
      <Select name="x" defaultValue="a" onValueChange={tell('change')}>
        <SelectTrigger {...labelled} />
        <SelectContent>
          <SelectItem value="a">First</SelectItem>
          <SelectItem value="b">Second</SelectItem>
        </SelectContent>
      </Select>
    ),
    // The options can be pressed only once the list is open, so a person needs two presses where
    // the agent has one step.
    async byHand() {
      await press(page.getByRole('combobox'));
      await press(page.getByRole('option', { name: 'Second' }));
    },
    step: { action: 'setValue', args: ['Second'] },
  },
  {
    name: 'tabs',
    show: (tell) => (
      <Tabs {...labelled} defaultValue="a" onValueChange={tell('change')}>
        <TabsList>
          <TabsTrigger value="a">First</TabsTrigger>
          <TabsTrigger value="b">Second</TabsTrigger>
        </TabsList>
      </Tabs>
    ),
    byHand: () => press(page.getByRole('tab', { name: 'Second' })),
    step: { action: 'press', args: ['Second'] },
  },
];

/**
 * Browsers fire a text field's change event when it loses focus after an edit. Without the blur,
 * the recording by hand would lack "form change".
 */
async function write(text: string) {
  await press(page.getByRole('textbox'));
  await type(text);
  (document.activeElement as HTMLElement).blur();
}

/** What its owner and its form hear while something is done to it. */
async function hear(show: Case['show'], run: () => Promise<unknown>) {
  const heard: string[] = [];
  const tell: Tell = (what) => (value) => heard.push(`${what} ${JSON.stringify(value)}`);
  const { unmount } = mount(
    <form
      ref={(form) => {
        // Native listeners keep input and change apart, which React's onChange does not do for
        // text fields. The form is null when React clears the ref, hence the "?.".
        form?.addEventListener('input', () => heard.push('form input'));
        form?.addEventListener('change', () => heard.push('form change'));
      }}
    >
      {show(tell)}
    </form>,
  );
  await run();
  await expect.poll(() => heard.length).toBeGreaterThan(0);
  // Waits one more frame after the first entry, so that events which follow it, such as a commit
  // after a change, are not cut off.
  await new Promise(requestAnimationFrame);
  return { heard, unmount };
}

test.each(cases)('a bot sets a $name as a person does, and it can be undone', async (one) => {
  const byHand = await hear(one.show, one.byHand);
  // Must go before the second mount, or two controls would answer to "Thing".
  byHand.unmount();

  const agent = createAgent();
  // Attached to the agent before it acts, so that the step is there to be undone.
  const history = createHistory(agent);
  const byBot = await hear(one.show, async () => {
    const { error } = await agent.act({ steps: [{ ref: 'Thing', ...one.step }] });
    expect(error).toBeUndefined();
  });
  // Sorting ignores the order in which owner and form are told, but not the number: an event that
  // fires twice still fails.
  expect(byBot.heard.toSorted()).toEqual(byHand.heard.toSorted());
  const [change] = history.entries();
  expect(await history.undoSource('agent')).toEqual([]);
  // Takes a fresh snapshot after the undo. The recorded key says which property to compare, so one
  // check serves values and checked states alike.
  const before = agent.snapshot().find(({ ref }) => ref === change?.ref);
  expect(before?.[change?.key ?? '']).toEqual(change?.previous);
  history.destroy();
});

test('what a bot sets in the settings is kept', async () => {
  await openWorkspace();
  openSettings('notifications');
  await expect.element(page.getByRole('slider', { name: 'Sound volume' })).toBeVisible();
  // Sets 40 and then 20 in one act; the preference must hold the last one.
  const { ok } = await createAgent().act({
    steps: ['40', '20'].map((value) => ({
      ...{ ref: 'Sound volume', action: 'setValue', args: [value] },
    })),
  });
  expect([ok, getPrefs().soundVolume]).toEqual([true, 20]);
});

test('whoever writes while a bot opens, fills and closes dialogs loses no letter', async () => {
  const { serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId }, { write: true });
  const composer = page.getByRole('textbox', { name: 'Message #boats' });
  await expect.element(composer).toHaveFocus();
  // 16 times 13 characters less the trailing space gives 207 letters and spaces, enough typing for
  // the loop below to run alongside.
  const text = 'a quick word '.repeat(16).trim();
  let isWriting = true;
  // Not awaited, so typing and the agent's rounds interleave. The flag falls in finally, so the
  // loop also ends when typing fails.
  const written = type(text).finally(() => {
    isWriting = false;
  });
  const agent = createAgent();
  let opened = 0;
  while (isWriting) {
    // Rounds alternate between 40 and 20, so the slider is given a different value each time.
    const { error } = await agent.act({
      steps: [
        { ref: 'Online ann Online', action: 'press', args: ['Edit profile'] },
        { ref: 'Notifications', action: 'press' },
        { ref: 'Sound volume', action: 'setValue', args: [opened % 2 ? 20 : 40] },
        { ref: 'Close', action: 'press' },
      ],
    });
    expect(error).toBeUndefined();
    opened++;
  }
  // Brings up an error from the typing, which the loop itself would not notice.
  await written;
  // Without a single finished round, the text would prove nothing about dialogs.
  expect(opened).toBeGreaterThan(0);
  expect(composer.element().textContent?.trim()).toBe(text);
});
