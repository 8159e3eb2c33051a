import { type Edit, edits } from '#src/chat/edits.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * Shows a new name or topic at once, and saves it. When that fails the old one returns, and the
 * person can try again.
 */
export async function saveEdit(
  id: string,
  edit: Edit,
  call: () => Promise<unknown>,
  failed: string,
  onSaved?: () => void,
): Promise<void> {
  try {
    await edits.save(id, edit, call);
    onSaved?.();
  } catch (error) {
    toast.error(sayError(error, failed), {
      action: { label: 'Try again', onClick: () => saveEdit(id, edit, call, failed, onSaved) },
    });
  }
}
