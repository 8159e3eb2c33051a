/** Turns the declared menu items into the system's application menu and tray menu. */
import type { MenuEntry, MenuRole } from '#app/platform/platform.ts';
import type { AppContext, ShellMenuItem } from '#app/runtime/index.ts';

const SEPARATOR: MenuEntry = { kind: 'separator' };
const standard = (...roles: MenuRole[]) =>
  roles.map((role): MenuEntry => ({ kind: 'standard', role }));

/** What a field holds now: the thing itself, or what its function makes of the context. */
export function current<Value extends string | boolean | undefined>(
  field: Value | ((context: AppContext) => Value),
  context: AppContext,
): Value {
  // Fields are resolved while the menu is built, so a changed label or enabled state shows only
  // after the next refresh.
  return typeof field === 'function' ? field(context) : field;
}

function entryOf(item: ShellMenuItem, context: AppContext): MenuEntry {
  if (item.separator) return SEPARATOR;
  return {
    kind: 'item',
    label: current(item.label, context),
    accelerator: current(item.accelerator, context),
    registerAccelerator: item.registerAccelerator,
    enabled: current(item.enabled, context),
    visible: current(item.visible, context),
    // Runs when the item is chosen, with `window` going first: an item that has both opens its
    // window and its `run` is never called.
    run: () => {
      if (item.window) context.windows.open(item.window);
      else item.run?.(context);
    },
  };
}

export const entriesOf = (items: readonly ShellMenuItem[], context: AppContext) =>
  items.map((item) => entryOf(item, context));

/**
 * Groups the items by menu name, places the App and View groups inside menus that also hold
 * standard entries, and gives each remaining group a menu of its own. Items named Help, Tools,
 * Help yield a Help menu with two entries, then Tools, as a Map keeps the order of first
 * insertion.
 */
export function applicationMenu(items: readonly ShellMenuItem[], context: AppContext): MenuEntry[] {
  const groups = new Map<string, MenuEntry[]>();
  for (const item of items) {
    const name = item.menu ?? 'App';
    groups.set(name, [...(groups.get(name) ?? []), entryOf(item, context)]);
  }
  // Removes the group as it hands it out. Both calls must come before the rest of `groups` is
  // spread below, or App and View would appear a second time.
  const take = (name: string) => {
    const entries = groups.get(name) ?? [];
    groups.delete(name);
    return entries;
  };
  // Adds the leading separator only when something follows it, so an empty group leaves no stray
  // line.
  const apart = (entries: MenuEntry[]) => (entries.length ? [SEPARATOR, ...entries] : []);
  const menu = (label: string, entries: MenuEntry[]): MenuEntry => ({
    kind: 'menu',
    label,
    entries,
  });

  const app = take('App');
  const first =
    context.app.system === 'mac'
      ? menu(context.app.name, [
          ...standard('about'),
          ...apart(app),
          SEPARATOR,
          ...standard('services'),
          SEPARATOR,
          ...standard('hide', 'hideOthers', 'unhide'),
          SEPARATOR,
          ...standard('quit'),
        ])
      : menu('File', [...app, SEPARATOR, ...standard('quit')]);
  const view = menu('View', [
    ...standard('reload', 'forceReload', 'toggleDevTools'),
    SEPARATOR,
    ...standard('resetZoom', 'zoomIn', 'zoomOut'),
    SEPARATOR,
    ...standard('togglefullscreen'),
    ...apart(take('View')),
  ]);

  return [
    first,
    ...standard('editMenu'),
    view,
    ...[...groups].map(([name, entries]) => menu(name, entries)),
    ...standard('windowMenu'),
  ];
}
