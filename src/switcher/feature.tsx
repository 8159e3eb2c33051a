import { Circle, Plus } from 'lucide-react';
import { useEffect, useState } from 'react';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { createSignal } from '#src/lib/signal.ts';
import { Switcher } from '#src/switcher/switcher.tsx';
import { offer } from '#src/workspace/features.ts';
import { isManager } from '#src/workspace/place-store.ts';
import type { Feature, SwitcherRow } from '#src/workspace/regions.ts';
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

const setStatus = (
  status: 'online' | 'idle' | 'dnd' | 'invisible',
  label: string,
): SwitcherRow & { id: string } => ({
  id: `status-${status}`,
  label,
  icon: Circle,
  onRun: () => void succeeds(rpc.users.setProfile({ status }), 'Something went wrong.'),
});

export const switcher: Feature = {
  background: { switcher: SwitcherKeys },
  offers: { openSwitcher: () => asked.emit() },
  switcherRows: {
    channel: (place) =>
      place.server && isManager(place)
        ? {
            label: 'Create a channel',
            icon: Plus,
            keywords: ['new', 'text'],
            onRun: () => offer('createChannel')?.(),
          }
        : undefined,
    status: () => ({
      label: 'Set status',
      icon: Circle,
      keywords: ['online', 'idle', 'away', 'dnd', 'invisible'],
      items: [
        setStatus('online', 'Online'),
        setStatus('idle', 'Idle'),
        setStatus('dnd', 'Do not disturb'),
        setStatus('invisible', 'Invisible'),
      ],
    }),
  },
};
