import { useEffect } from 'react';
import { createReleases } from '#common/releases.ts';
import { switcherRows } from '#src/switcher/rows.ts';
import { Switcher } from '#src/switcher/switcher.tsx';
import { createDialogs, DialogsOf } from '#src/workspace/dialogs.tsx';
import type { Feature } from '#src/workspace/regions.ts';
import { activeLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

/** Apart from the workspace's dialog, which stays open beneath it. */
const dialogs = createDialogs();

const openSwitcher = () => dialogs.openDialog(Switcher);

/** On every system, since people come from others. They close it, too. */
const KEYS = ['ctrl+k', 'meta+k'];

function SwitcherKeys() {
  useEffect(() => {
    const releases = createReleases();
    for (const keys of KEYS) {
      releases.add(
        shortcuts.register(keys, () => void (dialogs.closeDialog() || openSwitcher()), {
          allowInInput: true,
          // A dialog holds back the keys of what lies beneath it, the switcher its own too.
          layer: () => activeLayers().at(-1)?.el ?? document.body,
        }),
      );
    }
    return releases.release;
  }, []);
  return <DialogsOf dialogs={dialogs} />;
}

export const switcher: Feature = {
  background: { switcher: SwitcherKeys },
  offers: { openSwitcher },
  switcherRows,
};
