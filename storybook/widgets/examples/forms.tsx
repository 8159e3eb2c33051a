/*
 * Shows form controls in resting, preset, invalid and disabled states. They are uncontrolled:
 * starting values go in through defaultValue or defaultChecked, and no state or handler is kept
 * here, so what a visitor changes lasts only while the entry is mounted. Controls that stand
 * outside a Field carry an aria-label, since no FieldLabel names them.
 */
import { Search } from 'lucide-react';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import {
  Field,
  FieldContent,
  FieldDescription,
  FieldError,
  FieldGroup,
  FieldLabel,
  FieldLegend,
  FieldSet,
  FieldTitle,
} from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupClear,
  InputGroupInput,
} from '#storybook/src/components/ui/input-group.tsx';
import { Radio, RadioGroup } from '#storybook/src/components/ui/radio-group.tsx';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';
import { Slider } from '#storybook/src/components/ui/slider.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Where a group starts on a choice, its defaultValue has to equal the value of one of its items,
 * as light and all do here. The input group starts with text so that its clear button has
 * something to clear. The radio rows come from pairs of value and label; the default in the
 * destructuring keeps value a string even where the compiler treats array elements as possibly
 * undefined, and both pairs supply a value, so it is not used at run time.
 */
export const examples: Examples = {
  // FieldError takes its text in two ways: as children for one message, or as an errors array of
  // objects for several. The password abc has three characters and no digit, so it breaks both
  // rules listed there. invalid and disabled are set on the Field, not on the Input, so one prop
  // speaks for the label, the control and the message together.
  Field: () => (
    <FieldGroup>
      <Field>
        <FieldLabel>Server name</FieldLabel>
        <Input defaultValue="Harbour Lane Workshop" />
        <FieldDescription>Everyone who joins sees it.</FieldDescription>
      </Field>
      <Field invalid>
        <FieldLabel>Invite link</FieldLabel>
        <Input defaultValue="harbour lane" />
        <FieldError>That doesn't look like an invite link or code.</FieldError>
      </Field>
      <Field invalid>
        <FieldLabel>Password</FieldLabel>
        <Input type="password" defaultValue="abc" />
        <FieldError
          errors={[{ message: 'Use 8 characters or more.' }, { message: 'Add a number.' }]}
        />
      </Field>
      <Field>
        <FieldLabel>Message</FieldLabel>
        <Textarea placeholder="What is broken, and since when?" />
      </Field>
      <Field disabled>
        <FieldLabel>Set by the server</FieldLabel>
        <Input defaultValue="Every Saturday" />
      </Field>
    </FieldGroup>
  ),

  'Input group': () => (
    <div className="grid grid-cols-1 gap-2.5">
      <InputGroup>
        <InputGroupAddon>
          <Search />
        </InputGroupAddon>
        <InputGroupInput aria-label="Search" placeholder="Search" defaultValue="oak" />
        <InputGroupAddon align="inline-end">
          <InputGroupClear />
        </InputGroupAddon>
      </InputGroup>
    </div>
  ),

  // Covers the three starting values of a checkbox: off, on, and "indeterminate" for a partly
  // chosen set. The last item turns the nesting round, with the FieldLabel around the whole Field,
  // so the title and description are part of the label. Its aria-label takes precedence over that
  // label text and keeps the spoken name to the title alone.
  Checkbox: () => (
    <FieldSet>
      <FieldLegend variant="label">Tell me about</FieldLegend>
      <Field orientation="horizontal">
        <Checkbox />
        <FieldLabel>New posts</FieldLabel>
      </Field>
      <Field orientation="horizontal">
        <Checkbox defaultChecked />
        <FieldLabel>Mentions</FieldLabel>
      </Field>
      <Field orientation="horizontal">
        <Checkbox defaultChecked="indeterminate" />
        <FieldLabel>Some channels</FieldLabel>
      </Field>
      <Field orientation="horizontal" disabled>
        <Checkbox defaultChecked />
        <FieldLabel>Calls</FieldLabel>
      </Field>
      <FieldLabel>
        <Field orientation="horizontal">
          <Checkbox defaultChecked aria-label="Only members" />
          <FieldContent>
            <FieldTitle>Only members</FieldTitle>
            <FieldDescription>Guests can't see the channel.</FieldDescription>
          </FieldContent>
        </Field>
      </FieldLabel>
    </FieldSet>
  ),

  'Radio group': () => (
    <RadioGroup defaultValue="all" aria-label="Who may write">
      {[
        ['all', 'Everyone'],
        ['some', 'Keyholders'],
      ].map(([value = '', label]) => (
        <Field key={value} orientation="horizontal">
          <Radio value={value} />
          <FieldLabel>{label}</FieldLabel>
        </Field>
      ))}
    </RadioGroup>
  ),

  // There is no visible text beside the switches, so each aria-label is the only name a screen
  // reader can give them. Keep the label in step with the state when changing a default.
  Switch: () => (
    <div className="flex items-center gap-4">
      <Switch aria-label="Off" />
      <Switch aria-label="On" defaultChecked />
      <Switch aria-label="Set by the server" defaultChecked disabled />
      <Switch aria-label="Small and off" size="sm" />
      <Switch aria-label="Small and on" size="sm" defaultChecked />
    </div>
  ),

  // The number of values decides the kind of slider: [35] is a single point and [20, 80] the two
  // ends of a range. A single value is still written as an array.
  Slider: () => (
    <div className="grid grid-cols-1 gap-4">
      <Slider aria-label="Sound volume" defaultValue={[35]} />
      <Slider aria-label="Hours" defaultValue={[20, 80]} />
      <Slider aria-label="Set by the server" defaultValue={[50]} disabled />
    </div>
  ),

  'Segmented control': () => (
    <SegmentedControl defaultValue="light" aria-label="Theme">
      <SegmentedControlItem value="system">System</SegmentedControlItem>
      <SegmentedControlItem value="light">Light</SegmentedControlItem>
      <SegmentedControlItem value="dark">Dark</SegmentedControlItem>
    </SegmentedControl>
  ),
};
