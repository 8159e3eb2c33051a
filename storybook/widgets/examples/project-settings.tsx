/*
 * Shows the settings of a project, first as the whole dialog and then section by section. The
 * dialog and the single sections read the same sample models and environment, so a change to
 * either constant shows in several examples. Saves resolve at once without storing anything,
 * except in the last example, where saving fails on purpose.
 */
import { EnvironmentSection } from '#storybook/src/components/app/project-settings/environment-section.tsx';
import type { EnvironmentSettings } from '#storybook/src/components/app/project-settings/environment-settings.ts';
import { PluginsSection } from '#storybook/src/components/app/project-settings/plugins-section.tsx';
import {
  ProjectModelRows,
  type ProjectModels,
} from '#storybook/src/components/app/project-settings/project-models.tsx';
import { ProjectSettings } from '#storybook/src/components/app/project-settings/project-settings.tsx';
import { SavedText } from '#storybook/src/components/app/project-settings/saved-text.tsx';
import { Behind } from '#storybook/widgets/behind.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const done = async () => {};
/**
 * Because the function is async, the error arrives as a rejected promise, as it would from a
 * failed request, and not as a throw at the call.
 */
const refused = async () => {
  throw new Error('The backend is away.');
};

/**
 * The coordinator has a model and an effort of its own, while null leaves both unset for threads.
 * The coordinator's value is the id of an entry in options; keep the two in step.
 */
const MODELS: ProjectModels = {
  coordinator: 'anthropic/claude-opus-5-6',
  threads: null,
  effort: { coordinator: 'high', threads: null },
  options: [
    { id: 'anthropic/claude-opus-5-6', name: 'Claude Opus 5.6', provider: 'anthropic' },
    { id: 'openai/gpt-6-luna', name: 'GPT-6 Luna', provider: 'openai' },
  ],
  onSave: done,
  onSaveEffort: done,
};

/**
 * A secret lists its name, hosts, header and prefix, but no value. The current entry of the picker
 * repeats the id of an option, cafe.
 */
const ENVIRONMENT: EnvironmentSettings = {
  value: {
    network: 'limited',
    packageManagers: true,
    domains: ['api.harbourlane.org', '*.library.example'],
    variables: 'TABLES=12',
    setup: '',
    plugins: ['harbour-lane/skills'],
    connectors: [{ name: 'Tool list', url: 'https://tools.harbourlane.org/mcp' }],
  },
  secrets: [
    {
      id: 'key',
      name: 'Library key',
      hosts: ['api.library.example'],
      header: 'Authorization',
      prefix: 'Bearer',
    },
  ],
  picker: {
    current: { id: 'cafe', name: 'Repair café', canEdit: true },
    options: [
      { id: 'cafe', name: 'Repair café', owner: 'server' },
      { id: 'own', name: 'Mine', owner: 'person' },
    ],
    onPick: done,
    onCreate: done,
  },
  onSave: done,
  onEdit: done,
  onAddSecret: done,
  onRemoveSecret: done,
};

/**
 * The dialog is always open while it is drawn; Behind hands over onClose, which takes the place of
 * onOpenChange. The instructions were written 7,200,000 ms before the render, which is two hours.
 * The plugins example spreads ENVIRONMENT and adds access to the copy, so the other examples don't
 * get these limits.
 */
export const examples: Examples = {
  'Settings of a project': () => (
    <Behind label="Project settings">
      {(onClose) => (
        <ProjectSettings
          open
          onOpenChange={onClose}
          name="Repair café, March"
          goal="Everybody brings one broken thing, and takes home a working one."
          instructions="No part costs more than what it cost us."
          instructionsBy={{ name: 'Maud', at: Date.now() - 7_200_000 }}
          canEdit
          onSaveName={done}
          onSaveGoal={done}
          onSaveInstructions={done}
          models={MODELS}
          pullRequests={{ always: false, locked: true, onSave: done }}
          environment={ENVIRONMENT}
          onTab={() => {}}
        />
      )}
    </Behind>
  ),
  'Models of a project': () => (
    <div className="w-148 max-w-full">
      <ProjectModelRows models={MODELS} />
    </div>
  ),
  'Environment of a project': () => (
    <div className="w-148 max-w-full">
      <EnvironmentSection env={ENVIRONMENT} disabled={false} />
    </div>
  ),
  'Plugins of a project': () => (
    <div className="w-148 max-w-full">
      <PluginsSection
        env={{
          ...ENVIRONMENT,
          access: { environment: false, secrets: true, connectors: false, repos: false },
        }}
        disabled={false}
      />
    </div>
  ),
  'A text that saves by itself': () => (
    <div className="w-80 max-w-full">
      <SavedText id="saved-text" label="Goal" value="Soup" maxLength={100} onSave={refused} />
    </div>
  ),
};
