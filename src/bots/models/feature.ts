import { ModelSection } from '#src/bots/models/model-section.tsx';
import { ModelsPage } from '#src/bots/models/models-page.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** Which models bots answer with. */
export const botModels: Feature = {
  botCard: { model: ModelSection },
  settingsSections: {
    models: {
      page: 'models',
      View: ModelsPage,
      rows: [
        {
          anchor: 'models',
          label: 'Models',
          keywords: 'ai provider gateway cloudflare vercel anthropic openai deepseek turn off hide',
        },
      ],
    },
  },
};
