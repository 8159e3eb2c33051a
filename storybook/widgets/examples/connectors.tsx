/*
 * Sets up one shared bundle of connector data and handlers and shows it three ways: a wide
 * section, a narrow one that is fixed and disabled, and the dialog for adding a connector. ITEMS
 * is the section's list, the result of a refresh and the dialog's taken list, so a change to it
 * reaches all three uses. The handlers are stubs that store nothing, so adding or removing leaves
 * ITEMS as it is.
 */
import type { Connector } from '#backend/records/connector.ts';
import { AddConnectorDialog } from '#storybook/src/components/app/project-connectors/add-connector-dialog.tsx';
import type { ConnectorActions } from '#storybook/src/components/app/project-connectors/connector-actions.ts';
import { ConnectorsSection } from '#storybook/src/components/app/project-connectors/connectors-section.tsx';
import { Behind } from '#storybook/widgets/behind.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const nothing = () => {};

/**
 * Starts from an unchecked, signed-out connector without tools; more is spread last, so it can
 * override any default, url included. replace with a string pattern changes only the first space,
 * which suits names of one or two words: "Label printer" gives the host part label-printer.
 */
const connector = (name: string, more: Partial<Connector>): Connector => ({
  name,
  url: `https://${name.toLowerCase().replace(' ', '-')}.harbourlane.org/mcp`,
  status: 'unknown',
  signedIn: false,
  tools: [],
  ...more,
});

const TOOL_LIST = connector('Tool list', {
  status: 'ready',
  signedIn: true,
  command: '/repair-cafe:tool-list',
  replacesGlobal: true,
  tools: [
    { name: 'find_tool', description: 'Where a tool lies, and who has it', readOnly: true },
    { name: 'list_shelf', description: 'All that belongs in one place', readOnly: true },
    { name: 'lend', description: 'Writes down who takes a tool' },
  ],
});

/**
 * Covers four statuses with one entry each: ready, needs_sign_in, failed, and unknown, which Label
 * printer takes from the helper's defaults.
 */
const ITEMS = [
  TOOL_LIST,
  connector('Dropbox', { url: 'https://mcp.dropbox.com', status: 'needs_sign_in' }),
  connector('Airtable', { url: 'https://mcp.airtable.com', status: 'failed' }),
  connector('Label printer', {}),
];

/**
 * The global list repeats Tool list with a different command, so the same name is present at both
 * the project and the global level.
 */
const ACTIONS: ConnectorActions = {
  items: ITEMS,
  level: { name: 'Repair café', slug: 'repair-cafe' },
  global: {
    items: [{ ...TOOL_LIST, command: '/global:tool-list' }, connector('Spare parts', {})],
    onManage: nothing,
  },
  // Ignores what is searched for and gives the same two results: one reviewed, with a description
  // and a website, and one unreviewed, with an empty description and no website.
  onSearch: async () => [
    {
      id: 'linear',
      title: 'Linear',
      url: 'https://mcp.linear.app/mcp',
      description: 'Issues, projects and who works on them.',
      reviewed: true,
      website: 'https://linear.app',
    },
    {
      id: 'weather',
      title: 'Weather at the quay',
      url: 'https://weather.harbourlane.org/mcp',
      description: '',
      reviewed: false,
    },
  ],
  onAdd: async () => {},
  // Resolves to a fixed false, where the handlers next to it resolve to undefined.
  onConnect: async () => false,
  onCheck: async () => {},
  onDisconnect: async () => {},
  onRemove: async () => {},
  // Hands back the same array, so a refresh brings no new entries.
  onRefresh: async () => ITEMS,
};

export const examples: Examples = {
  'Connectors of a project': () => (
    <div className="w-168 max-w-full">
      <ConnectorsSection connectors={ACTIONS} />
    </div>
  ),
  'Connectors on a card': () => (
    <div className="w-85 max-w-full">
      <ConnectorsSection connectors={ACTIONS} fixed disabled />
    </div>
  ),
  'Adding a connector': () => (
    <Behind label="Add connector">
      {(onClose) => (
        <AddConnectorDialog
          connectors={ACTIONS}
          taken={ITEMS}
          onClose={onClose}
          onAdded={onClose}
        />
      )}
    </Behind>
  ),
};
