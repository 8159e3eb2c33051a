/*
 * Folds out a disclosure inside a section, focuses a switch within it, and checks that the
 * disclosure's own button hasn't moved.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Disclosure } from '#storybook/src/components/ui/disclosure.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('its rows stay in their places while somebody goes on into what still folds out', async () => {
  const { container } = mount(
    <SettingsSection>
      <Disclosure label="Domain and sign-in">
        <div className="h-40" />
        <Switch aria-label="Company sign-in" />
      </Disclosure>
    </SettingsSection>,
  );
  // The disclosure's button comes before the switch in the document, so the first match is the row
  // itself.
  const row = container.querySelector('button');
  const top = row?.getBoundingClientRect().top;
  row?.click();
  // Looked up anew on each call, because the switch may not be in the document right after the
  // click.
  const inner = () => container.querySelector<HTMLElement>('[role=switch]');
  await expect.poll(inner).not.toBeNull();
  // Focusing may scroll an ancestor to reveal the switch, which would shift the row above it.
  inner()?.focus();
  expect(row?.getBoundingClientRect().top).toBe(top);
});
