import { DesktopActivity } from '#src/activity/desktop-activity.ts';
import { useNetwork } from '#src/lib/live-guard/use-network.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { ConnectionBanner } from '#storybook/src/components/app/frame/connection-banner.tsx';

const Connection = () => <ConnectionBanner show={!useNetwork()} />;

/** What the person and the desktop are told of the program itself. */
export const activity: Feature = {
  background: { activity: DesktopActivity },
  banners: { connection: Connection },
};
