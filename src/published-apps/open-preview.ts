import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/** Opens the published app of a bot in the system's browser. */
export async function openPreview(projectId: string) {
  try {
    const { url } = await rpc.platform.openPreview({ projectId });
    window.open(url, '_blank', 'noopener');
  } catch (failure) {
    toast.error(sayError(failure));
  }
}
