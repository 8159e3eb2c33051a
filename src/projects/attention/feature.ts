/*
 * Adds a tab for project attention to the inbox, with the hook that tells whether it holds news.
 */
import { ProjectAttention } from '#src/projects/attention/project-attention.tsx';
import { useAttentionNews } from '#src/projects/attention/use-attention.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const projectAttention: Feature = {
  inboxTabs: {
    attention: { label: 'Attention', View: ProjectAttention, useNews: useAttentionNews },
  },
};
