/**
 * What holds for every control of the kit: its role, its keys, and nothing that `axe-core` finds.
 *
 * A new control joins `controls`, and its keys join the table of rules.
 */
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { Avatar, AvatarFallback, AvatarImage } from '#weftkit/bindings/avatar.tsx';
import { Checkbox, CheckboxIndicator } from '#weftkit/bindings/checkbox.tsx';
import {
  Collapsible,
  CollapsiblePanel,
  CollapsibleTrigger,
} from '#weftkit/bindings/collapsible.tsx';
import { Combobox, ComboboxInput, ComboboxTrigger } from '#weftkit/bindings/combobox.tsx';
import {
  Field,
  FieldDescription,
  FieldError,
  FieldLabel,
  FieldLegend,
  type FieldProps,
  FieldSet,
} from '#weftkit/bindings/field.tsx';
import { Input, InputClear, InputGroup } from '#weftkit/bindings/input.tsx';
import { Label } from '#weftkit/bindings/label.tsx';
import { Listbox } from '#weftkit/bindings/listbox.tsx';
import { Meter, MeterIndicator, MeterTrack, MeterValue } from '#weftkit/bindings/meter.tsx';
import {
  NumberInput,
  NumberInputControl,
  NumberInputDecrement,
  NumberInputGroup,
  NumberInputIncrement,
  type NumberInputProps,
} from '#weftkit/bindings/number-input.tsx';
import {
  Progress,
  ProgressIndicator,
  ProgressLabel,
  ProgressTrack,
} from '#weftkit/bindings/progress.tsx';
import { Radio, RadioGroup, RadioIndicator } from '#weftkit/bindings/radio.tsx';
import {
  SegmentedControl,
  SegmentedControlIndicator,
  SegmentedControlItem,
} from '#weftkit/bindings/segmented-control.tsx';
import { Select, SelectTrigger } from '#weftkit/bindings/select.tsx';
import { Separator } from '#weftkit/bindings/separator.tsx';
import {
  Slider,
  SliderControl,
  SliderIndicator,
  type SliderProps,
  SliderThumb,
  SliderTrack,
  SliderValue,
} from '#weftkit/bindings/slider.tsx';
import { Switch, SwitchThumb } from '#weftkit/bindings/switch.tsx';
import {
  Tabs,
  TabsIndicator,
  TabsList,
  TabsPanel,
  type TabsProps,
  TabsTab,
} from '#weftkit/bindings/tabs.tsx';
import { Textarea } from '#weftkit/bindings/textarea.tsx';
import { Toggle, ToggleGroup } from '#weftkit/bindings/toggle.tsx';
import {
  Toolbar,
  ToolbarButton,
  ToolbarInput,
  ToolbarLink,
  ToolbarSeparator,
} from '#weftkit/bindings/toolbar.tsx';
import { faults } from '#weftkit/testing/faults.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * Middle is out of use so that the rows on arrow keys have something to pass over. From Small,
 * ArrowDown and ArrowRight skip it and reach Large, while ArrowUp and ArrowLeft go around the
 * start and reach Large too, which is why one expectation serves four keys. The elements sit in an
 * array and so need keys of their own. The settings page and `size` both use them.
 */
const radios = [
  <Radio key="small" value="small">
    Small
    <RadioIndicator />
  </Radio>,
  <Radio key="middle" value="middle" disabled>
    Middle
  </Radio>,
  <Radio key="large" value="large">
    Large
    <RadioIndicator />
  </Radio>,
];

/**
 * The name serves as value and as text, so `defaultValue="Week"` picks the second one. The same
 * elements appear in the empty and the filled control, which is fine because React elements only
 * describe what to render and hold no state.
 */
const segments = ['Day', 'Week', 'Month'].map((name) => (
  <SegmentedControlItem key={name} value={name}>
    {name}
  </SegmentedControlItem>
));

/**
 * Sets no limits, so the rows on keys rest on the slider's own: 0 to 100 in steps of 1, which
 * makes 51 of 50. The thumb has no label here. On the settings page it stands in a field with a
 * label, and the rows that press keys expect no name of it.
 */
const volume = (props: SliderProps) => (
  <Slider {...props}>
    <SliderControl>
      <SliderTrack>
        <SliderIndicator />
        <SliderThumb />
      </SliderTrack>
    </SliderControl>
    <SliderValue />
  </Slider>
);
/**
 * The props are spread after the default, so a caller can replace it: the filled field starts at
 * 30 and 60, while `price({})` keeps 20 and 80. The "empty" price therefore has values too.
 * `index` ties each thumb to its place in the array, and each needs a name of its own, as one
 * label could not tell them apart.
 */
const price = (props: SliderProps<number[]>) => (
  <Slider defaultValue={[20, 80]} {...props}>
    <SliderControl>
      <SliderTrack>
        <SliderThumb index={0} aria-label="Lowest price" />
        <SliderThumb index={1} aria-label="Highest price" />
      </SliderTrack>
    </SliderControl>
  </Slider>
);
/**
 * Leaves the trigger without a name, since it is used inside a field that has a label. `town`
 * below is the same select for use on its own, and names its trigger itself. The props come last,
 * so they may also replace the items or the placeholder.
 */
const city = (props: object) => (
  <Select items={['Bonn', 'Köln', 'Ulm']} placeholder="None" {...props}>
    <SelectTrigger />
  </Select>
);
/**
 * The trigger has no text, hence its own label, apart from the one that the field gives. In the
 * row that types "d" and presses ArrowDown, the focus and the value "d" both stay with the input:
 * moving through the options does not write into it.
 */
const language = (props: object) => (
  <Combobox items={['Danish', 'Dutch', 'German']} {...props}>
    <ComboboxInput />
    <ComboboxTrigger aria-label="All languages" />
  </Combobox>
);
const colours = ['Red', 'Green', 'Blue'];
/**
 * The two buttons have no text and need labels. The rows on keys pass 0 and 100 as limits, which
 * is where Home and End lead from 50. ArrowLeft and ArrowRight leave the number at 50, because in
 * a text field they belong to the caret.
 */
const guests = (props: NumberInputProps) => (
  <NumberInput {...props}>
    <NumberInputGroup>
      <NumberInputDecrement aria-label="Fewer" />
      <NumberInputControl />
      <NumberInputIncrement aria-label="More" />
    </NumberInputGroup>
  </NumberInput>
);

/** Each control as a field shows it, without a value and with one. */
const controls: { label: string; empty: ReactNode; filled: ReactNode }[] = [
  {
    label: 'Mute',
    empty: <Checkbox required />,
    filled: (
      <Checkbox defaultChecked>
        <CheckboxIndicator>✓</CheckboxIndicator>
      </Checkbox>
    ),
  },
  {
    label: 'Every channel',
    empty: <Checkbox />,
    filled: (
      <Checkbox defaultChecked="indeterminate">
        <CheckboxIndicator>–</CheckboxIndicator>
      </Checkbox>
    ),
  },
  {
    label: 'Notify me',
    empty: (
      <Switch required>
        <SwitchThumb />
      </Switch>
    ),
    filled: (
      <Switch defaultChecked>
        <SwitchThumb />
      </Switch>
    ),
  },
  {
    label: 'Size',
    empty: <RadioGroup required>{radios}</RadioGroup>,
    filled: <RadioGroup defaultValue="large">{radios}</RadioGroup>,
  },
  {
    label: 'Show',
    empty: (
      <SegmentedControl>
        {segments}
        <SegmentedControlIndicator />
      </SegmentedControl>
    ),
    filled: (
      <SegmentedControl defaultValue="Week">
        {segments}
        <SegmentedControlIndicator />
      </SegmentedControl>
    ),
  },
  {
    label: 'Name',
    empty: <Input required />,
    filled: (
      <InputGroup>
        <Input defaultValue="Ada" />
        <InputClear>Clear</InputClear>
      </InputGroup>
    ),
  },
  { label: 'About you', empty: <Textarea />, filled: <Textarea defaultValue="I write." /> },
  { label: 'Volume', empty: volume({}), filled: volume({ defaultValue: 30, required: true }) },
  { label: 'Price', empty: price({}), filled: price({ defaultValue: [30, 60] }) },
  {
    label: 'City',
    empty: city({ required: true }),
    filled: city({ multiple: true, defaultValue: ['Bonn', 'Ulm'], name: 'city' }),
  },
  {
    label: 'Language',
    empty: language({ required: true }),
    filled: language({ defaultValue: 'Dutch' }),
  },
  {
    label: 'Colour',
    empty: <Listbox items={colours} required />,
    filled: <Listbox items={colours} multiple defaultValue={['Blue']} orientation="horizontal" />,
  },
  { label: 'Guests', empty: guests({ required: true }), filled: guests({ defaultValue: 2 }) },
];

/**
 * Without a value the first tab, Attic, is selected. Hall is out of use and has no panel:
 * ArrowRight reaches it, but neither Enter nor Space selects it. The panels differ on purpose for
 * the rows on Tab: Attic holds only text, so the panel itself takes the focus, while Garden holds
 * a link, which takes it instead. `keepMounted` leaves the panel of Garden in the page while Attic
 * is selected.
 */
const rooms = (props: TabsProps) => (
  <Tabs {...props}>
    <TabsList aria-label="Rooms">
      <TabsTab value="attic">Attic</TabsTab>
      <TabsTab value="hall" disabled>
        Hall
      </TabsTab>
      <TabsTab value="garden">Garden</TabsTab>
      <TabsIndicator />
    </TabsList>
    <TabsPanel value="attic">Dusty</TabsPanel>
    <TabsPanel value="garden" keepMounted>
      <a href="#roses">Roses</a>
    </TabsPanel>
  </Tabs>
);

/** What stands beside the controls of a form. */
const others = (disabled: boolean | undefined) => (
  <>
    <Toolbar aria-label="Text" disabled={disabled}>
      <ToolbarButton>Bold</ToolbarButton>
      <ToolbarButton disabled>Italic</ToolbarButton>
      <ToolbarSeparator />
      <ToolbarInput aria-label="Size" defaultValue="12" />
      <ToolbarLink href="#help">Help</ToolbarLink>
    </Toolbar>
    <Label htmlFor="elsewhere">Elsewhere</Label>
    <Separator />
    <Separator decorative />
    {rooms({ hiddenUntilFound: disabled })}
    <ToggleGroup aria-label="Views" defaultValue={['list']} disabled={disabled}>
      <Toggle value="list">List</Toggle>
      <Toggle value="board">Board</Toggle>
    </ToggleGroup>
    <Collapsible defaultOpen={!disabled} disabled={disabled}>
      <CollapsibleTrigger>More</CollapsibleTrigger>
      <CollapsiblePanel hiddenUntilFound>What few people need</CollapsiblePanel>
    </Collapsible>
    <Progress value={disabled ? null : 40}>
      <ProgressLabel>Upload</ProgressLabel>
      <ProgressTrack>
        <ProgressIndicator />
      </ProgressTrack>
    </Progress>
    <Meter value={7} max={10} aria-label="Credits">
      <MeterTrack>
        <MeterIndicator />
      </MeterTrack>
      <MeterValue>{({ text }) => text}</MeterValue>
    </Meter>
    <Avatar>
      <AvatarImage alt="" />
      <AvatarFallback>AL</AvatarFallback>
    </Avatar>
  </>
);

/** All of them on one page, as `field` has them. */
const settings = (field: FieldProps, isFilled: boolean) => (
  <main>
    <h1>Settings</h1>
    <FieldSet>
      <FieldLegend>All of them</FieldLegend>
      {controls.map(({ label, empty, filled }) => (
        <Field key={label} {...field}>
          <FieldLabel>{label}</FieldLabel>
          {isFilled ? filled : empty}
          <FieldDescription>As you like it</FieldDescription>
          <FieldError>Something is missing</FieldError>
        </Field>
      ))}
    </FieldSet>
    {others(field.disabled)}
  </main>
);

// Each row spreads its `field` over every field of the page. Only the last one also changes what
// stands beside them, through `field.disabled`: the toolbar, the toggles and the collapsible are
// disabled, the collapsible starts closed, and the progress has no value. In the other rows that
// flag is undefined, so the collapsible is open and the progress stands at 40.
test.each([
  { name: 'empty', field: {}, isFilled: false },
  { name: 'filled', field: {}, isFilled: true },
  { name: 'invalid', field: { invalid: true }, isFilled: false },
  { name: 'disabled', field: { disabled: true }, isFilled: true },
])('nothing is wrong with a page of $name controls', async ({ field, isFilled }) => {
  const { container } = mount(settings(field, isFilled));
  // Comparing with an empty list, and not just its length, makes a failure print the faults that
  // were found.
  expect(await faults(container)).toEqual([]);
});

test('controls leave nothing behind', async () => {
  // A first round before counting, so that what is set up once and kept for the page belongs to
  // the starting point and not to the leftovers.
  mount(settings({}, true)).unmount();
  const left = countLeftovers();
  mount(settings({ invalid: true }, true)).unmount();
  // Polled, because some of the clearing up may come later than `unmount` itself.
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});

/**
 * Radios on their own need a name for the group, which a field gives them elsewhere. Without a
 * value Tab lands on Small and leaves it unchecked, until Space or an arrow checks one. With
 * `loop: false` and Large checked, ArrowDown has nowhere to go and stays.
 */
const size = (props: object) => (
  <RadioGroup aria-label="Size" {...props}>
    {radios}
  </RadioGroup>
);
/**
 * The order carries the rows: Bold, Italic, Font, Help. Three times ArrowRight passes the disabled
 * Italic, enters the text field and leaves it for Help, so the third press happens inside the
 * field. ArrowLeft from Bold goes around to Help. In the vertical toolbar ArrowRight does nothing,
 * so ArrowRight and ArrowDown together reach Italic and not Font.
 */
const toolbar = (props: object) => (
  <Toolbar aria-label="Text" {...props}>
    <ToolbarButton>Bold</ToolbarButton>
    <ToolbarButton disabled>Italic</ToolbarButton>
    <ToolbarInput aria-label="Font" defaultValue="Mono" />
    <ToolbarLink href="#help">Help</ToolbarLink>
  </Toolbar>
);
/**
 * With Köln as its value the closed trigger reports it as its own. ArrowDown then opens the list
 * and puts the focus on Köln, the chosen option, and not on Ulm, the one after it.
 */
const town = (props: object) => (
  <Select items={['Bonn', 'Köln', 'Ulm']} {...props}>
    <SelectTrigger aria-label="Town" />
  </Select>
);
/**
 * Parts of what a screen reader says, spread into the rows below. They are matched as a subset, so
 * a row lists only what it is about, and a property left out is not checked.
 */
const mute = { role: 'checkbox', name: 'Mute' };
const small = { role: 'radio', name: 'Small' };
const large = { role: 'radio', name: 'Large' };
const bold = { role: 'button', name: 'Bold' };

const attic = { role: 'tab', name: 'Attic', selected: true };
/**
 * Unlike `attic`, this leaves `selected` open, because a tab can have the focus without being
 * selected, and the rows state which of the two they expect.
 */
const garden = { role: 'tab', name: 'Garden' };
/**
 * Here moving the focus does not select. End leads to Garden with `selected` still false, and
 * Enter or Space then selects it. If neither is pressed, Shift+Tab goes from Garden to Attic, as
 * the selected tab is the one that Tab stops at. The rows share this element, but each mounts it
 * anew, so no selection carries over.
 */
const manual = rooms({ activation: 'manual' });

/**
 * The upper thumb of `price({})`, which starts at 80 with the lower one at 20. Its least value is
 * therefore 20, and Home leads there and not to 0. The limit works both ways: PageDown takes this
 * thumb to 70, after which End takes the lower one to 70 and no further.
 */
const highest = { role: 'slider', name: 'Highest price' };

/** What a key makes of a slider at 50 with large steps of 10. */
const SLIDER_KEYS = {
  ArrowRight: 51,
  ArrowUp: 51,
  ArrowLeft: 49,
  ArrowDown: 49,
  PageUp: 60,
  PageDown: 40,
  Home: 0,
  End: 100,
};

/** Keys from in front of the control on, and what a screen reader says of where they lead. */
test.each<{ name: string; page: ReactNode; keys: string[]; says: Record<string, unknown> }>([
  {
    name: 'Space checks a checkbox',
    page: <Checkbox aria-label="Mute" />,
    keys: ['Space'],
    says: { ...mute, checked: true },
  },
  {
    name: 'Space unchecks it',
    page: <Checkbox aria-label="Mute" defaultChecked />,
    keys: ['Space'],
    says: { ...mute, checked: false },
  },
  {
    name: 'a checkbox may be neither',
    page: <Checkbox aria-label="Mute" defaultChecked="indeterminate" />,
    keys: [],
    says: { ...mute, checked: 'mixed' },
  },
  {
    name: 'Space checks what is neither',
    page: <Checkbox aria-label="Mute" defaultChecked="indeterminate" />,
    keys: ['Space'],
    says: { ...mute, checked: true },
  },
  {
    name: 'Space checks a checkbox of another element, once it comes up',
    page: <Checkbox aria-label="Mute" render={<span />} />,
    keys: ['Space'],
    says: { ...mute, checked: true },
  },
  {
    name: 'Space turns a switch on',
    page: <Switch aria-label="Mute" />,
    keys: ['Space'],
    says: { role: 'switch', name: 'Mute', checked: true },
  },
  {
    name: 'Tab enters radios at the first',
    page: size({}),
    keys: [],
    says: { ...small, checked: false },
  },
  {
    name: 'Tab enters radios at the checked one',
    page: size({ defaultValue: 'large' }),
    keys: [],
    says: { ...large, checked: true },
  },
  {
    name: 'Space checks a radio',
    page: size({}),
    keys: ['Space'],
    says: { ...small, checked: true },
  },
  ...['ArrowDown', 'ArrowRight', 'ArrowUp', 'ArrowLeft'].map((key) => ({
    name: `${key} checks the next radio, past those out of use and around the end`,
    page: size({}),
    keys: [key],
    says: { ...large, checked: true },
  })),
  {
    name: 'arrows stop at the last radio if told so',
    page: size({ loop: false, defaultValue: 'large' }),
    keys: ['ArrowDown'],
    says: { ...large, checked: true },
  },
  { name: 'Tab enters a toolbar at its first item', page: toolbar({}), keys: [], says: bold },
  {
    name: 'arrows move through a toolbar, also over what is disabled',
    page: toolbar({}),
    keys: ['ArrowRight'],
    says: { role: 'button', name: 'Italic', disabled: true },
  },
  {
    name: 'arrows leave a text field in a toolbar at its ends',
    page: toolbar({}),
    keys: ['ArrowRight', 'ArrowRight', 'ArrowRight'],
    says: { role: 'link', name: 'Help' },
  },
  {
    name: 'a toolbar wraps around',
    page: toolbar({}),
    keys: ['ArrowLeft'],
    says: { name: 'Help' },
  },
  { name: 'End leads to the last item', page: toolbar({}), keys: ['End'], says: { name: 'Help' } },
  { name: 'Home leads to the first one', page: toolbar({}), keys: ['End', 'Home'], says: bold },
  {
    name: 'a vertical toolbar answers the other arrows',
    page: toolbar({ orientation: 'vertical' }),
    keys: ['ArrowRight', 'ArrowDown'],
    says: { name: 'Italic' },
  },
  {
    name: 'Tab comes back to where it left a toolbar',
    page: toolbar({}),
    keys: ['ArrowLeft', 'Tab', 'Shift+Tab'],
    says: { name: 'Help' },
  },
  { name: 'Tab enters tabs at the selected one', page: rooms({}), keys: [], says: attic },
  {
    name: 'and goes on to the panel, where nothing in it takes the focus',
    page: rooms({}),
    keys: ['Tab'],
    says: { role: 'tabpanel', name: 'Attic' },
  },
  {
    name: 'else to what does',
    page: rooms({ defaultValue: 'garden' }),
    keys: ['Tab'],
    says: { role: 'link', name: 'Roses' },
  },
  ...['ArrowLeft', 'End'].map((key) => ({
    name: `${key} leads from the first tab to the last, and selects it`,
    page: rooms({}),
    keys: [key],
    says: { ...garden, selected: true },
  })),
  {
    name: 'a tab out of use is reached, and not selected',
    page: rooms({}),
    keys: ['ArrowRight', 'Enter', 'Space'],
    says: { role: 'tab', name: 'Hall', disabled: true, selected: false },
  },
  {
    name: 'a vertical list answers the other arrows',
    page: rooms({ orientation: 'vertical' }),
    keys: ['ArrowLeft', 'ArrowUp'],
    says: { ...garden, selected: true },
  },
  {
    name: 'tabs may wait for Enter or Space',
    page: manual,
    keys: ['End'],
    says: { ...garden, selected: false },
  },
  ...['Enter', 'Space'].map((key) => ({
    name: `which ${key} is`,
    page: manual,
    keys: ['End', key],
    says: { ...garden, selected: true },
  })),
  {
    name: 'until then, Tab stops at the selected one',
    page: manual,
    keys: ['End', 'Shift+Tab'],
    says: attic,
  },
  ...['Enter', 'Space'].map((key) => ({
    name: `${key} presses a toggle`,
    page: <Toggle>Mute</Toggle>,
    keys: [key],
    says: { role: 'button', name: 'Mute', pressed: true },
  })),
  {
    name: 'and releases it',
    page: <Toggle defaultPressed>Mute</Toggle>,
    keys: ['Space'],
    says: { role: 'button', name: 'Mute', pressed: false },
  },
  {
    name: 'a combobox leads to its options without losing the focus',
    page: language({ 'aria-label': 'Language' }),
    keys: ['d', 'ArrowDown'],
    says: { role: 'combobox', value: 'd', expanded: true, autocomplete: 'list' },
  },
  {
    name: 'a select tells what it stands on',
    page: town({ defaultValue: 'Köln' }),
    keys: [],
    says: { role: 'combobox', name: 'Town', value: 'Köln', expanded: false, hasPopup: 'listbox' },
  },
  {
    name: 'and its list, which option is chosen',
    page: town({ defaultValue: 'Köln' }),
    keys: ['ArrowDown'],
    says: { role: 'option', name: 'Köln', selected: true },
  },
  ...Object.entries(SLIDER_KEYS).map(([key, value]) => ({
    name: `${key} moves a slider from 50 to ${value}`,
    page: volume({ defaultValue: 50 }),
    keys: [key],
    says: { role: 'slider', value, valuemin: 0, valuemax: 100, orientation: 'horizontal' },
  })),
  {
    name: 'arrows move a vertical slider alike',
    page: volume({ defaultValue: 50, orientation: 'vertical' }),
    keys: ['ArrowUp', 'ArrowRight'],
    says: { value: 52, orientation: 'vertical' },
  },
  {
    name: 'Tab leads from one thumb to the other',
    page: price({}),
    keys: ['Tab'],
    says: { ...highest, value: 80, valuemin: 20, valuemax: 100 },
  },
  {
    name: 'a thumb stops at the other one',
    page: price({}),
    keys: ['Tab', 'Home'],
    says: { ...highest, value: 20 },
  },
  {
    name: 'and tells the other one where to stop',
    page: price({}),
    keys: ['Tab', 'PageDown', 'Shift+Tab', 'End'],
    says: { name: 'Lowest price', value: 70, valuemax: 70 },
  },
  ...Object.entries({ ...SLIDER_KEYS, ArrowRight: 50, ArrowLeft: 50 }).map(([key, value]) => ({
    name: `${key} makes ${value} of 50 in a number input`,
    page: guests({ defaultValue: 50, min: 0, max: 100 }),
    keys: [key],
    // A text field, so that people can write numbers as they are used to.
    says: { role: 'textbox', value: String(value) },
  })),
])('$name', async ({ page, keys, says }) => {
  // The buttons give Tab a known place to come from and one to go to. The row that leaves the
  // toolbar with Tab lands on the last button, and Shift+Tab has to bring it back to Help, not to
  // Bold.
  const { container } = mount(
    <>
      <button type="button">Before</button>
      {page}
      <button type="button">After</button>
    </>,
  );
  // Relies on the first match: the button in front precedes any that the control brings along.
  find(container, 'button').focus();
  // Tab is pressed in every row, so empty `keys` still check something: where the focus enters the
  // control. The keys that follow go to whatever has the focus by then, which may have changed
  // from one key to the next.
  await pressKeys('Tab', ...keys);
  // Asks again until it fits, since a list or a selection may come up after the keys are done. The
  // focused element is looked up anew each time, and the body stands in when nothing has the
  // focus, so that a lost focus fails as a mismatch.
  await expect.poll(() => heard(focused() ?? document.body)).toMatchObject(says);
});
