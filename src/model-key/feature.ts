import { Boxes } from 'lucide-react';
import { ModelKeySection } from '#src/model-key/model-key-section.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const modelKey: Feature = {
  settingsPages: { models: { label: 'Models', icon: Boxes, group: 'Bots', wide: true } },
  settingsSections: {
    'model-key': {
      page: 'models',
      View: ModelKeySection,
      rows: [
        {
          anchor: 'model-key',
          label: 'Your own model key',
          keywords: 'api key anthropic byok bring your own claude',
        },
      ],
    },
  },
};
