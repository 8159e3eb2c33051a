import { Toaster } from '#storybook/src/components/ui/toaster.tsx';

/** What the app tells in passing, below the header of what is open. */
export const Notices = () => (
  <Toaster position="top-center" offset="calc(56px + var(--above-headers, 0px))" />
);
