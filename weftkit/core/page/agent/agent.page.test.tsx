/*
 * Runs the page agent against real components: it fills fields, presses buttons, asks for
 * approval, lists what is there and answers questions. Most tests mount a small app, send steps
 * through `act`, and compare both the report and what the app itself heard, since a good report
 * alone doesn't prove that the page changed. `allow` stands for the person who is asked, and
 * several tests change the page while that question is open. Others read through `snapshot` and
 * `query`, or call the lookup helpers directly to catch elements leaving halfway.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Button } from '#weftkit/bindings/button.tsx';
import { Dialog, DialogClose, DialogContent, DialogTitle } from '#weftkit/bindings/dialog.tsx';
import { Input } from '#weftkit/bindings/input.tsx';
import {
  Menu,
  MenuContent,
  MenuContextTrigger,
  MenuItem,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import { Select, SelectTrigger } from '#weftkit/bindings/select.tsx';
import { Slider, SliderThumb, SliderTrack } from '#weftkit/bindings/slider.tsx';
import { Switch, SwitchThumb } from '#weftkit/bindings/switch.tsx';
import { Tabs, TabsList, TabsPanel, TabsTab } from '#weftkit/bindings/tabs.tsx';
import { Toggle } from '#weftkit/bindings/toggle.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import type { AgentComponent, AgentStep } from '#weftkit/core/page/agent/agent-types.ts';
import { capture } from '#weftkit/core/page/agent/changes.ts';
import { describe } from '#weftkit/core/page/agent/describe.ts';
import { scan } from '#weftkit/core/page/agent/lookup.ts';
import { findNamed } from '#weftkit/core/page/agent/named-elements.ts';
import { atOnce } from '#weftkit/core/page/agent/slices.ts';
import { elementOf } from '#weftkit/core/page/observe/observe.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Each gets a row with the same menu, so only the row's text tells one menu from the other.
 */
const PEOPLE = ['Mira Holt', 'Tomasz Wójcik'];

/** As a server's settings: a field, a tab with people, and a dialog that asks. */
function Settings({ onDelete }: { onDelete?: (name: string) => void }) {
  const [people, setPeople] = useState(PEOPLE);
  // The name to be removed, which also opens the dialog while it's set. Closing the dialog in any
  // way clears it.
  const [leaving, setLeaving] = useState<string>();
  // Takes the name from the render in which the dialog was open, so it doesn't matter that closing
  // clears `leaving`.
  const remove = () => {
    onDelete?.(leaving ?? '');
    setPeople(people.filter((name) => name !== leaving));
  };
  return (
    <Tabs defaultValue="general" aria-label="Settings">
      <TabsList>
        <TabsTab value="general">General</TabsTab>
        <TabsTab value="members">Members</TabsTab>
      </TabsList>
      <TabsPanel value="general">
        <Input aria-label="Display name" defaultValue="Workshop" />
      </TabsPanel>
      <TabsPanel value="members">
        <ul>
          {people.map((name) => (
            <li key={name}>
              {name}
              <Menu>
                <MenuTrigger aria-label="More">…</MenuTrigger>
                <MenuContent>
                  <MenuItem>Rename</MenuItem>
                  <MenuItem
                    onSelect={() => setLeaving(name)}
                    data-agent-confirm={`Removes ${name}`}
                  >
                    Delete
                  </MenuItem>
                </MenuContent>
              </Menu>
            </li>
          ))}
        </ul>
      </TabsPanel>
      <Dialog open={!!leaving} onOpenChange={(open) => !open && setLeaving(undefined)}>
        <DialogContent>
          <DialogTitle>Delete {leaving}?</DialogTitle>
          <DialogClose>Keep</DialogClose>
          <DialogClose onClick={remove}>Delete</DialogClose>
        </DialogContent>
      </Dialog>
    </Tabs>
  );
}

/**
 * The order matters: the row of the third step is there only once the second has opened its tab,
 * and the dialog of the fourth is brought by the third. Other tests take slices: the first two
 * steps without a guard, or the last two with one.
 */
const TASK: readonly AgentStep[] = [
  { ref: 'Display name', action: 'setValue', args: ['Acme'] },
  { ref: 'Settings', action: 'setValue', args: ['Members'] },
  { ref: 'Mira Holt', action: 'press', args: ['Delete'] },
  { ref: 'dialog', action: 'press', args: ['Delete'] },
];

test('one call fills a field, changes the tab, opens a menu and answers the dialog it brings', async () => {
  const onDelete = vi.fn();
  mount(<Settings onDelete={onDelete} />);
  const asked: unknown[] = [];
  const agent = createAgent({
    allow({ target, confirm }) {
      // The app is asked about unguarded steps too, so only those with a sentence are noted. Of
      // the two presses of "Delete", just the one in the menu carries one.
      if (confirm) asked.push([target, confirm]);
      return true;
    },
  });
  const result = await agent.act({ steps: TASK });

  expect(result.error).toBeUndefined();
  expect(onDelete).toHaveBeenCalledExactlyOnceWith('Mira Holt');
  expect(asked).toEqual([['Delete', 'Removes Mira Holt']]);
  const [field, tab, menu] = result.steps;
  expect(field?.changes).toMatchObject([{ label: 'Display name', key: 'value', value: 'Acme' }]);
  expect(tab).toMatchObject({ changes: [{ value: 'members' }] });
  // The step names the row and not its menu, so the agent has to open that menu by itself, and
  // says so.
  expect(menu?.result).toMatch(/^Pressed "Delete", after opening c\d+. c\d+ is closed now.$/);
  expect(result.steps[3]?.gone?.join()).toContain('Mira Holt');
  // The field went with its tab, and is told with what it held.
  expect(Object.entries(result.values)).toContainEqual([
    expect.stringContaining('Display name'),
    'Acme',
  ]);
});

// A message given as a string is used as a pattern and may match any part, which is why "The app
// refused press on" can stop short of the ref.
test.each([
  {
    name: 'nobody to ask',
    message: 'Needs a person: "Removes Mira Holt". Ask them to press "Delete" themselves.',
  },
  { name: 'a no', allow: () => false, message: 'The app refused press on' },
  {
    name: 'a no to the sentence',
    allow: ({ confirm }: { confirm?: string }) => !confirm,
    message: 'The person said no to "Removes Mira Holt".',
  },
  {
    name: 'no answer',
    // Says yes to what has no sentence and never settles for the rest, so the timeout alone can
    // end the step.
    allow: ({ confirm }: { confirm?: string }) => (confirm ? new Promise<boolean>(() => {}) : true),
    message: /No answer to press on c\d+ in 0 seconds/,
  },
])(
  'with $name, nothing guarded happens, and the menu is closed again',
  async ({ allow, message }) => {
    const onDelete = vi.fn();
    mount(<Settings onDelete={onDelete} />);
    // Without an `allow` in the row the option is left out altogether, which is the case of having
    // nobody to ask.
    const agent = createAgent({ ...(allow && { allow }), timeout: 300 });
    // Another agent changes the tab, because one that refuses everything would already fail there.
    // The failing step is then number 0 of its own call.
    await createAgent().act({ steps: TASK.slice(1, 2) });
    const { ok, error } = await agent.act({ steps: TASK.slice(2) });
    expect([ok, error?.step]).toEqual([false, 0]);
    expect(error?.message).toEqual(expect.stringMatching(message));
    expect(onDelete).not.toHaveBeenCalled();
    // The agent opened the menu in order to press its item, and must close it again when the press
    // is refused.
    await expect.poll(() => document.querySelector('[role=menu], [role=dialog]')).toBeNull();
  },
);

test('what a step was made into is told with it', async () => {
  mount(<Fields />);
  // The slider ends at 100, so 150 is brought down to that, and the step succeeds with a remark.
  const step = { ref: 'Volume', action: 'setValue', args: [150] };
  const { steps } = await createAgent().act({ steps: [step] });
  expect(steps).toMatchObject([{ result: expect.stringMatching(/^Volume .* made 100 of it.$/) }]);
});

/** One row, which is drawn anew for whoever is first. */
function FirstOf({
  draw,
  onRemove,
}: {
  draw: { next?: unknown };
  onRemove: (name: string) => void;
}) {
  const [people, setPeople] = useState(['Ada', 'Ben']);
  const [name = ''] = people;
  // Hands the setter out to the test, which can then redraw the row while the agent waits for its
  // answer.
  draw.next = setPeople;
  // The row has no key, so React keeps the same elements for whoever is first. That the button is
  // still the same one therefore proves nothing about whom it removes.
  return (
    <ul>
      <li>
        {name} <time>{people.length}</time>
        <Button data-agent-confirm="Removes them" onClick={() => onRemove(name)}>
          Remove
        </Button>
      </li>
    </ul>
  );
}

// With "Ben" the text of the row changes and the yes is void. With "Ada" alone only the number in
// `time` goes from 2 to 1, which must not count.
test.each([
  { name: 'is drawn anew for somebody else', next: ['Ben'], removed: [] },
  { name: 'only tells another time', next: ['Ada'], removed: [['Ada']] },
])('a yes holds for what it was said to, when the row $name', async ({ next, removed }) => {
  const onRemove = vi.fn();
  const draw: { next?: (people: string[]) => void } = {};
  mount(<FirstOf draw={draw} onRemove={onRemove} />);
  const agent = createAgent({
    allow() {
      // Puts the new row into the page before the yes is given. An ordinary state update could
      // come after it.
      flushSync(() => draw.next?.(next));
      return true;
    },
  });
  const { error } = await agent.act({ steps: [{ ref: 'Remove', action: 'press' }] });
  expect(onRemove.mock.calls).toEqual(removed);
  if (!removed.length) expect(error?.message).toContain('has changed since the person was asked');
});

// One menu serves both messages, with the same item and the same sentence, so neither text nor
// label shows that it now belongs to another message.
test('nor does it hold for a menu that has opened again meanwhile', async () => {
  const onPin = vi.fn();
  mount(
    <Menu>
      <MenuContextTrigger>
        <p style={{ margin: 60 }}>first</p>
        <p style={{ margin: 60 }}>second</p>
      </MenuContextTrigger>
      <MenuContent aria-label="Message">
        <MenuItem onSelect={onPin} data-agent-confirm="Pins it">
          Pin
        </MenuItem>
      </MenuContent>
    </Menu>,
  );
  const open = (message: string) => press(page.getByText(message), { button: 'right' });
  await open('first');
  await expect.element(page.getByRole('menuitem')).toBeVisible();
  const agent = createAgent({
    async allow() {
      // Opens the menu for the second message while the question about the first is still
      // unanswered.
      await open('second');
      await expect.element(page.getByRole('menuitem')).toBeVisible();
      return true;
    },
  });
  await agent.act({ steps: [{ ref: 'menu', action: 'press', args: ['Pin'] }] });
  expect(onPin).not.toHaveBeenCalled();
});

// The second call waits behind the first, and both hang on the same signal.
test('a call that is stopped changes nothing more', async () => {
  const { container } = mount(<Settings />);
  const stop = new AbortController();
  const agent = createAgent({
    allow: (_, { signal }) =>
      new Promise((resolve) => {
        // Answers yes after the stop, which must not let the step through. The listener comes
        // before `abort`, or it would never hear it.
        signal.addEventListener('abort', () => resolve(true));
        stop.abort();
      }),
  });
  const steps = TASK.slice(0, 2);
  const running = agent.act({ steps }, { signal: stop.signal });
  const queued = agent.act({ steps }, { signal: stop.signal });
  expect((await running).error?.message).toMatch(/^setValue on c\d+ was cancelled.$/);
  // Stopped before its turn, so it still names the component in the words of the step. The first
  // call had found its ref already.
  expect((await queued).error?.message).toBe('setValue on Display name was cancelled.');
  expect(container.querySelector('input')?.value).toBe('Workshop');
});

test('who is asked about a step is shown the control, not a part of it', async () => {
  mount(
    <Switch aria-label="Loud">
      <SwitchThumb />
    </Switch>,
  );
  const shown: unknown[] = [];
  // `push` returns the new length, so this notes the role and says yes in one go.
  const agent = createAgent({ allow: (_, { element }) => shown.push(element?.role) > 0 });
  await agent.act({ steps: [{ ref: 'Loud', action: 'setChecked', args: [true] }] });
  expect(shown).toEqual(['switch']);
});

/**
 * Controls of various kinds, with some content that agents must not see. The select holds numbers
 * under labels such as "8 h", so a label goes in and the number 8 comes out.
 */
const Fields = () => (
  <>
    <Select
      defaultValue={1}
      items={[1, 8, 24].map((hours) => ({ value: hours, label: `${hours} h` }))}
    >
      <SelectTrigger aria-label="Clear after" />
    </Select>
    <Slider defaultValue={20} min={0} max={100} aria-label="Volume">
      <SliderTrack>
        <SliderThumb />
      </SliderTrack>
    </Slider>
    <Switch aria-label="Loud" />
    <Input aria-label="Motto" defaultValue="" />
    <Input aria-label="Password" type="password" defaultValue="hunter2" />
    <div data-agent-hidden="">
      <Input aria-label="Diary" defaultValue="planted" />
    </div>
    <Button disabled>Save</Button>
  </>
);
/** Each of them takes only some of what it's given. */
const Choosy = () => (
  <>
    <Input aria-label="Short" maxLength={5} defaultValue="" />
    <Input aria-label="Day" type="date" defaultValue="" />
    <Input aria-label="Moment" type="datetime-local" defaultValue="" />
    <Input aria-label="Fixed" value="stays" onValueChange={(_, change) => change.cancel()} />
    <Switch aria-label="Held" checked={false} />
    <Slider defaultValue={100} min={0} max={100} aria-label="Full">
      <SliderTrack>
        <SliderThumb />
      </SliderTrack>
    </Slider>
  </>
);

// A pattern as the last entry means that the step must fail with such a message; anything else is
// the value it must report. 150 becomes 100 on "Volume", which stood at 20, but fails on "Full",
// where nothing moves from 100. "3/9/2027" could be read as two different days, and 31 April
// doesn't exist, so both are turned down. `constructor` and `__proto__` exist on ordinary objects,
// and must not pass for an action or a component.
test.each([
  ['Clear after', 'setValue', ['8 h'], 8],
  [
    'Clear after',
    'setValue',
    ['nine'],
    /No item "nine" in Clear after \(c\d+\). Its items: 1 h, 8 h, 24 h/,
  ],
  ['Clear after', 'setValue', [[8, 24]], /takes one value, not \[8,24\]/],
  ['Volume', 'setValue', ['55 %'], 55],
  ['Volume', 'setValue', ['1,200'], /takes a number/],
  ['Volume', 'setValue', [null], /takes/],
  ['Volume', 'setValue', [150], 100],
  ['Full', 'setValue', [150], /Full \(c\d+\) didn't take it, and still holds 100/],
  ['Fixed', 'setValue', ['goes'], /didn't take it, and still holds "stays"/],
  ['Held', 'setChecked', [true], /didn't take it, and still holds false/],
  ['Short', 'setValue', ['too long'], /takes at most 5 characters, and this has 8/],
  ['Day', 'setValue', ['9 March 2027'], '2027-03-09'],
  ['Day', 'setValue', ['March 9th, 2027'], '2027-03-09'],
  ['Day', 'setValue', ['31 April 2027'], /takes a date like 2027-03-09/],
  ['Day', 'setValue', ['3/9/2027'], /takes a date like 2027-03-09/],
  ['Moment', 'setValue', ['9 March 2027 at 2:30 pm'], '2027-03-09T14:30'],
  ['Moment', 'setValue', ['9 March 2027'], /takes a datetime-local like 2027-03-09T14:30/],
  ['Loud', 'setChecked', [true], true],
  ['Loud', 'setChecked', ['yes'], /takes true or false, not "yes"/],
  ['Loud', 'constructor', [], /takes no constructor now. It takes: setChecked/],
  ['Motto', 'setValue', ['Mend it'], 'Mend it'],
  ['Motto', 'setValue', [['a', 'b']], /takes one value/],
  ['Motto', 'setValue', [null], /takes a text, not null/],
  ['Motto', 'setValue', [{ a: 1 }], /takes a text, not {"a":1}/],
  ['Motto', 'setValue', 'text', /takes its args as a list/],
  ['Diary', 'setValue', ['mine'], /isn't available to agents here/],
  ['Save', 'press', [], /has nothing to press now/],
  [null, 'press', [], /A step needs a ref/],
  ['x'.repeat(1e6), 'press', [], /no name of a component/],
  ['__proto__', 'press', [], /No component "__proto__" on the page/],
  ['Motto', '', [], /needs an action/],
])('an odd or a good step, case %#', async (ref, action, args, expected) => {
  mount(
    <>
      <Fields />
      <Choosy />
    </>,
  );
  const agent = createAgent();
  // The cast lets through what the types forbid, such as a ref of null or args that are a text, as
  // a model may send them.
  const step = { ref, action, args } as AgentStep;
  const { ok, error, steps } = await agent.act({ steps: [step] });
  if (expected instanceof RegExp) {
    expect(error?.message).toMatch(expected);
  } else {
    // A step that succeeds has to report its change too, and the first one must hold the value as
    // the component took it.
    expect([ok, steps[0]?.changes?.[0]?.value]).toEqual([true, expected]);
  }
});

/**
 * A snapshot goes on telling of components that have left the page, which would blur what is
 * listed now.
 */
const all = (agent = createAgent()) => agent.snapshot().filter(({ offPage }) => !offPage);

test('what is listed holds nothing private, nothing off limits and no mere tooltip', () => {
  mount(
    <>
      <Fields />
      <p id="private" data-agent-hidden="">
        planted
      </p>
      <Button>
        Call <b data-agent-hidden="">planted</b>
      </Button>
      <Button aria-labelledby="private">Ring</Button>
      <Tooltip>
        <TooltipTrigger render={<Button aria-label="Send" />} />
        <TooltipContent>Send</TooltipContent>
      </Tooltip>
    </>,
  );
  const listed = all();
  // Searches the whole answer as text, so that a leak is caught in whichever field it turns up.
  expect(JSON.stringify(listed)).not.toMatch(/hunter2|planted|Diary/);
  const labelled = (label: string) => listed.filter((one) => one.label === label);
  // "Call" drops the hidden part of its text. "Ring" is named by a hidden paragraph, and falls
  // back on its own words.
  expect([labelled('Call').length, labelled('Ring').length]).toEqual([1, 1]);
  expect(labelled('Password')).toMatchObject([{ value: '[redacted]' }]);
  // The list must match in length, so the tooltip with the same word may not stand beside its
  // button.
  expect(labelled('Send')).toMatchObject([{ component: 'button', actions: ['press'] }]);
  // The number 1 of the select is told as the text "1".
  expect(labelled('Clear after')).toMatchObject([
    { items: [{ value: '1', label: '1 h' }, {}, {}] },
  ]);
  // Compared in full, so that a further field with a value would fail here.
  expect(labelled('Loud')[0]).toEqual({
    ...{ ref: expect.any(String), component: 'switch', label: 'Loud' },
    ...{ actions: ['setChecked'], checked: false },
  });
  expect(labelled('Save')).toMatchObject([{ disabled: true, actions: [] }]);
});

test('what leaves while the page is looked through is left out of the answer', () => {
  createAgent();
  const { unmount } = mount(<Input aria-label="Display name" data-agent-confirm="Renames you" />);
  const seen = atOnce(scan());
  expect(seen).toHaveLength(1);
  // Leaves between the scan and the capture, so `seen` still holds a component that is no longer
  // in the page.
  unmount();
  expect(capture(seen).found.map(describe)).toEqual([]);
});

test('a button is found by its name, though something beside it leaves meanwhile', () => {
  createAgent();
  const { unmount } = mount(<Input aria-label="Display name" />);
  // Mounted on its own, so it stays when the field before it is taken away. The search must get
  // past that lost entry to reach it.
  mount(<Button>Save</Button>);
  const seen = atOnce(scan());
  unmount();
  expect(atOnce(findNamed(seen, { name: 'Save' }))?.element.textContent).toBe('Save');
});

test('a field that comes back has the ref that it had, and its element can be found', async () => {
  mount(<Settings />);
  const agent = createAgent();
  const field = () => all(agent).find(({ label }) => label === 'Display name');
  const before = field();
  await agent.act({ steps: [{ ref: 'Settings', action: 'setValue', args: ['Members'] }] });
  expect(field()).toBeUndefined();
  // Once away, the field can still be found by its ref, with its last value. This is polled, since
  // the snapshot need not show it at once.
  await expect
    .poll(() => agent.snapshot().find(({ ref }) => ref === before?.ref))
    .toMatchObject({ offPage: true, value: 'Workshop' });
  await agent.act({ steps: [{ ref: 'Settings', action: 'setValue', args: ['General'] }] });
  expect(field()?.ref).toBe(before?.ref);
  // The ref must lead to the field as it stands in the page now.
  expect(elementOf(before?.ref ?? '')).toBe(document.querySelector('input'));
});

test('questions find components by words, and items by parts of them', async () => {
  mount(<Fields />);
  const agent = createAgent();
  const answer = async (question: object) => {
    // Gives either a list or an object with an error, and the helper turns both into something
    // short to compare.
    const found = await agent.query(question);
    return Array.isArray(found)
      ? found
          .filter(({ offPage }) => !offPage)
          .map(({ label, items }: AgentComponent) => [label, items?.map((item) => item.label)])
      : found.error;
  };
  // A word from the component's label brings all of its items, whereas "24" is found in an item
  // and brings only that one.
  expect(await answer({ text: 'clear' })).toMatchObject([['Clear after', ['1 h', '8 h', '24 h']]]);
  expect(await answer({ text: '24' })).toEqual([['Clear after', ['24 h']]]);
  expect(await answer({ within: 'Clear after', text: '8' })).toEqual([['Clear after', ['8 h']]]);
  expect(await answer({ kind: 'switch' })).toEqual([['Loud', undefined]]);
  // An empty question is turned down with a hint, rather than answered with everything.
  expect(await answer({})).toContain('query takes text, within or kind');
  expect(await answer({ within: 'Diary' })).toContain("isn't available to agents");
});

/** Names that stand there several times, in parts of components and in plain HTML. */
const Alike = ({ tell }: { tell: (what: string) => () => void }) => (
  <>
    <nav aria-label="Channels">
      <button type="button" onClick={tell('channel')}>
        boats
      </button>
    </nav>
    <section aria-label="Messages">
      {['Who rows?', 'Who steers?'].map((said) => (
        <div key={said}>
          <Button onClick={tell(said)}>Reply</Button>
          <p>{said}</p>
        </div>
      ))}
      <button type="button" onClick={tell('said')}>
        boats
      </button>
      <button type="button" onClick={tell('quoted')}>
        Say "now"
      </button>
      <a href="https://example.com/?told=x">Timetable</a>
    </section>
    <Toggle aria-label="Loud" onPressedChange={tell('loud')} />
    <Toggle aria-label="Held" pressed={false} />
  </>
);

test('a yes no longer holds once a dialog has opened above what it was for', async () => {
  const done: string[] = [];
  // Draws the same page with or without the dialog, so that an update opens it and leaves the
  // buttons in place.
  const show = (isAsked: boolean) => (
    <>
      <Alike tell={(what) => () => done.push(what)} />
      <Dialog open={isAsked}>
        <DialogContent>
          <DialogTitle>Leave?</DialogTitle>
        </DialogContent>
      </Dialog>
    </>
  );
  const { update } = mount(show(false));
  const agent = createAgent({
    async allow() {
      update(show(true));
      // Waits until the page behind the dialog is inert. An earlier yes could come before there is
      // anything in the way.
      await expect.poll(() => document.querySelector('[inert]')).not.toBeNull();
      return true;
    },
  });
  const { error } = await agent.act({ steps: [{ ref: 'Say "now"', action: 'press' }] });
  expect(error?.message).toMatch(/lies behind what has opened meanwhile/);
  expect(done).toEqual([]);
});

// Names ignore case and the shape of quotation marks, and part of a name will do, as "now" does.
// Where several fit, nothing is pressed and the message tells them apart by what surrounds them.
// "steers" stands only in a paragraph, so it names no component. The link needs a person, as it
// would open another page.
test.each([
  { ref: 'BOATS', said: /^"BOATS" names 2 .* boats in Channels, c\d+ boats in Messages\. Use/ },
  { ref: 'Channels', args: ['Boats'], done: ['channel'] },
  { ref: 'Reply', said: /c\d+ Reply beside "Who rows\?", c\d+ Reply beside "Who steers\?"/ },
  { ref: 'say “now”', done: ['quoted'] },
  { ref: 'steers', args: [], said: /No component "steers"/ },
  { ref: 'now', done: ['quoted'] },
  { ref: 'Loud', done: ['loud'] },
  { ref: 'Loud', action: 'setChecked', args: [true], done: ['loud'] },
  { ref: 'Held', said: /Held \(c\d+\) didn't take it/ },
  { ref: 'Timetable', said: /Needs a person: "Opens https:\/\/example.com\/\?told=x"/ },
])('a press of "$ref" reaches just that, or hears how to name it', async ({ said, ...step }) => {
  // Rows without `done` expect an empty list, so each refusal also proves that no button was
  // pressed.
  const { done = [], ...named } = step;
  const heard: string[] = [];
  mount(<Alike tell={(what) => () => heard.push(what)} />);
  // The row comes last and may replace "press" with an action of its own, as the one with
  // `setChecked` does.
  const { error } = await createAgent().act({ steps: [{ action: 'press', ...named }] });
  if (said) expect(error?.message).toMatch(said);
  else expect(error).toBeUndefined();
  expect(heard).toEqual(done);
});
