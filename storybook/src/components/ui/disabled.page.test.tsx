/*
 * Puts many kinds of control into one disabled fieldset and checks that none of them ends up too
 * faint to read. Dimming can come from a control and from the elements around it, so the opacities
 * of all ancestors are multiplied before they are compared with a limit.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import { Field, FieldLabel, FieldSet, FieldTitle } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { ToggleGroup, ToggleGroupItem } from '#storybook/src/components/ui/toggle-group.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

/** How much of an element shows through everything that dims it. */
function opacityOf(element: Element) {
  // Opacity isn't inherited, but it compounds when painted: 0.55 inside 0.55 shows as about 0.30,
  // although each element reports 0.55.
  let opacity = 1;
  for (let at: Element | null = element; at; at = at.parentElement) {
    opacity *= Number(getComputedStyle(at).opacity);
  }
  return opacity;
}

test('what is out of use can still be read: nothing is dimmed twice', async () => {
  const { container } = mount(
    <FieldSet disabled>
      <SegmentedControl defaultValue="light" aria-label="Theme">
        <SegmentedControlItem value="light">Light</SegmentedControlItem>
        <SegmentedControlItem value="dark">Dark</SegmentedControlItem>
      </SegmentedControl>
      <ToggleGroup aria-label="Text">
        <ToggleGroupItem value="bold">Bold</ToggleGroupItem>
      </ToggleGroup>
      <Field>
        <FieldLabel>Name</FieldLabel>
        <Input />
      </Field>
      <FieldLabel>
        <Field>
          <Checkbox defaultChecked />
          <FieldTitle>Only members</FieldTitle>
        </Field>
      </FieldLabel>
      <Switch aria-label="Mute" />
      <Button>Save</Button>
    </FieldSet>,
  );
  // Dimmed once to 0.55 an element passes, dimmed twice it falls under 0.5. The text is returned
  // instead of a count, so a failure names what was too faint.
  const faint = () =>
    Array.from(container.querySelectorAll('fieldset :not([data-form-only])'))
      .filter((element) => opacityOf(element) < 0.5)
      .map((element) => element.textContent);
  // The opacities are read just once, without retrying, so the disabled state must have reached
  // the controls first.
  await expect.element(page.getByRole('radio', { name: 'Light' })).toBeDisabled();
  expect(faint()).toEqual([]);
});
