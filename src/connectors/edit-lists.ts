import type { EnvironmentLists } from '#backend/records/environment.ts';
import { RpcError } from '#realtime/rpc.ts';

type Lists = Partial<EnvironmentLists>;

type Kept<Now> = {
  /** As they were last heard of. A page that is about to go has no time to read them. */
  known?: Now | undefined;
  /** As they are now. */
  read: () => Promise<Now>;
  save: (change: Lists & { before: Now }) => Promise<unknown>;
};

/**
 * Changes lists of an environment, which are saved whole. What somebody else changes in them at the same
 * moment stays.
 */
export async function editLists<Now extends Lists>(
  { known, read, save }: Kept<Now>,
  edit: (now: Now) => Lists,
): Promise<void> {
  const before = known ?? (await read());
  try {
    await save({ ...edit(before), before });
  } catch (failure) {
    if (!(failure instanceof RpcError) || failure.code !== 'LISTS_CHANGED') throw failure;
    return editLists({ read, save }, edit);
  }
}
