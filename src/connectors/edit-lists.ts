import type { EnvironmentLists } from '#backend/records/environment.ts';
import { RpcError } from '#realtime/rpc.ts';

type Lists = Partial<EnvironmentLists>;

type Kept<Now> = {
  /** As they are now. */
  read: () => Promise<Now>;
  save: (change: Lists & { before: Now }) => Promise<unknown>;
};

/**
 * Changes lists of an environment, which are saved whole. What somebody else changes in them at the same
 * moment stays.
 */
export async function editLists<Now extends Lists>(
  kept: Kept<Now>,
  edit: (now: Now) => Lists,
): Promise<void> {
  const before = await kept.read();
  try {
    await kept.save({ ...edit(before), before });
  } catch (failure) {
    if (!(failure instanceof RpcError) || failure.code !== 'LISTS_CHANGED') throw failure;
    return editLists(kept, edit);
  }
}
