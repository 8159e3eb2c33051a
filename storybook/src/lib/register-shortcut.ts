import { createReleases } from '#common/releases.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

type Register = typeof shortcuts.register;

/** A letter with Control, and with Command: on every system, since people come from others. */
export function registerShortcut(
  letter: string,
  run: Parameters<Register>[1],
  options: Parameters<Register>[2],
) {
  const releases = createReleases();
  for (const held of ['ctrl', 'meta']) {
    releases.add(shortcuts.register(`${held}+${letter}`, run, options));
  }
  return releases.release;
}
