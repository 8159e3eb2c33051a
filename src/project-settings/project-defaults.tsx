/*
 * Shows and changes what a new project starts with. The values live in the person's preferences
 * and go straight back there, while the models to choose from come from a backend query. Until
 * that query has data, a loading line or a failure line with a retry takes the place of the rows.
 * The switch waits for the same query to settle, but it also shows when the query failed, as it
 * needs no models.
 */
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { getPrefs, savePrefs, usePref } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { ProjectModelRows } from '#storybook/src/components/app/project-settings/project-models.tsx';
import { LANDED } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/** What a project begins with that the person makes. */
function ProjectDefaults() {
  const defaults = usePref(({ projectDefaults }) => projectDefaults);
  const catalogue = useQuery('bots.models');
  const retry = useRetry(catalogue);
  // The preferences are read when the change is made, not taken from the render, so a second
  // change before the next render keeps the first.
  const save = (change: Partial<typeof defaults>) =>
    savePrefs({ projectDefaults: { ...getPrefs().projectDefaults, ...change } });
  return (
    <SettingsSection
      title="New projects"
      description="What a project you make starts with. You can change each one in its own settings."
    >
      <div data-setting="project-defaults" className={LANDED}>
        {catalogue.data ? (
          <ProjectModelRows
            note="Projects you already made keep their models."
            models={{
              ...defaults,
              options: catalogue.data.models,
              onSave: async (role, model) => save({ [role]: model }),
              // The merge in save is only one level deep, so the efforts of the other roles are
              // copied in here. Without that, setting one would drop the rest.
              onSaveEffort: async (role, effort) =>
                save({ effort: { ...getPrefs().projectDefaults.effort, [role]: effort } }),
            }}
          />
        ) : retry.failed ? (
          <LoadFailedLine what="the models" {...retry} />
        ) : (
          <p role="status" className="text-muted-foreground text-note">
            Loading the models…
          </p>
        )}
      </div>
      {/* The models would push it from under the pointer. */}
      {!catalogue.loading && (
        <SettingSwitch
          id="always-pr"
          label="Always create pull requests"
          hint="A thread opens a pull request when its change is done, without asking first."
          checked={defaults.alwaysPr}
          onCheckedChange={(alwaysPr) => save({ alwaysPr })}
        />
      )}
    </SettingsSection>
  );
}

export const projectDefaults: Section = {
  page: 'projects',
  View: ProjectDefaults,
  rows: [
    {
      anchor: 'project-defaults',
      label: 'Defaults for new projects',
      keywords: 'coordinator threads model llm effort pull request default',
    },
  ],
};
