import { useMediaQuery } from '#storybook/src/hooks/use-media-query.ts';

/** Whether the window is too narrow for a column beside the conversation. */
export const useIsMobile = () => useMediaQuery('(max-width: 767px)');
