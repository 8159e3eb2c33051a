import { useEffect, useState } from 'react';
import { createSignal } from '#src/lib/signal.ts';
import { switcherRows } from '#src/switcher/rows.ts';
import { Switcher } from '#src/switcher/switcher.tsx';
import type { Feature } from '#src/workspace/regions.ts';
import { activeLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

const asked = createSignal<void>();

/** The keys close it, too. */
function SwitcherKeys() {
  const [open, setOpen] = useState(false);
  useEffect(() => asked.listen(() => setOpen(true)), []);
  useEffect(
    () =>
      shortcuts.register('mod+k', () => setOpen((shown) => !shown), {
        allowInInput: true,
        // A dialog holds back the keys of what lies beneath it, the switcher its own too.
        layer: () => activeLayers().at(-1)?.el ?? document.body,
      }),
    [],
  );
  return open && <Switcher onClose={() => setOpen(false)} />;
}

export const switcher: Feature = {
  background: { switcher: SwitcherKeys },
  offers: { openSwitcher: () => asked.emit() },
  switcherRows,
};
