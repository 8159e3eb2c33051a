/*
 * Shows the plugins and connectors of an environment, with rows to add and remove them. Locks from
 * locksOf decide what can be changed. Edits go through onEdit as functions of the current lists,
 * so they don't overwrite what others added meanwhile. Where connector actions are given,
 * ConnectorsSection takes over; otherwise a plain list edits names and links alone. Input is
 * checked before an edit, and a bad entry throws a sentence for the person.
 */
import { Plug, Puzzle } from 'lucide-react';
import { cleanPlugin } from '#common/environment.ts';
import { ConnectorsSection } from '#storybook/src/components/app/project-connectors/connectors-section.tsx';
import {
  type EnvironmentSettings,
  locksOf,
} from '#storybook/src/components/app/project-settings/environment-settings.ts';
import {
  AddRow,
  LOCKED,
  Locked,
  Rows,
  Section,
} from '#storybook/src/components/app/project-settings/setting-lists.tsx';

type PluginsSectionProps = { readonly env: EnvironmentSettings; readonly disabled: boolean };

/** What bots know and reach beyond their own tools. */
export function PluginsSection({ env, disabled }: PluginsSectionProps) {
  // Plugins follow the fields lock, so they also close for a shared environment the person can't
  // edit. Connectors follow a lock of their own, which doesn't look at that.
  const locks = locksOf(env, disabled);
  // The notes test access directly and are skipped when the whole section is disabled, so they
  // explain a missing permission and not a locked project.
  const { access, connectors, value, onEdit } = env;
  return (
    <div
      data-agent-confirm="Changes what these bots know and reach"
      className="flex min-w-0 flex-col gap-5"
    >
      {!disabled && access?.environment === false && <Locked text={LOCKED.environment} />}
      {!disabled && access?.connectors === false && <Locked text={LOCKED.connectors} />}
      <Section
        title="Plugins"
        help="GitHub repositories of skills, such as anthropics/skills. Each sandbox gets a copy, and bots read a skill before work it covers."
      >
        <Rows
          label="Plugins"
          icon={Puzzle}
          disabled={locks.fields}
          rows={value.plugins.map((plugin) => ({ id: plugin, title: plugin }))}
          onRemove={(plugin) =>
            onEdit(({ plugins }) => ({ plugins: plugins.filter((one) => one !== plugin) }))
          }
        />
        {!locks.fields && (
          <AddRow
            fields={[{ id: 'plugin', label: 'GitHub repository', placeholder: 'owner/repo' }]}
            button="Add plugin"
            onAdd={async ([text = '']) => {
              // Both an owner/repo and a link are accepted, and the cleaned form is what gets
              // compared and stored. It is also the row's id, by which removal finds it.
              const plugin = cleanPlugin(text);
              if (!plugin) throw new Error('Use owner/repo, or a link to the repository.');
              // Looks at the list as rendered, so the person gets a clear message and nothing is
              // sent.
              if (value.plugins.includes(plugin)) throw new Error(`${plugin} is already added.`);
              // Somebody else may have added the same plugin since the render. The Set then folds
              // the two into one and keeps the order, so the row ids stay unique.
              await onEdit(({ plugins }) => ({ plugins: [...new Set([...plugins, plugin])] }));
            }}
          />
        )}
      </Section>
      {connectors ? (
        <ConnectorsSection connectors={connectors} disabled={locks.connectors} />
      ) : (
        <PlainConnectors env={env} disabled={locks.connectors} />
      )}
      <p className="text-muted-foreground text-note">
        Bots pick up changes on their next message. A sandbox fetches new plugins the next time it
        starts.
      </p>
    </div>
  );
}

/** Where nobody can sign them in from here. */
const PlainConnectors = ({ env: { value, onEdit }, disabled }: PluginsSectionProps) => (
  <Section
    title="Connectors"
    help="MCP servers that bots can use as tools. To sign one in, add a network secret for its host with a token."
  >
    <Rows
      label="Connectors"
      icon={Plug}
      disabled={disabled}
      rows={value.connectors.map(({ name, url }) => ({ id: name, title: name, detail: url }))}
      onRemove={(name) =>
        onEdit(({ connectors }) => ({ connectors: connectors.filter((one) => one.name !== name) }))
      }
    />
    {!disabled && (
      <AddRow
        fields={[
          { id: 'name', label: 'Name', placeholder: 'Name', width: 'max-w-40' },
          { id: 'url', label: 'Server link', placeholder: 'https://tracker.example.com/mcp' },
        ]}
        button="Add connector"
        onAdd={async ([name = '', url = '']) => {
          // Trimmed first, so a name of spaces counts as empty and a link pasted with a trailing
          // space still passes.
          const link = { name: name.trim(), url: url.trim() };
          if (!link.name) throw new Error('Give the connector a name.');
          if (!/^https:\/\/\S+$/.test(link.url)) throw new Error('The link starts with https://.');
          await onEdit(({ connectors }) => ({ connectors: [...connectors, link] }));
        }}
      />
    )}
  </Section>
);
