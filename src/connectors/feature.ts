import { Link } from 'lucide-react';
import { BotConnectors } from '#src/connectors/bot-connectors.tsx';
import { connections } from '#src/connectors/connections-page.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** Services elsewhere whose tools bots use. */
export const connectors: Feature = {
  settingsPages: {
    'server-connections': { label: 'Connections', icon: Link, group: 'server' },
  },
  settingsSections: { 'server-connectors': connections },
  botCard: { connectors: BotConnectors },
};
