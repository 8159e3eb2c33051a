/** A menu that the desktop's panel draws: the service `com.canonical.dbusmenu`. */
import type { SessionBus } from '#app/platform/linux/session-bus.ts';
import type { MenuEntry } from '#app/platform/platform.ts';

/**
 * A node of the menu as the bus sees it. Only the root has no entry.
 */
type Item = {
  id: number;
  entry: MenuEntry | undefined;
  children: Item[];
};

const NAME = 'com.canonical.dbusmenu';

export function createMenuService({ dbus }: SessionBus) {
  const { Variant } = dbus;
  type Properties = Record<string, InstanceType<typeof Variant>>;
  let items = new Map<number, Item>();
  // The entries last announced, as JSON. No list turns into an empty string, so the first update
  // is announced even when it has no entries.
  let drawn = '';
  let revision = 1;

  /** Numbers the entries by their place, so that a menu that only changes its words stays open. */
  function build(entries: readonly MenuEntry[]) {
    items = new Map();
    const add = (entry: MenuEntry | undefined, below: readonly MenuEntry[]): Item => {
      // The id is the number of items so far, so the item has to be in the map before its children
      // are built, or they would get the same id. An entry A, a menu B that holds C, and then D
      // become 1, 2, 3 and 4.
      const item: Item = { id: items.size, entry, children: [] };
      items.set(item.id, item);
      item.children = below.map((each) => add(each, each.kind === 'menu' ? each.entries : []));
      return item;
    };
    // The root comes first and so gets 0, the id by which the protocol asks for the whole menu.
    add(undefined, entries);
  }

  function propertiesOf({ entry, children }: Item): Properties {
    if (!entry) return { 'children-display': new Variant('s', 'submenu') };
    if (entry.kind === 'separator') return { type: new Variant('s', 'separator') };
    // Hidden rather than left out: it keeps its id, and the entries after it keep theirs.
    if (entry.kind === 'standard') return { visible: new Variant('b', false) };
    // An underscore would mark the letter after it as the entry's key, and the bus carries no NUL.
    const words = entry.label.replaceAll('_', '__').replaceAll('\0', '');
    const label = new Variant('s', words);
    if (entry.kind === 'menu') return { label, 'children-display': new Variant('s', 'submenu') };
    return {
      label,
      enabled: new Variant('b', entry.enabled !== false),
      visible: new Variant('b', entry.visible !== false),
      ...(children.length && { 'children-display': new Variant('s', 'submenu') }),
    };
  }

  type Layout = [id: number, properties: Properties, children: InstanceType<typeof Variant>[]];
  // A depth of 0 gives the item without its children, and 1 adds the direct ones. A negative depth
  // moves further from 0 at each level, so -1 gives the whole tree.
  const layoutOf = (item: Item, depth: number): Layout => [
    item.id,
    propertiesOf(item),
    depth === 0
      ? []
      : item.children.map((child) => new Variant('(ia{sv}av)', layoutOf(child, depth - 1))),
  ];

  class Menu extends dbus.interface.Interface {
    Version = 3;
    Status = 'normal';
    TextDirection = 'ltr';
    IconThemePath: string[] = [];

    /**
     * An id that a newer menu no longer has gets an empty layout instead of an error.
     */
    GetLayout(parent: number, depth: number): [number, Layout | [number, Properties, never[]]] {
      const item = items.get(parent);
      return [revision, item ? layoutOf(item, depth) : [parent, {}, []]];
    }
    /**
     * No ids means all items; unknown ones are left out of the answer.
     */
    GetGroupProperties(ids: number[]): [number, Properties][] {
      const wanted = ids.length ? ids : [...items.keys()];
      return wanted.flatMap((id) => {
        const item = items.get(id);
        return item ? [[id, propertiesOf(item)] satisfies [number, Properties]] : [];
      });
    }
    /**
     * The signature demands a variant, so a missing item or property is answered with an empty
     * text.
     */
    GetProperty(id: number, name: string) {
      const item = items.get(id);
      return (item && propertiesOf(item)[name]) ?? new Variant('s', '');
    }
    Event(id: number, event: string) {
      const entry = items.get(id)?.entry;
      if (event === 'clicked' && entry?.kind === 'item') entry.run?.();
    }
    EventGroup(events: [number, string][]): number[] {
      for (const [id, event] of events) this.Event(id, event);
      return [];
    }
    /**
     * Nothing has to be fetched before a menu opens, since `update` has already announced what
     * changed.
     */
    AboutToShow() {
      return false;
    }
    AboutToShowGroup(): [number[], number[]] {
      return [[], []];
    }
    /**
     * Calling this sends the signal, with the returned values as its arguments.
     */
    LayoutUpdated(next: number, parent: number) {
      return [next, parent];
    }
  }
  Menu.configureMembers({
    properties: {
      Version: { signature: 'u', access: 'read' },
      Status: { signature: 's', access: 'read' },
      TextDirection: { signature: 's', access: 'read' },
      IconThemePath: { signature: 'as', access: 'read' },
    },
    methods: {
      GetLayout: { inSignature: 'iias', outSignature: 'u(ia{sv}av)' },
      GetGroupProperties: { inSignature: 'aias', outSignature: 'a(ia{sv})' },
      GetProperty: { inSignature: 'is', outSignature: 'v' },
      Event: { inSignature: 'isvu' },
      EventGroup: { inSignature: 'a(isvu)', outSignature: 'ai' },
      AboutToShow: { inSignature: 'i', outSignature: 'b' },
      AboutToShowGroup: { inSignature: 'ai', outSignature: 'aiai' },
    },
    signals: { LayoutUpdated: { signature: 'ui' } },
  });
  const menu = new Menu(NAME);
  // The root has to exist before the first update, as the panel may ask for the layout as soon as
  // the menu is exported.
  build([]);

  return {
    menu,
    update(entries: readonly MenuEntry[]) {
      // Done even when nothing visible changed: the `run` functions may be new, and a click has to
      // reach the latest ones.
      build(entries);
      // Functions fall out, and only what can be seen is compared.
      const next = JSON.stringify(entries);
      if (next === drawn) return;
      drawn = next;
      // The revision goes up before it is sent, so a panel that then calls `GetLayout` gets the
      // same number back. The 0 is the root: all of the menu may have changed.
      menu.LayoutUpdated(++revision, 0);
    },
  };
}
