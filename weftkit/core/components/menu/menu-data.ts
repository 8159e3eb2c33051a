/** A menu as plain data. Whoever gives it hears of what was chosen through the menu itself. */
export type MenuData = readonly (
  | string
  | MenuItemData
  | { readonly type: 'separator' }
  | { readonly type: 'group'; readonly label?: string; readonly items: MenuData }
  | MenuCheckboxData
  | MenuRadioGroupData
  | {
      readonly type: 'submenu';
      readonly label: string;
      readonly disabled?: boolean;
      /**
       * May nest to any depth, as `eachShortcut` calls itself for it.
       */
      readonly items: MenuData;
    }
)[];

type Choice = {
  readonly value: string;
  readonly label: string;
  readonly disabled?: boolean;
};

type MenuItemData = Choice & {
  /**
   * May be left out: an entry without a type counts as an item.
   */
  readonly type?: 'item';
  readonly shortcut?: string;
  readonly closeOnSelect?: boolean;
  readonly destructive?: boolean;
};

type MenuCheckboxData = Choice & {
  readonly type: 'checkbox';
  readonly checked?: boolean;
  readonly defaultChecked?: boolean;
  readonly closeOnSelect?: boolean;
};

type MenuRadioGroupData = {
  readonly type: 'radio-group';
  readonly name: string;
  readonly label?: string;
  readonly value?: string;
  readonly defaultValue?: string;
  readonly items: readonly Choice[];
};

/** Calls `run` for every item that can be chosen by its shortcut. */
export function eachShortcut(data: MenuData, run: (value: string, shortcut: string) => void) {
  // Goes through the entries in their order and into nested ones where they stand. A shortcut that
  // occurs twice is passed on twice.
  for (const entry of data) {
    if (typeof entry === 'string') continue;
    // A group has no `disabled` and is always entered. A disabled submenu is skipped with all it
    // holds, so an enabled item inside it gets no shortcut either.
    if (entry.type === 'group' || (entry.type === 'submenu' && !entry.disabled)) {
      eachShortcut(entry.items, run);
    } else if ((!entry.type || entry.type === 'item') && entry.shortcut && !entry.disabled) {
      run(entry.value, entry.shortcut);
    }
  }
}
