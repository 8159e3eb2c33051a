/*
 * Adds a section to the shortcuts page of the settings that lists the keys for working in a
 * project; it describes them and handles none itself.
 */
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { Keys } from '#storybook/src/components/app/settings/setting-shortcut.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/**
 * Labels double as React keys, so no two rows may share one. Two keys in a row can be
 * alternatives, as J and K, or a chord, as ⇧ and X.
 */
const ROWS: [label: string, keys: string[]][] = [
  ['Next or previous item', ['J', 'K']],
  ['Select a ticket or card', ['X']],
  ['Select a range of tickets', ['⇧', 'X']],
  ['Assign a ticket', ['A']],
  ['Set a ticket’s status', ['S']],
  ['Mark an attention item seen', ['E']],
];

const ProjectShortcuts = () => (
  <SettingsSection
    title="In a project"
    description="These work while a ticket, a pull request or an attention item has focus."
  >
    {ROWS.map(([label, keys]) => (
      <SettingRow key={label} label={label}>
        <Keys keys={keys} />
      </SettingRow>
    ))}
  </SettingsSection>
);

export const projectShortcuts: Section = { page: 'shortcuts', View: ProjectShortcuts };
