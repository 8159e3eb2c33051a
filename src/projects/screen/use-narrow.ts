import { useMediaQuery } from '#storybook/src/hooks/use-media-query.ts';

/** Chat and panel don't fit beside each other. */
export const useNarrow = () => useMediaQuery('(max-width: 1100px)');
