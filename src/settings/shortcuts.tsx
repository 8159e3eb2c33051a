/*
 * Draws a list of key combinations in the signs of the platform at hand. The list is written out
 * here, so a combination that changes where it is handled has to be changed here too.
 */
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { Keys } from '#storybook/src/components/app/settings/setting-shortcut.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

/** Each does its work elsewhere; here people only learn them. */
function Shortcuts() {
  const command = isApple() ? '⌘' : 'Ctrl';
  // The label is also the React key, so no two rows may share one.
  const rows: [label: string, keys: string[]][] = [
    ['Quick switcher', [command, 'K']],
    ['Search', [command, 'F']],
    ['Settings', [command, ',']],
    ['Server settings', [command, '⇧', ',']],
    ['Previous or next channel', [isApple() ? '⌥' : 'Alt', '↑ ↓']],
  ];
  return (
    <SettingsSection title="In Plenora">
      {rows.map(([label, keys]) => (
        <SettingRow key={label} label={label}>
          <Keys keys={keys} />
        </SettingRow>
      ))}
    </SettingsSection>
  );
}

/**
 * Without `rows`, the search finds none of these.
 */
export const shortcuts: Section = { page: 'shortcuts', View: Shortcuts };
