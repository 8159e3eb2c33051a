/*
 * Checks when tooltips show and hide, and what they add to the name and description of their
 * trigger. Tests that depend on delays hold the clock through `holdTooltips` before they mount
 * anything, then move it by hand with `wait` and look at the page with `soon`. The others poll in
 * real time. Most read the page through `shown`, which also tells whether a tooltip came at once.
 */
import { type ComponentProps, useState } from 'react';
import { expect, test } from 'vitest';
import { Button } from '#weftkit/bindings/button.tsx';
import { Input } from '#weftkit/bindings/input.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';
import { holdTime } from '#weftkit/testing/time.ts';

/**
 * Where the pointer goes to be off every trigger and tooltip.
 */
const NOWHERE = { x: 600, y: 600 };

/** The texts of the tooltips that are shown, marked where they came without their enter. */
const shown = () =>
  [...document.querySelectorAll<HTMLElement>('[role=tooltip]:popover-open')].map(
    ({ textContent, dataset }) => `${textContent}${dataset.instant === '' ? ' at once' : ''}`,
  );

/**
 * Two tooltips stand side by side so that tests can go from one to the next, and a field without
 * one follows as the third tab stop. The options reach the first tooltip only. The result finds an
 * element by its id.
 */
function mountTools(options: ComponentProps<typeof Tooltip> = {}) {
  const { container } = mount(
    <div style={{ margin: 100 }}>
      <Tooltip {...options}>
        <TooltipTrigger render={<Button id="save" />}>Save</TooltipTrigger>
        <TooltipContent>Keeps a draft</TooltipContent>
      </Tooltip>
      <Tooltip>
        <TooltipTrigger id="send">Send</TooltipTrigger>
        <TooltipContent>Cannot be undone</TooltipContent>
      </Tooltip>
      <input id="text" />
    </div>,
  );
  return (id: string) => find(container, `#${id}`);
}

/** Begins when no tooltip was there for a while, since the next one would show at once. */
function holdTooltips() {
  const time = holdTime();
  // Has to come before the test's first hover or focus; otherwise a tooltip from the test before
  // could make the next one skip its delay.
  time.wait(400);
  return time;
}

test('the keyboard shows a tooltip at once, and Escape hides it for as long as it stays', async () => {
  const { soon } = holdTooltips();
  const tool = mountTools();
  await pressKeys('Tab');
  expect(focused()).toBe(tool('save'));
  await soon(shown).toHaveLength(1);
  expect(await heard(tool('save'))).toMatchObject({ name: 'Save', description: 'Keeps a draft' });
  await pressKeys('Escape');
  // Escape takes the tooltip away and leaves the focus where it was.
  expect([shown(), focused()]).toEqual([[], tool('save')]);

  await pressKeys('Tab');
  // The mark shows that this one came without its enter, although Escape had already hidden the
  // one before.
  await soon(shown).toEqual(['Cannot be undone at once']);
  await pressKeys('Tab');
  expect([shown(), focused()]).toEqual([[], tool('text')]);
  // The pointer brings the focus for another reason.
  await press(tool('send'));
  expect(shown()).toEqual([]);
});

test('a pointer that rests shows a tooltip, and then the next one without delay', async () => {
  const { wait, soon } = holdTooltips();
  const tool = mountTools();
  await hover(tool('save'));
  // 599 and 1 make the full delay of 600, so this pins the exact moment.
  wait(599);
  expect(shown()).toEqual([]);
  wait(1);
  await soon(shown).toEqual(['Keeps a draft']);
  // No time is added after this move: a neighbour shows at once while the first tooltip is still
  // there.
  await hover(tool('send'));
  await soon(shown).toEqual(['Cannot be undone at once']);

  await hover(NOWHERE);
  // Hiding gets no delay: the clock is moved by nothing.
  wait(0);
  await soon(shown).toEqual([]);
  // After 400 with no tooltip the head start is gone, and the next hover needs its full 600 again.
  wait(400);
  await hover(tool('save'));
  expect(shown()).toEqual([]);
  wait(600);
  await soon(shown).toEqual(['Keeps a draft']);
});

test('the pointer may go on to the tooltip, and stay there', async () => {
  const { wait, soon } = holdTooltips();
  const tool = mountTools();
  await hover(tool('save'));
  wait(600);
  await soon(shown).toEqual(['Keeps a draft']);
  const content = find(document.body, '[role=tooltip]:popover-open').getBoundingClientRect();
  // With x fixed at the middle, the pointer goes straight up from the trigger to the tooltip.
  const x = content.left + content.width / 2;
  // Two below the tooltip is the gap between it and its trigger. Crossing it must not count as
  // leaving.
  await hover({ x, y: content.bottom + 2 });
  await hover({ x, y: content.top + 2 });
  wait(1000);
  expect(shown()).toEqual(['Keeps a draft']);
  // Above the tooltip there is no trigger to go on to, so this is a real leave.
  await hover({ x, y: content.top - 20 });
  wait(0);
  await soon(shown).toEqual([]);
});

test('a tooltip at the edge goes when the pointer leaves the window', async () => {
  const { wait, soon } = holdTooltips();
  const { container } = mount(
    <Tooltip>
      <TooltipTrigger style={{ position: 'fixed', left: 0, top: 200 }}>Save</TooltipTrigger>
      <TooltipContent>Keeps a draft</TooltipContent>
    </Tooltip>,
  );
  const { x, y } = find(container, 'button').getBoundingClientRect();
  // The trigger stands at the left edge, so x is 0: the pointer first rests at 2, and later goes
  // to -2, outside the window.
  await hover({ x: x + 2, y: y + 5 });
  wait(600);
  await soon(shown).toHaveLength(1);
  await hover({ x: x - 2, y: y + 5 });
  wait(0);
  await soon(shown).toEqual([]);
});

test('a tooltip goes when the pointer goes on into a frame, which tells nothing of it', async () => {
  const { wait, soon } = holdTooltips();
  const { container } = mount(
    <div style={{ paddingTop: 100 }}>
      <Tooltip>
        <TooltipTrigger style={{ display: 'block' }}>Reload</TooltipTrigger>
        <TooltipContent>Starts the app anew</TooltipContent>
      </Tooltip>
      <iframe title="App" style={{ display: 'block', marginTop: 8 }} />
    </div>,
  );
  const button = find(container, 'button');
  const { x, bottom } = button.getBoundingClientRect();
  await hover(button);
  wait(600);
  await soon(shown).toHaveLength(1);
  // The frame begins 8 below the button. The first move, at 2, is in the gap where the page still
  // hears the pointer; the second, at 20, is in the frame, whose events don't reach the page
  // around it.
  await hover({ x: x + 5, y: bottom + 2 });
  await hover({ x: x + 5, y: bottom + 20 });
  wait(0);
  await soon(shown).toEqual([]);
});

test('a tooltip that is switched off while it shows still goes with the pointer', async () => {
  const { wait, soon } = holdTooltips();
  // Both calls give the same tree, so `update` changes the prop of the mounted tooltip instead of
  // mounting another.
  const tool = (disabled: boolean) => (
    <Tooltip disabled={disabled}>
      <TooltipTrigger>Save</TooltipTrigger>
      <TooltipContent>Keeps a draft</TooltipContent>
    </Tooltip>
  );
  const { container, update } = mount(tool(false));
  await hover(find(container, 'button'));
  wait(600);
  await soon(shown).toHaveLength(1);
  // Being disabled must not stop the open tooltip from hearing that the pointer leaves.
  update(tool(true));
  await hover(NOWHERE);
  wait(0);
  await soon(shown).toEqual([]);
});

// `presses` tells, for each press in turn, whether the tooltip is there afterwards. With
// `toggleable`, the first press keeps what the hover opened and the second closes it.
test.each([
  { name: 'closes it for as long as the pointer stays', options: {}, presses: [false, false] },
  { name: 'may leave it', options: { closeOnPress: false }, presses: [true, true] },
  { name: 'may keep it, and close it', options: { toggleable: true }, presses: [true, false] },
])('a press on what has a tooltip $name', async ({ options, presses }) => {
  const { wait, soon } = holdTooltips();
  const tool = mountTools(options);
  await hover(tool('save'));
  wait(600);
  await soon(shown).toHaveLength(1);
  for (const stays of presses) {
    await press(tool('save'));
    // Moving on and resting for 600 would open a tooltip for a pointer that has just come. One
    // that a press closed has to stay closed.
    await hover({ x: 104, y: 104 });
    wait(600);
    await soon(shown).toHaveLength(stays ? 1 : 0);
  }
});

/** A button that is another element after each press. */
function Switch() {
  // The state is part of the trigger's key, so React removes the pressed button and mounts a new
  // one in its place, under a pointer that hasn't moved.
  const [on, setOn] = useState(false);
  return (
    <Tooltip>
      <TooltipTrigger key={`${on}`} id="switch" onClick={() => setOn(!on)}>
        Mute
      </TooltipTrigger>
      <TooltipContent>Nobody hears you</TooltipContent>
    </Tooltip>
  );
}

test('a press that has its button drawn anew does not bring the tooltip back', async () => {
  const { wait, soon } = holdTooltips();
  const { container } = mount(<Switch />);
  await hover(find(container, '#switch'));
  wait(600);
  await soon(shown).toHaveLength(1);
  await press(find(container, '#switch'));
  // The full delay passes over the new button, which must not take the resting pointer for a new
  // visit.
  wait(600);
  await soon(shown).toEqual([]);
});

test('a tooltip that a tap shows is read out', async () => {
  const said = hearAnnouncements();
  const tool = mountTools({ toggleable: true });
  await press(tool('save'), { by: 'touch' });
  // The whole list is compared, so the text must be read out once and not repeated.
  await expect.poll(() => said).toEqual(['Keeps a draft']);
  await press(tool('save'), { by: 'touch' });
  await expect.poll(shown).toEqual([]);
});

// Where the trigger has no name of its own, the tooltip becomes the name and the description stays
// empty. Where it has one, the tooltip describes it. With `type` set to label it gives the name
// even over a text, and that row leaves the description unchecked.
test.each([
  { name: 'an icon by it', trigger: <svg />, heard: { name: 'Search', description: '' } },
  {
    name: 'a named icon',
    trigger: <img alt="Find" />,
    heard: { name: 'Find', description: 'Search' },
  },
  {
    name: 'a drawn icon that says what it is',
    trigger: <svg aria-label="Find" role="img" />,
    heard: { name: 'Find', description: 'Search' },
  },
  { name: 'a text', trigger: 'Find', heard: { name: 'Find', description: 'Search' } },
  { name: 'a text, where told', trigger: 'Find', type: 'label', heard: { name: 'Search' } },
])('a tooltip names $name', async ({ trigger, type, heard: expected }) => {
  const { container } = mount(
    <Tooltip type={type} shortcut="mod+k">
      <TooltipTrigger>{trigger}</TooltipTrigger>
      <TooltipContent>
        Search <span aria-hidden="true">Ctrl K</span>
      </TooltipContent>
    </Tooltip>,
  );
  const button = find(container, 'button');
  // The name is Search alone, since hidden text doesn't count. The keys are told through the
  // shortcut instead, with mod as Control here.
  await expect.poll(() => heard(button)).toMatchObject({ ...expected, keyshortcuts: 'Control+K' });
});

test('a field keeps the name that its label gives it', async () => {
  const { container } = mount(
    <Tooltip>
      <label htmlFor="nick">Name</label>
      <TooltipTrigger render={<input id="nick" type="text" />} />
      <TooltipContent>At most 20 letters</TooltipContent>
    </Tooltip>,
  );
  // The label already names the field, so the tooltip's text can only be its description.
  expect(await heard(find(container, 'input'))).toMatchObject({
    name: 'Name',
    description: 'At most 20 letters',
  });
});

test.each([
  { name: 'a field', input: <input aria-label="Name" /> },
  { name: 'a field of the kit', input: <Input aria-label="Name" /> },
])('people can write into $name that has a tooltip', async ({ input }) => {
  const { container } = mount(
    <Tooltip>
      <TooltipTrigger render={input} />
      <TooltipContent>At most 20 letters</TooltipContent>
    </Tooltip>,
  );
  const field = find(container, 'input');
  field.focus();
  await type('Ada');
  // The trigger is a button by default. If it passed that type on, the input would become a button
  // that nobody can write in.
  expect([field.type, field.value]).toEqual(['text', 'Ada']);
});
