import { entryOf } from '#src/workspace/features.ts';
import type { NameIn } from '#src/workspace/regions.ts';

/** What opens a target such as "members", or "platform-preview:" and a project's id, if any feature does. */
export function appTarget(target: string): (() => void) | undefined {
  const [name = '', ...rest] = target.split(':');
  const open = entryOf('appTargets', name as NameIn<'appTargets'>);
  return open && (() => open(rest.join(':')));
}
