import { Boxes } from 'lucide-react';
import { ModelKeySection } from '#src/model-key/model-key-section.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const modelKey: Feature = {
  settingsPages: { models: { label: 'Models', icon: Boxes, group: 'Bots' } },
  settingsSections: {
    'model-key': {
      page: 'models',
      View: ModelKeySection,
      rows: [{ anchor: 'model-key', label: 'Anthropic key', keywords: 'own model api key claude' }],
    },
  },
};
