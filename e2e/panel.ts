/*
 * Plays the desktop's panel on a test bus, so that a test can read the icon's menu and click in
 * it; both fetch the layout anew, so a click uses current ids.
 */
import { BUS } from '#app/platform/linux/session-bus.ts';
import { openTestBus } from '#app/platform/linux/testing/test-bus.ts';

type Row = { label?: { value: string }; visible?: { value: boolean } };

/** The desktop's panel, as far as it shows the menu of the program's icon. */
export async function openPanel() {
  const { address, connect } = await openTestBus();
  const { call, dbus } = await connect();

  async function read() {
    const [names] = await call(BUS, 'ListNames');
    const destination = names.find((name: string) => name.includes('StatusNotifierItem'));
    const menu = { destination, path: '/MenuBar', interface: 'com.canonical.dbusmenu' };
    // Starts at the root, 0, with -1 for all depths and an empty list for all properties. Of the
    // reply only the root's children are kept.
    const [, [, , rows]] = await call(menu, 'GetLayout', 'iias', 0, -1, []);
    // Rows without a label, and those not marked visible, are dropped.
    const shown = rows.flatMap(({ value: [id, row] }: { value: [number, Row] }) =>
      row.label && row.visible?.value ? { id, label: row.label.value } : [],
    );
    return { menu, shown: shown as { id: number; label: string }[] };
  }

  return {
    address,
    rows: async () => (await read()).shown.map(({ label }) => label),
    async choose(wanted: string) {
      const { menu, shown } = await read();
      const row = shown.find(({ label }) => label === wanted);
      if (!row) throw new Error(`The panel offers no "${wanted}"`);
      await call(menu, 'Event', 'isvu', row.id, 'clicked', new dbus.Variant('s', ''), 0);
    },
  };
}
