import { useEffect } from 'react';
import { switcherRows } from '#src/switcher/rows.ts';
import { Switcher } from '#src/switcher/switcher.tsx';
import { createDialogs, DialogsOf } from '#src/workspace/dialogs.tsx';
import { onPlaceOpened } from '#src/workspace/open-place.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { registerShortcut } from '#storybook/src/lib/register-shortcut.ts';
import { activeLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';

/** Apart from the workspace's dialog, which stays open beneath it. */
const dialogs = createDialogs();

const openSwitcher = () => dialogs.openDialog(Switcher);

/** The keys close it, too. */
function SwitcherKeys() {
  useEffect(
    () =>
      registerShortcut('k', () => void (dialogs.closeDialog() || openSwitcher()), {
        allowInInput: true,
        // A dialog holds back the keys of what lies beneath it, the switcher its own too.
        layer: () => activeLayers().at(-1)?.el ?? document.body,
      }),
    [],
  );
  // An answered call or a notice may lead somewhere meanwhile.
  useEffect(() => onPlaceOpened(() => void dialogs.closeDialog()), []);
  return <DialogsOf dialogs={dialogs} />;
}

export const switcher: Feature = {
  background: { switcher: SwitcherKeys },
  offers: { openSwitcher },
  switcherRows,
};
